/** Finds places on the map page: in the list, on the map and in the breadcrumb. */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { breadcrumbItems, navBarItem, openApp, placeRows } from './appPages.ts'
import { newPage, signIn } from './browser.ts'
import { addFault, removeFaults } from './demoServers.ts'

async function tapPlaces(page: Page, ...names: string[]): Promise<void> {
  for (const name of names) await placeRows(page).getByText(name, { exact: true }).click()
}

/** Waits until the breadcrumb ends with this place, and returns the names of all its places. */
async function readBreadcrumbTo(page: Page, lastName: string): Promise<string[]> {
  await breadcrumbItems(page).last().getByText(lastName, { exact: true }).waitFor()
  return breadcrumbItems(page).allTextContents()
}

test('leads down to a floor through the list of places, and the breadcrumb shows the way that was taken', async () => {
  const page = await openApp()
  await tapPlaces(page, 'North shore', 'Fjordvik', 'Brygga <b>A&B</b> (Harbour)', 'Fjordvik School 2')
  const placesByTown = ['By town', 'North shore', 'Fjordvik', 'Harbour', 'Fjordvik School 2']
  expect(await readBreadcrumbTo(page, 'Fjordvik School 2')).toEqual(placesByTown)

  await tapPlaces(page, '..', '..', '..', '..', '..', 'By use', 'Brygga <b>A&B</b> (Harbour)', 'Fjordvik School 2')
  await breadcrumbItems(page).first().getByText('By use').waitFor()
  expect(await readBreadcrumbTo(page, 'Fjordvik School 2')).toEqual(['By use', 'Harbour', 'Fjordvik School 2'])

  await tapPlaces(page, 'Floor 1')
  await page.locator('#pageFloor').waitFor()
})

test('a double tap opens only one place, although the next list is shown before the second tap', async () => {
  const page = await openApp('2_6@example.org', { hasTouch: true, isMobile: true, hasDoubleTaps: true })
  const { x, y } = (await placeRows(page).getByText('North shore').boundingBox())!
  const devTools = await page.context().newCDPSession(page)
  const startTime = Date.now()
  const sendTouchEvent = (type: 'touchStart' | 'touchEnd', time: number) => {
    const touchPoints = type === 'touchEnd' ? [] : [{ x: x + 5, y: y + 5 }]
    return devTools.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: (startTime + time) / 1000 })
  }
  await sendTouchEvent('touchStart', 0)
  await sendTouchEvent('touchEnd', 50)
  await placeRows(page).getByText('Fjordvik', { exact: true }).waitFor()
  await sendTouchEvent('touchStart', 300)
  await sendTouchEvent('touchEnd', 350)
  expect(await placeRows(page).allTextContents()).toContain('Fjordvik')
})

test("a tap on a marker shows the building's floors, and only a tap on a floor changes the current node", async () => {
  const page = await openApp()
  await tapPlaces(page, 'Islands', 'Lyngøya')
  // This town has a single building, whose marker is in the middle of the map.
  const map = page.locator('[data-role=locationMap]')
  const infoBox = page.locator('.mapInfoBox')
  await expect
    .poll(async () => {
      await map.click()
      return infoBox.allTextContents()
    })
    .toEqual(['Lyngøya Lighthouse floors:Floor 1Floor 2Floor 3'])
  await expect.poll(() => placeRows(page).allTextContents()).toEqual(['..', 'Lyngøya Lighthouse'])
  expect(await readBreadcrumbTo(page, 'Lyngøya')).toEqual(['By town', 'Islands', 'Lyngøya'])

  await infoBox.getByText('Floor 2').click()
  await page.locator('#floorPageHeaderValue', { hasText: 'Lyngøya Lighthouse Floor 2' }).waitFor()
  expect(await infoBox.count()).toBe(0)
  await page.locator('[data-link=floor]').click()
  await page.getByRole('button', { name: 'Components' }).click()
  await page.getByRole('button', { name: 'Select all', exact: true }).click()
  await navBarItem(page, 'information').click()
  const floorPath = ['By town', 'Islands', 'Lyngøya', 'Lyngøya Lighthouse', 'Floor 2']
  expect(await readBreadcrumbTo(page, 'Floor 2')).toEqual(floorPath)
})

/** Returns undefined while tiles are still loading, and then whether all of them have a picture. */
const haveAllTilesLoaded = (page: Page) =>
  page.locator('img.leaflet-tile').evaluateAll((tiles: HTMLImageElement[]) => {
    const isLoading = tiles.length === 0 || !tiles.every(({ complete }) => complete)
    return isLoading ? undefined : tiles.every(({ naturalWidth }) => naturalWidth > 0)
  })

test.each<[string, (page: Page) => Promise<void>]>([
  [
    'the network is available again',
    async page => {
      await page.context().setOffline(true)
      await page.context().setOffline(false)
    },
  ],
  [
    'the user switches back to the app',
    page => page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))),
  ],
  ['the user taps the active map item', page => navBarItem(page, 'map').click()],
  [
    'the user returns to the map page',
    async page => {
      await navBarItem(page, 'information').click()
      await navBarItem(page, 'map').click()
    },
  ],
])('loads the missing tiles of the map when %s', async (_, triggerReload) => {
  const page = await newPage()
  await addFault({ path: '/tiles/', status: 500 })
  await signIn(page, '2_6@example.org')
  await expect.poll(() => haveAllTilesLoaded(page)).toBe(false)
  await removeFaults()
  await triggerReload(page)
  await expect.poll(() => haveAllTilesLoaded(page)).toBe(true)
})

test('a long breadcrumb can be dragged without opening a place, and a tap on a place opens it', async () => {
  const page = await openApp()
  await tapPlaces(page, 'North shore', 'Fjordvik', 'West End', 'Fjordvik Hospital')
  await readBreadcrumbTo(page, 'Fjordvik Hospital')
  const leftEdge = async () => Math.round((await breadcrumbItems(page).first().boundingBox())!.x)
  await expect.poll(leftEdge).toBeLessThan(0)

  await page.mouse.move(200, 24)
  await page.mouse.down()
  await page.mouse.move(900, 300, { steps: 5 })
  await page.mouse.up()
  await expect.poll(leftEdge).toBe(48)
  expect(await breadcrumbItems(page).count()).toBe(5)

  await breadcrumbItems(page).nth(1).click()
  expect(await readBreadcrumbTo(page, 'North shore')).toEqual(['By town', 'North shore'])
  await breadcrumbItems(page).last().click()
  await placeRows(page).getByText('Bjørkelia').waitFor()
})

test('1_7 shows the information of a folder that was opened from the list', async () => {
  const page = await openApp('1_7@example.org')
  await tapPlaces(page, 'Islands')
  await navBarItem(page, 'information').click()
  await page.locator('#pageInformation [data-role=pageContent]').getByText('Islands', { exact: true }).waitFor()
})
