import type { Page } from 'playwright'
import { beforeEach, expect, test } from 'vitest'
import { addFault, breadcrumb, control, demo, newPage, receivedRequests, shown, signIn } from './browser.ts'

beforeEach(() => control(demo.dataUrl, 'DELETE', 'requests'))

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const selected = (page: Page) => page.locator('#svgDrawing .selected')
const keyItems = (page: Page) => page.locator('#colorkeyGrid .colorkeyItem')

/** Looks for a text, and opens the first entity of a kind that is found. */
async function openFound(page: Page, text: string, kind: 'Floor' | 'Workspace') {
  await page.locator('#searchNavBarItem').click()
  await page.locator('#searchValue').fill(text)
  await page.locator('#searchValue').press('Enter')
  const block = page.locator(`#searchResult${kind}Block`)
  if ((await block.getAttribute('class'))?.includes('collapsed')) await block.locator('.label').click()
  await block.locator('[data-role=gridViewItem]').first().click()
  await button(page, 'Fill').waitFor()
}

/** What the data server answers to the page's user. */
async function ask(page: Page, path: string): Promise<Record<string, unknown>[]> {
  const tdTokenId = await page.evaluate(() => localStorage.getItem('org.example.appundefined.tokenId')!)
  return (await fetch(`${demo.dataUrl}/rest/v1/${path}`, { headers: { tdTokenId, tdAppId: '3' } })).json()
}

test('a floor is drawn in three steps, and moved and selected in by hand', async () => {
  const page = await newPage()
  await signIn(page, '1_18@example.org')
  await openFound(page, 'Floor 2', 'Floor')
  const steps = (await receivedRequests()).flatMap(
    ({ url }) => /floor\/\d+\/(workspace.*info|graphic)/.exec(url)?.[1] ?? [],
  )
  expect(steps).toEqual(['workspace/info', 'workspace/component/info', 'graphic'])
  const drawing = (await page.locator('#svgDrawing').boundingBox())!
  expect(drawing.y + drawing.height).toBeLessThanOrEqual((await button(page, 'Fill').boundingBox())!.y)

  const room = page.locator('.workspaceFront').nth(8)
  await room.click()
  await page.locator('#nodePath').getByText('2.009').waitFor()
  expect(await room.evaluate(it => getComputedStyle(it).fill)).toBe('rgb(255, 0, 0)')
  await room.click()
  await expect.poll(() => breadcrumb(page).last().textContent()).toBe('Floor 2')

  const { x, y, width, height } = (await room.boundingBox())!
  const middle = [x + width / 2, y + height / 2] as const
  await page.mouse.move(...middle)
  await page.mouse.down()
  await page.mouse.move(middle[0] + 2, middle[1] + 40, { steps: 4 })
  await page.mouse.up()
  expect(await selected(page).count()).toBe(0)
  expect((await room.boundingBox())!.y).toBeGreaterThan(y + 20)
  for (let step = 0; step < 14; step++) await page.mouse.wheel(0, -100)
  await page.locator('#svgDrawing text').getByText('2.009').waitFor()
  await button(page, 'Best fit').click()
  expect(await room.boundingBox()).toEqual({ x, y, width, height })
})

test('the colours of a floor go along to the next one, with the key that explains them', async () => {
  const page = await newPage()
  await signIn(page, '1_26@example.org')
  await openFound(page, 'Floor 1', 'Floor')
  await button(page, 'Fill').click()
  await page.locator('[data-fillType=status]').click()
  await keyItems(page).first().waitFor()
  await openFound(page, 'Floor 2', 'Floor')
  const floorId = Number(
    await page.evaluate(
      () => (window as never as { $: { getCurrentNodeData(): { nodeId: number } } }).$.getCurrentNodeData().nodeId,
    ),
  )
  const workspaces = await ask(page, `floor/${floorId}/workspace/info`)
  const wanted = workspaces.map(({ id, statusColor }) => `${id} ${statusColor ?? '#ffffff'}`)
  const colours = () =>
    page.locator('.workspaceBack').evaluateAll(backs =>
      backs.map(back => {
        const parts = getComputedStyle(back)
          .fill.match(/\d+/g)!
          .map(part => Number(part).toString(16).padStart(2, '0'))
        return `${back.id.slice(3)} #${parts.join('')}`
      }),
    )
  await expect.poll(colours).toEqual(wanted)
  const statuses = await ask(page, `floor/${floorId}/workspacestatus?orderBy=name`)
  await expect.poll(() => keyItems(page).allTextContents()).toEqual(statuses.map(({ name }) => name))
})

test('where a drawing lacks something and so does the key of its colours, one tap on either brings both', async () => {
  const page = await newPage()
  await signIn(page, '1_26@example.org')
  await openFound(page, 'Floor 1', 'Floor')
  await button(page, 'Fill').click()
  await page.locator('[data-fillType=status]').click()
  const failures = page.locator('.loadFailure')
  for (const [text, place] of [
    ['Floor 2', '#colorkeyWrapper'],
    ['Floor 3', '.graphics'],
  ] as const) {
    await addFault({ path: '/rest/v1/floor/', status: 500 })
    await openFound(page, text, 'Floor')
    await expect.poll(() => failures.count()).toBe(2)
    await control(demo.dataUrl, 'DELETE', 'faults')
    await page.locator(place).locator('.loadFailure [data-role=input]').click()
    await keyItems(page).first().waitFor()
    await expect.poll(() => failures.count()).toBe(0)
  }
})

test('a workspace found by a search is selected alone and framed on its floor', async () => {
  const page = await newPage()
  await signIn(page, '1_26@example.org')
  await openFound(page, 'Floor 1', 'Floor')
  await button(page, 'Select all').click()
  await openFound(page, '2.009', 'Workspace')
  await selected(page).waitFor()
  expect(await selected(page).count()).toBe(1)
  const { x, width } = (await selected(page).boundingBox())!
  expect(x + width / 2).toBeCloseTo(412 / 2, 0)
  expect(width).toBeGreaterThan(412 / 6)
  await expect.poll(() => breadcrumb(page).last().textContent()).toContain('2.009')
})

test('a floor that could not be drawn says so, a tap on Map asks for it again, and a hostile drawing shows without running', async () => {
  const page = await newPage()
  await signIn(page, '1_7@example.org')
  await breadcrumb(page).first().waitFor()
  const isRunning = () => page.evaluate(() => 'ranFromDrawing' in window)
  const boathouse = (await ask(page, 'building?generalSearch=Old%20Boathouse'))[0]!
  const floor = (await ask(page, `building/${boathouse['id']}/floor`))[0]!
  await addFault({ path: `/rest/v1/floor/${floor['id']}/graphic`, status: 500, times: 1 })
  const open = () =>
    page.evaluate(id => {
      ;(window as never as { $: { selectFloor(id: number, show: boolean): void } }).$.selectFloor(id, true)
    }, floor['id'] as number)
  await open()
  await page.locator('.noPicture').waitFor()
  await page.locator('#mapNavBarItem').click()
  await page.locator('#svgDrawing text').first().click()
  expect(await selected(page).count()).toBe(1)
  expect(await isRunning()).toBe(false)
  await shown(page, 'floorplan').waitFor()

  // As the first floor that is drawn.
  await page.reload()
  await breadcrumb(page).first().waitFor()
  await open()
  await button(page, 'Fill').click()
  await button(page, 'Type').click()
  await page.getByText('(No attributes of this kind').waitFor()
})

test.each([
  ['1_17', false],
  ['1_18', true],
])('generation %s selects furniture, and tells who sits there: %s', async (generation, hasDeskLabels) => {
  const page = await newPage()
  await signIn(page, `${generation}@example.org`)
  await openFound(page, 'Floor 2', 'Floor')
  await button(page, 'Components').click()
  const room = (await page.locator('.workspaceBack').nth(8).boundingBox())!
  await page.mouse.click(room.x + room.width / 2, room.y + room.height - 5)
  await button(page, 'Select all').click()
  const ids = await selected(page).evaluateAll(them => them.map(({ id }) => id.replace(/\d+/, '')))
  expect(new Set(ids)).toEqual(new Set(['scol']))
  if (hasDeskLabels) await page.locator('#svgDrawing [id^=scolT]').first().waitFor({ state: 'attached' })
  expect((await receivedRequests()).some(({ url }) => /component\/\d+\/person/.test(url))).toBe(hasDeskLabels)
})
