import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { addFault, breadcrumb, control, demo, newPage, signIn } from './browser.ts'

const list = (page: Page) => page.locator('#location [data-role=gridViewItem]')

/** Taps items of the list, one after another. */
async function browse(page: Page, ...names: string[]) {
  for (const name of names) await list(page).getByText(name, { exact: true }).click()
}

/** The breadcrumb, once it ends in the named place. */
async function pathTo(page: Page, name: string) {
  await breadcrumb(page).last().getByText(name, { exact: true }).waitFor()
  return breadcrumb(page).allTextContents()
}

test('people browse down to a floor, and the path tells which way they came', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await browse(page, 'North shore', 'Fjordvik', 'Brygga <b>A&B</b> (Harbour)', 'Fjordvik School 2')
  const byTown = ['By town', 'North shore', 'Fjordvik', 'Harbour', 'Fjordvik School 2']
  expect(await pathTo(page, 'Fjordvik School 2')).toEqual(byTown)

  await browse(page, '..', '..', '..', '..', '..', 'By use', 'Brygga <b>A&B</b> (Harbour)', 'Fjordvik School 2')
  await breadcrumb(page).first().getByText('By use').waitFor()
  expect(await pathTo(page, 'Fjordvik School 2')).toEqual(['By use', 'Harbour', 'Fjordvik School 2'])

  await browse(page, 'Floor 1')
  await page.locator('#pageFloor').waitFor()
})

test('a double tap by finger goes one step, though the next one stands there already', async () => {
  const page = await newPage({ hasTouch: true, isMobile: true, hasDoubleTaps: true })
  await signIn(page, '2_6@example.org')
  const { x, y } = (await list(page).getByText('North shore').boundingBox())!
  const devtools = await page.context().newCDPSession(page)
  const start = Date.now()
  const touch = (type: 'touchStart' | 'touchEnd', time: number) => {
    const touchPoints = type === 'touchEnd' ? [] : [{ x: x + 5, y: y + 5 }]
    return devtools.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: (start + time) / 1000 })
  }
  await touch('touchStart', 0)
  await touch('touchEnd', 50)
  await list(page).getByText('Fjordvik', { exact: true }).waitFor()
  await touch('touchStart', 300)
  await touch('touchEnd', 350)
  expect(await list(page).allTextContents()).toContain('Fjordvik')
})

test('a marker offers the floors of its building, and moves nobody before one is chosen', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await browse(page, 'Islands', 'Lyngøya')
  // The town's only building stands in the middle.
  const map = page.locator('[data-role=locationMap]')
  const box = page.locator('.mapInfoBox')
  await expect
    .poll(async () => {
      await map.click()
      return box.allTextContents()
    })
    .toEqual(['Lyngøya Lighthouse floors:Floor 1Floor 2Floor 3'])
  await expect.poll(() => list(page).allTextContents()).toEqual(['..', 'Lyngøya Lighthouse'])
  expect(await pathTo(page, 'Lyngøya')).toEqual(['By town', 'Islands', 'Lyngøya'])

  await box.getByText('Floor 2').click()
  await page.locator('#floorPageHeaderValue', { hasText: 'Lyngøya Lighthouse Floor 2' }).waitFor()
  expect(await box.count()).toBe(0)
  await page.locator('[data-link=floor]').click()
  await page.getByRole('button', { name: 'Components' }).click()
  await page.getByRole('button', { name: 'Select all', exact: true }).click()
  await page.locator('#informationNavBarItem').click()
  const path = ['By town', 'Islands', 'Lyngøya', 'Lyngøya Lighthouse', 'Floor 2']
  expect(await pathTo(page, 'Floor 2')).toEqual(path)
})

const tap = (page: Page, link: string) => page.locator(`[data-role=navBarItem][data-link=${link}]`).click()

test.each<[string, (page: Page) => Promise<void>]>([
  [
    'the network is back',
    async page => {
      await page.context().setOffline(true)
      await page.context().setOffline(false)
    },
  ],
  [
    'the app is in sight again',
    page => page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))),
  ],
  ["the bar's active item is tapped", page => tap(page, 'map')],
  [
    'the user comes back to the map',
    async page => {
      await tap(page, 'information')
      await tap(page, 'map')
    },
  ],
])("the map's pictures that could not be loaded are there when %s", async (_case, askAgain) => {
  const page = await newPage()
  await addFault({ path: '/tiles/', status: 500 })
  await signIn(page, '2_6@example.org')
  const areThere = () =>
    page.locator('img.leaflet-tile').evaluateAll((pictures: HTMLImageElement[]) => {
      const widths = pictures.filter(({ complete }) => complete).map(picture => picture.naturalWidth)
      return widths.length > 0 && widths.length === pictures.length ? widths.every(width => width > 0) : undefined
    })
  await expect.poll(areThere).toBe(false)
  await control(demo.dataUrl, 'DELETE', 'faults')
  await askAgain(page)
  await expect.poll(areThere).toBe(true)
})

test('a long path is dragged without opening anything, and a tap on it leads back', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await browse(page, 'North shore', 'Fjordvik', 'West End', 'Fjordvik Hospital')
  await pathTo(page, 'Fjordvik Hospital')
  const left = async () => Math.round((await breadcrumb(page).first().boundingBox())!.x)
  await expect.poll(left).toBeLessThan(0)

  await page.mouse.move(200, 24)
  await page.mouse.down()
  await page.mouse.move(900, 300, { steps: 5 })
  await page.mouse.up()
  await expect.poll(left).toBe(48)
  expect(await breadcrumb(page).count()).toBe(5)

  await breadcrumb(page).nth(1).click()
  expect(await pathTo(page, 'North shore')).toEqual(['By town', 'North shore'])
  await breadcrumb(page).last().click()
  await list(page).getByText('Bjørkelia').waitFor()
})

test('an early generation tells about a folder, whichever navigation led there', async () => {
  const page = await newPage()
  await signIn(page, '1_7@example.org')
  await browse(page, 'Islands')
  await page.locator('#informationNavBarItem').click()
  await page.locator('#pageInformation [data-role=pageContent]').getByText('Islands', { exact: true }).waitFor()
})
