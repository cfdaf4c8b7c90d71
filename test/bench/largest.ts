/** How the app answers people in a very large organisation: 5,000 buildings, and a floor of 2,000 rooms. */
import type { Browser, Page } from 'playwright'
import { signInWithoutForm } from '../signInWithoutForm.ts'
import { simulatePhone, startApp } from './app.ts'
import { benchScrolling } from './scrolling.ts'

export async function benchLargest(browser: Browser): Promise<void> {
  const demo = await startApp('large')
  const phone = { viewport: { width: 412, height: 915 }, isMobile: true, hasTouch: true }
  const page = await browser.newPage(phone)
  const start = await signInWithoutForm(page, demo, '2_6@example.org')
  await simulatePhone(page)
  console.log('The largest organisation, on a four times slower processor, 10 Mbit/s')

  await page.addInitScript(noticeMarkers)
  await page.goto(start, { waitUntil: 'commit' })
  const markers = { awaited: 'html[data-drawn]', since: '/rest/v1/building?' }
  print("the map's first markers, after the answer", await page.evaluate(watch, markers))

  // Central Storage has one floor.
  await page.evaluate('$.selectBuilding(5, true)')
  const floor = '#location .column2 [data-role=gridViewItem]'
  await page.waitForFunction(() => document.querySelectorAll('#location [data-role=gridViewItem]').length === 2)
  print('list of a floor with 2,000 rooms', await tap(page, floor, '#floorWorkspaceList [data-role=gridViewItem]'))

  await tap(page, '#searchNavBarItem', '[data-name=search][data-active]')
  await page.fill('#searchValue', 'an')
  print('search for "an"', await tap(page, '#searchButton', '#searchResult:not([hidden])'))
  const persons = '#searchResultPersonBlock'
  print(
    'open the 5,000 persons that it found',
    await tap(page, `${persons} .label`, `${persons} [data-role=gridViewItem]`),
  )
  await page.waitForFunction(block => {
    const [label, items] = [document.querySelector(`${block} .label`)!, document.querySelector(`${block} > .items`)!]
    return label.textContent.includes(`(${items.childElementCount})`)
  }, persons)
  const bare = await browser.newPage(phone)
  await simulatePhone(bare)
  await benchScrolling(page, `${persons} > .items`, bare)
  await bare.close()
  await page.evaluate(label => document.querySelector<HTMLElement>(label)!.click(), `${persons} .label`)
  const found = '#searchResultComponentBlock'
  print('open what it found most of', await tap(page, `${found} .label`, `${found} [data-role=gridViewItem]`))
  await page.close()
  await demo.close()
}

interface Times {
  /** Until it could be seen. */
  shown: number
  longestFrame: number
}

function print(text: string, { shown, longestFrame }: Times): void {
  const inMs = (time: number) => `${time.toFixed(0).padStart(5)} ms`
  console.log(`  ${text.padEnd(42)}${inMs(shown)}  longest frame ${inMs(longestFrame)}`)
}

/** The markers are drawn: no element tells of them. Runs in the page, before its scripts. */
function noticeMarkers(): void {
  const { prototype } = CanvasRenderingContext2D
  const { drawImage } = prototype
  prototype.drawImage = function (this: CanvasRenderingContext2D, ...picture: never[]) {
    if (this.canvas.isConnected) document.documentElement.setAttribute('data-drawn', '')
    Reflect.apply(drawImage, this, picture)
  }
}

interface Watched {
  /** Nothing is tapped at the start. */
  tapped?: string
  awaited: string
  /** Counts from the end of this request instead. */
  since?: string
}

/** Taps one thing and waits for another, and for what follows it bit by bit. */
const tap = (page: Page, tapped: string, awaited: string) => page.evaluate(watch, { tapped, awaited })

/** Runs in the page. */
async function watch({ tapped, awaited, since }: Watched): Promise<Times> {
  const patience = 60_000
  let last = await new Promise<number>(requestAnimationFrame)
  let start = last
  let shownAt = Number.POSITIVE_INFINITY
  let longestFrame = 0
  if (tapped) document.querySelector<HTMLElement>(tapped)!.click()
  while (last < shownAt + 3000) {
    if (last > start + patience) throw new Error(`Never seen: ${awaited}`)
    const now = await new Promise<number>(requestAnimationFrame)
    longestFrame = Math.max(longestFrame, now - last)
    last = now
    if (now < shownAt && document.querySelector(awaited)) shownAt = now
  }
  const requests = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
  if (since) start = requests.find(({ name }) => name.includes(since))!.responseEnd
  return { shown: shownAt - start, longestFrame }
}
