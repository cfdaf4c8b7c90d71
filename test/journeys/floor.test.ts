import type { Page } from 'playwright'
import { beforeEach, expect, test } from 'vitest'
import { addFault, control, demo, holdAnswers, newPage, receivedRequests, shown, signIn } from './browser.ts'

beforeEach(() => control(demo.dataUrl, 'DELETE', 'requests'))

const header = (page: Page) => page.locator('#floorPageHeaderValue')
const items = (page: Page, state = '') => page.locator(`#floorWorkspaceList [data-role=gridViewItem]${state}`)
const picture = (page: Page) => page.locator('#floorGraphicsOutput canvas')
const openTab = (page: Page, link: 'floor' | 'workspaceList') => page.locator(`[data-link=${link}]`).click()

/** Looks for a text, and opens the first entity of a kind that is found. */
async function openFound(page: Page, text: string, kind: 'Floor' | 'Workspace') {
  await page.locator('#searchNavBarItem').click()
  await page.locator('#searchValue').fill(text)
  await page.locator('#searchValue').press('Enter')
  const block = page.locator(`#searchResult${kind}Block`)
  await block.locator('.label').click()
  await block.locator('[data-role=gridViewItem]').first().click()
}

/** How much of the picture's middle, a fifth as wide and high, shows what is selected. */
async function selectedShare(page: Page): Promise<number> {
  await page.locator('#graphicsLoadingScreen').waitFor({ state: 'hidden' })
  const { x, y, width, height } = (await picture(page).boundingBox())!
  const clip = { x: x + 0.4 * width, y: y + 0.4 * height, width: 0.2 * width, height: 0.2 * height }
  const file = (await page.screenshot({ clip })).toString('base64')
  return page.evaluate(async file => {
    const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${file}`)).blob())
    const drawing = new OffscreenCanvas(image.width, image.height).getContext('2d')!
    drawing.drawImage(image, 0, 0)
    const pixels = new Uint32Array(drawing.getImageData(0, 0, image.width, image.height).data.buffer)
    return pixels.filter(pixel => pixel === 0xff2626ff).length / pixels.length
  }, file)
}

/** Waits until the view has come to what is selected. That lies in its middle, and may blink. */
async function restOfView(page: Page): Promise<void> {
  const { x, y, width, height } = (await picture(page).boundingBox())!
  let last = ''
  const isStill = async () => {
    const before = last
    last = (await page.screenshot({ clip: { x, y, width: width / 4, height } })).toString('base64')
    return last === before
  }
  await expect.poll(isStill).toBe(true)
}

/** What the data server was asked for floors' data and models, but for the header's question, which comes with every look. */
async function asked(): Promise<string[]> {
  const asked = /^\/rest\/v1\/(floor\/\d+\/(?:\w+\/info|info\?inc)|\w+\/\d+\/gmodel)/
  const requests = await receivedRequests()
  return requests.flatMap(({ url }) => asked.exec(url)?.[1]?.replace(/\d+\//, '') ?? [])
}

test('a floor is named, listed and drawn, and what is selected there is where the user stands', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  const answer = await holdAnswers(page, /rest\/v1\/floor\//)
  await openFound(page, 'Floor 2', 'Floor')
  expect(await header(page).textContent()).toBe('Floor')
  await answer()
  await expect.poll(() => header(page).textContent()).toMatch(/^\S.* Floor 2$/)
  await items(page).nth(1).click()

  // What was chosen in the list is what the user wants to see.
  await openTab(page, 'floor')
  await expect.poll(() => selectedShare(page)).toBeGreaterThan(0.2)
  await page.getByRole('button', { name: 'Best fit' }).click()
  await picture(page).click()
  await openTab(page, 'workspaceList')
  expect(await items(page, '.selected').allTextContents()).toEqual(['2.002', '2.010'])
  await openTab(page, 'floor')
  await expect.poll(asked).toEqual(['floor/workspace/info', 'floor/building/info', 'building/gmodel', 'floor/gmodel'])

  await page.locator('#informationNavBarItem').click()
  await page.locator('#nodePath').getByText('(Many)').waitFor()
})

test('taps select on the plan and in three dimensions, by finger and by mouse, and drags select nothing', async () => {
  const page = await newPage({ hasTouch: true })
  await signIn(page, '2_6@example.org')
  await openFound(page, '12.009', 'Workspace')
  await openTab(page, 'floor')
  await expect.poll(() => selectedShare(page)).toBeGreaterThan(0.2)
  const selected = () => items(page, '.selected').allTextContents()
  const { x, y, width, height } = (await picture(page).boundingBox())!
  const middle = [x + width / 2, y + height / 2] as const
  await page.touchscreen.tap(...middle)
  await expect.poll(selected).toEqual([])
  await page.mouse.click(...middle)
  await expect.poll(selected).toEqual(['12.009'])
  await page.mouse.down()
  await page.mouse.move(middle[0] + 60, middle[1] + 30, { steps: 3 })
  await page.mouse.up()
  await page.getByRole('button', { name: '3D' }).click()
  expect(await selected()).toEqual(['12.009'])
  // Of the whole floor, which is in sight now, the room lies beside the middle.
  await page.touchscreen.tap(middle[0] + 35, middle[1] + 20)
  await expect.poll(selected).toEqual([])
})

test('a workspace found by a search is in sight on its floor, and alone selected', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  // A floor that can't be drawn keeps nobody from the next one.
  await addFault({ path: '/rest/v1/building/1/gmodel', status: 500, times: 1 })
  await openFound(page, 'Basement', 'Floor')
  await openTab(page, 'floor')
  await page.locator('.noPicture').waitFor()
  await openFound(page, '2.030', 'Workspace')
  await shown(page, 'floor').waitFor()
  await expect.poll(() => selectedShare(page)).toBeGreaterThan(0.2)
  await openTab(page, 'workspaceList')
  expect(await items(page, '.selected').allTextContents()).toEqual(['2.030'])
  await expect.poll(async () => (await items(page, '.selected').boundingBox())!.y).toBeLessThan(915)
})

test.each([
  ['1_30', false],
  ['2_6', true],
])('generation %s lists and selects furniture, and doors with it: %s', async (generation, withDoors) => {
  const page = await newPage()
  await signIn(page, `${generation}@example.org`)
  await openFound(page, 'Floor 2', 'Floor')
  await openTab(page, 'floor')
  await page.getByRole('button', { name: 'Components' }).click()
  await page.getByRole('button', { name: 'Select all', exact: true }).click()
  await openTab(page, 'workspaceList')
  await items(page, '.selected').getByText('Desk').first().waitFor()
  expect(await items(page, ':not(.selected)').count()).toBe(0)
  expect((await items(page).allTextContents()).includes('Door')).toBe(withDoors)
})

test('in 1_30, people select no furniture that a script hides, and unselect what it selects beside their taps', async () => {
  const page = await newPage()
  await signIn(page, '1_30@example.org')
  await openFound(page, 'Floor 2', 'Floor')
  await openTab(page, 'floor')
  await page.locator('#graphicsLoadingScreen').waitFor({ state: 'hidden' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const selected = () => page.evaluate<number[]>(`$.pageFloor(pageFloor, 'getSelectedComponentIds')`)
  const [hidden, ...seen] = await page.evaluate<number[]>(`import('../library/scene.js').then(() => {
    const furniture = $.blockScene(floorGraphicsOutput_blockScene, 'getVisibleComponentIds')
    $.blockScene(floorGraphicsOutput_blockScene, 'setComponentVisibility', furniture[0], false)
    return furniture
  })`)
  await press('Components')
  await press('Select all')
  expect(await selected()).toEqual(seen)

  await press('Components')
  await page.evaluate(`void $.pageFloor(pageFloor, 'selectComponent', ${hidden})`)
  expect(await selected()).toEqual([hidden])
  await press('Unselect all')
  expect(await selected()).toEqual([])
})

/** What Safari has learnt since iOS 16.4, as far as an app or a library like these is tempted to use it. */
function forgetNewerNames() {
  const newer: [object, string[]][] = [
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
  for (const [owner, names] of newer) for (const name of names) Reflect.deleteProperty(owner, name)
}

test.each(['1_30', '2_6'])('a phone with iOS 16.4 draws the floors of %s, and taps select there', async generation => {
  // In 1_30, what is selected blinks.
  const page = await newPage({ reducedMotion: 'no-preference' })
  const errors: string[] = []
  page.on('pageerror', error => errors.push(String(error)))
  await page.addInitScript(forgetNewerNames)
  await signIn(page, `${generation}@example.org`)
  await openFound(page, '2.030', 'Workspace')
  const isDrawn = async () => {
    // A tap counts for nothing while the pages still change.
    await openTab(page, 'floor')
    return picture(page).isVisible()
  }
  await expect.poll(isDrawn).toBe(true)
  await page.locator('#graphicsLoadingScreen').waitFor({ state: 'hidden' })
  await restOfView(page)
  await picture(page).click()
  await expect.poll(() => items(page, '.selected').count()).toBe(0)
  expect(errors).toEqual([])
})
