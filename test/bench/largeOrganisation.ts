/** Measures the app's pages in a very large organisation, with 5,000 buildings and a floor of 2,000 workspaces. */
import type { Browser, Page } from 'playwright'
import { startDemo } from '../../demo/start.ts'
import { signInWithoutForm } from '../signInWithoutForm.ts'
import { phoneWithTouch, slowDownNetwork, slowDownProcessor } from './phone.ts'
import { benchScrolling } from './scrolling.ts'

export async function benchLargeOrganisation(browser: Browser, appFolder: string): Promise<void> {
  const demo = await startDemo({ port: 0, folder: appFolder, size: 'large' })
  const page = await openPhonePage(browser)
  const startPageUrl = await signInWithoutForm(page, demo, '2_6@example.org')
  console.log('The largest organisation, on a four times slower processor, 10 Mbit/s')
  await benchStartOfMap(page, startPageUrl)
  await benchFloorList(page)
  await benchSearch(page)

  const emptyPage = await openPhonePage(browser)
  await benchScrolling(page, '#searchResultPersonBlock > .items', emptyPage)
  await emptyPage.close()

  await page.evaluate(() => document.querySelector<HTMLElement>('#searchResultPersonBlock .label')!.click())
  printTimes('open the largest block that it found', await openResultBlock(page, '#searchResultComponentBlock'))
  await page.close()
  await demo.close()
}

async function openPhonePage(browser: Browser): Promise<Page> {
  const page = await browser.newPage(phoneWithTouch)
  await slowDownNetwork(page)
  await slowDownProcessor(page)
  return page
}

async function benchStartOfMap(page: Page, startPageUrl: string): Promise<void> {
  await page.addInitScript(markPageWhenMarkerIsDrawn)
  await page.goto(startPageUrl, { waitUntil: 'commit' })
  const times = await page.evaluate(measureUntilShown, {
    shownSelector: 'html[data-drawn]',
    startsAfterResponse: '/rest/v1/building?',
  })
  printTimes("the map's first markers, after the response", times)
}

/**
 * Runs in the page, before its scripts. Adds an attribute to the page when the map draws a marker. Markers are drawn on
 * a canvas, so there is no element to wait for.
 */
function markPageWhenMarkerIsDrawn(): void {
  const { prototype } = CanvasRenderingContext2D
  const { drawImage } = prototype
  prototype.drawImage = function (this: CanvasRenderingContext2D, ...args: never[]) {
    if (this.canvas.isConnected) document.documentElement.setAttribute('data-drawn', '')
    Reflect.apply(drawImage, this, args)
  }
}

async function benchFloorList(page: Page): Promise<void> {
  const buildingWithLargeFloor = 5
  await page.evaluate(`$.selectBuilding(${buildingWithLargeFloor}, true)`)
  // The list now contains the way back, which is called "..", and the building's only floor.
  await page.waitForFunction(() => document.querySelectorAll('#location [data-role=gridViewItem]').length === 2)
  const floorRow = '#location .column2 [data-role=gridViewItem]'
  const times = await measureTap(page, floorRow, '#floorWorkspaceList [data-role=gridViewItem]')
  printTimes('list of a floor with 2,000 rooms', times)
}

async function benchSearch(page: Page): Promise<void> {
  await measureTap(page, '#searchNavBarItem', '[data-name=search][data-active]')
  await page.fill('#searchValue', 'an')
  printTimes('search for "an"', await measureTap(page, '#searchButton', '#searchResult:not([hidden])'))
  printTimes('open the 5,000 persons that it found', await openResultBlock(page, '#searchResultPersonBlock'))
  await page.waitForFunction(() => {
    const label = document.querySelector('#searchResultPersonBlock .label')!
    const rows = document.querySelector('#searchResultPersonBlock > .items')!
    return label.textContent.includes(`(${rows.childElementCount})`)
  })
}

const openResultBlock = (page: Page, blockSelector: string) =>
  measureTap(page, `${blockSelector} .label`, `${blockSelector} [data-role=gridViewItem]`)

interface Times {
  /** The milliseconds until the element was in the page. */
  untilShown: number
  longestFrame: number
}

function printTimes(label: string, { untilShown, longestFrame }: Times): void {
  const format = (time: number) => `${time.toFixed(0).padStart(5)} ms`
  console.log(`  ${label.padEnd(42)}${format(untilShown)}  longest frame ${format(longestFrame)}`)
}

interface Measurement {
  /** The element to tap, if the wait begins with a tap. */
  tappedSelector?: string
  shownSelector: string
  /** If the wait begins with a response, a part of its URL. */
  startsAfterResponse?: string
}

const measureTap = (page: Page, tappedSelector: string, shownSelector: string): Promise<Times> =>
  page.evaluate(measureUntilShown, { tappedSelector, shownSelector })

/**
 * Runs in the page. Measures frames until three seconds after the element is shown, because long lists are completed
 * later. Contains no named functions, because tsx adds calls to them that fail in the page.
 */
async function measureUntilShown({ tappedSelector, shownSelector, startsAfterResponse }: Measurement): Promise<Times> {
  const timeout = 60_000
  let previousTime = await new Promise<number>(requestAnimationFrame)
  let startTime = previousTime
  let shownTime = Number.POSITIVE_INFINITY
  let longestFrame = 0
  if (tappedSelector) document.querySelector<HTMLElement>(tappedSelector)!.click()
  while (previousTime < shownTime + 3000) {
    if (previousTime > startTime + timeout) throw new Error(`The page didn't show ${shownSelector}`)
    const time = await new Promise<number>(requestAnimationFrame)
    longestFrame = Math.max(longestFrame, time - previousTime)
    previousTime = time
    const isFirstTimeShown = time < shownTime && document.querySelector(shownSelector)
    if (isFirstTimeShown) shownTime = time
  }
  if (startsAfterResponse) {
    const requests = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    startTime = requests.find(({ name }) => name.includes(startsAfterResponse))!.responseEnd
  }
  return { untilShown: shownTime - startTime, longestFrame }
}
