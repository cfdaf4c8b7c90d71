/** Uses the floor page of the generations since 1_30, with its list and its 3D picture. */
import type { Page } from 'playwright'
import { beforeEach, expect, test } from 'vitest'
import { activePage, blockRows, navBarItem, openApp, openSearchResult } from './appPages.ts'
import { delayResponses, newPage, recordPageErrors, signIn } from './browser.ts'
import { addFault, clearReceivedRequests, getReceivedRequests } from './demoServers.ts'

beforeEach(clearReceivedRequests)

const rows = (page: Page) => blockRows(page, 'floorWorkspaceListGridBlock')
const selectedRows = (page: Page) => rows(page).and(page.locator('.selected'))
const picture = (page: Page) => page.locator('#floorGraphicsOutput canvas')
const openPictureTab = (page: Page) => page.locator('[data-link=floor]').click()
const openListTab = (page: Page) => page.locator('[data-link=workspaceList]').click()
const pressButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const waitForPicture = (page: Page) => page.locator('#graphicsLoadingScreen').waitFor({ state: 'hidden' })

async function getPictureCenter(page: Page): Promise<{ x: number; y: number }> {
  const { x, y, width, height } = (await picture(page).boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** Returns how much of the middle of the picture has the colour of selected workspaces, from 0 to 1. */
async function getSelectedShareOfMiddle(page: Page): Promise<number> {
  await waitForPicture(page)
  const { x, y, width, height } = (await picture(page).boundingBox())!
  const middle = { x: x + 0.4 * width, y: y + 0.4 * height, width: 0.2 * width, height: 0.2 * height }
  const screenshot = await page.screenshot({ clip: middle })
  return page.evaluate(getRedShare, screenshot.toString('base64'))
}

/** Runs in the page. Returns the share of the pixels of a PNG that have exactly the selection's shade of red. */
async function getRedShare(pngInBase64: string): Promise<number> {
  const file = await fetch(`data:image/png;base64,${pngInBase64}`)
  const image = await createImageBitmap(await file.blob())
  const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!
  context.drawImage(image, 0, 0)
  const pixels = new Uint32Array(context.getImageData(0, 0, image.width, image.height).data.buffer)
  const selectionColor = 0xff2626ff
  return pixels.filter(pixel => pixel === selectionColor).length / pixels.length
}

/**
 * Waits until the camera has reached the selected workspace. Compares only the left side of the picture, because the
 * workspace is in the middle and may blink.
 */
async function waitForCamera(page: Page): Promise<void> {
  const { x, y, width, height } = (await picture(page).boundingBox())!
  const leftSide = { x, y, width: width / 4, height }
  let latestScreenshot = ''
  const isCameraAtRest = async () => {
    const previousScreenshot = latestScreenshot
    latestScreenshot = (await page.screenshot({ clip: leftSide })).toString('base64')
    return latestScreenshot === previousScreenshot
  }
  await expect.poll(isCameraAtRest).toBe(true)
}

/**
 * Returns the paths of the requests for a floor's data and models, without ids: `floor/workspace/info`. Leaves out the
 * requests for the name in the header.
 */
async function getFloorRequests(): Promise<string[]> {
  const floorPath = /^\/rest\/v1\/(floor\/\d+\/(?:\w+\/info|info\?inc)|\w+\/\d+\/gmodel)/
  const requests = await getReceivedRequests()
  const paths = requests.flatMap(({ url }) => floorPath.exec(url)?.[1] ?? [])
  return paths.map(path => path.replace(/\d+\//, ''))
}

test("shows a floor's name, list and picture, which share one selection with the breadcrumb", async () => {
  const page = await openApp()
  const header = page.locator('#floorPageHeaderValue')
  const releaseFloor = await delayResponses(page, /rest\/v1\/floor\//)
  await openSearchResult(page, 'Floor 2', 'Floor')
  expect(await header.textContent()).toBe('Floor')
  await releaseFloor()
  await expect.poll(() => header.textContent()).toMatch(/^\S.* Floor 2$/)
  await rows(page).nth(1).click()

  // The camera has moved to the workspace that was selected in the list.
  await openPictureTab(page)
  await expect.poll(() => getSelectedShareOfMiddle(page)).toBeGreaterThan(0.2)
  await pressButton(page, 'Best fit')
  await picture(page).click()
  await openListTab(page)
  expect(await selectedRows(page).allTextContents()).toEqual(['2.002', '2.010'])
  await openPictureTab(page)
  await expect
    .poll(getFloorRequests)
    .toEqual(['floor/workspace/info', 'floor/building/info', 'building/gmodel', 'floor/gmodel'])

  await navBarItem(page, 'information').click()
  await page.locator('#nodePath').getByText('(Many)').waitFor()
})

test('selects and unselects workspaces by taps and clicks in 2D and in 3D, but not by dragging', async () => {
  const page = await openApp('2_6@example.org', { hasTouch: true })
  await openSearchResult(page, '12.009', 'Workspace')
  await openPictureTab(page)
  await expect.poll(() => getSelectedShareOfMiddle(page)).toBeGreaterThan(0.2)
  const selectedNames = () => selectedRows(page).allTextContents()
  const center = await getPictureCenter(page)
  await page.touchscreen.tap(center.x, center.y)
  await expect.poll(selectedNames).toEqual([])
  await page.mouse.click(center.x, center.y)
  await expect.poll(selectedNames).toEqual(['12.009'])
  await page.mouse.down()
  await page.mouse.move(center.x + 60, center.y + 30, { steps: 3 })
  await page.mouse.up()
  await pressButton(page, '3D')
  expect(await selectedNames()).toEqual(['12.009'])
  // The 3D view shows the whole floor, in which the workspace isn't exactly in the middle.
  await page.touchscreen.tap(center.x + 35, center.y + 20)
  await expect.poll(selectedNames).toEqual([])
})

test('selects only the workspace from the search results, and shows it in the picture and the list', async () => {
  const page = await openApp()
  // The failure of one floor must not affect the next one.
  await addFault({ path: '/rest/v1/building/1/gmodel', status: 500, times: 1 })
  await openSearchResult(page, 'Basement', 'Floor')
  await openPictureTab(page)
  await page.locator('.noPicture').waitFor()
  await openSearchResult(page, '2.030', 'Workspace')
  await activePage(page, 'floor').waitFor()
  await expect.poll(() => getSelectedShareOfMiddle(page)).toBeGreaterThan(0.2)
  await openListTab(page)
  expect(await selectedRows(page).allTextContents()).toEqual(['2.030'])
  const screenHeight = page.viewportSize()!.height
  await expect.poll(async () => (await selectedRows(page).boundingBox())!.y).toBeLessThan(screenHeight)
})

test.each([
  ['1_30', false],
  ['2_6', true],
])('generation %s lists and selects all furniture of a floor, including doors: %s', async (generation, hasDoors) => {
  const page = await openApp(`${generation}@example.org`)
  await openSearchResult(page, 'Floor 2', 'Floor')
  await openPictureTab(page)
  await pressButton(page, 'Components')
  await pressButton(page, 'Select all')
  await openListTab(page)
  await selectedRows(page).getByText('Desk').first().waitFor()
  const unselectedRows = rows(page).and(page.locator(':not(.selected)'))
  expect(await unselectedRows.count()).toBe(0)
  expect((await rows(page).allTextContents()).includes('Door')).toBe(hasDoors)
})

test('"Select all" skips furniture that a script has hidden, but "Unselect all" includes it', async () => {
  const page = await openApp('1_30@example.org')
  await openSearchResult(page, 'Floor 2', 'Floor')
  await openPictureTab(page)
  await waitForPicture(page)
  const getSelectedIds = () => page.evaluate<number[]>(`$.pageFloor(pageFloor, 'getSelectedComponentIds')`)
  const [hiddenId, ...visibleIds] = await page.evaluate<number[]>(`import('../library/scene.js').then(() => {
    const ids = $.blockScene(floorGraphicsOutput_blockScene, 'getVisibleComponentIds')
    $.blockScene(floorGraphicsOutput_blockScene, 'setComponentVisibility', ids[0], false)
    return ids
  })`)
  await pressButton(page, 'Components')
  await pressButton(page, 'Select all')
  expect(await getSelectedIds()).toEqual(visibleIds)

  await pressButton(page, 'Components')
  await page.evaluate(`void $.pageFloor(pageFloor, 'selectComponent', ${hiddenId})`)
  expect(await getSelectedIds()).toEqual([hiddenId])
  await pressButton(page, 'Unselect all')
  expect(await getSelectedIds()).toEqual([])
})

/** Runs in the page. Removes what iOS 16.4 lacks and the app or its libraries might use by mistake. */
function removeFeaturesMissingInIOS(): void {
  const missingProperties: [object, string[]][] = [
    [AbortSignal, ['any']],
    [Element.prototype, ['checkVisibility', 'requestPointerLock']],
    [HTMLElement.prototype, ['popover', 'showPopover', 'hidePopover', 'togglePopover']],
    [IntersectionObserver.prototype, ['scrollMargin']],
    [Object, ['groupBy']],
    [Promise, ['try', 'withResolvers']],
    [Set.prototype, ['difference', 'intersection', 'isDisjointFrom', 'isSubsetOf', 'isSupersetOf', 'union']],
    [URL, ['canParse', 'parse']],
    [window, ['requestIdleCallback']],
  ]
  for (const [owner, names] of missingProperties) {
    for (const name of names) Reflect.deleteProperty(owner, name)
  }
}

test.each(['1_30', '2_6'])(
  '%s draws floors and selects by taps without the features that iOS 16.4 lacks',
  async generation => {
    // In 1_30, selected workspaces only blink if the user hasn't asked for reduced motion.
    const page = await newPage({ reducedMotion: 'no-preference' })
    const errors = recordPageErrors(page)
    await page.addInitScript(removeFeaturesMissingInIOS)
    await signIn(page, `${generation}@example.org`)
    await openSearchResult(page, '2.030', 'Workspace')
    const openPicture = async () => {
      // While the pages slide, taps have no effect.
      await openPictureTab(page)
      return picture(page).isVisible()
    }
    await expect.poll(openPicture).toBe(true)
    await waitForPicture(page)
    await waitForCamera(page)
    await picture(page).click()
    await expect.poll(() => selectedRows(page).count()).toBe(0)
    expect(errors).toEqual([])
  },
)
