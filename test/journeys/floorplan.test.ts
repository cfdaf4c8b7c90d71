/** Uses the drawings of floors in the generations up to 1_26. */
import type { Page } from 'playwright'
import { beforeEach, expect, test } from 'vitest'
import {
  activePage,
  currentNodeName,
  fetchFromDataServer,
  loadFailures,
  navBarItem,
  openApp,
  openSearchResult,
  retryButton,
  waitForStart,
} from './appPages.ts'
import { addFault, clearReceivedRequests, getReceivedRequests, removeFaults } from './demoServers.ts'

beforeEach(clearReceivedRequests)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const drawing = (page: Page) => page.locator('#svgDrawing')
const selectedParts = (page: Page) => drawing(page).locator('.selected')
const colorKeyItems = (page: Page) => page.locator('#colorkeyGrid .colorkeyItem')

/** Searches for the text, opens the first result of this kind, and waits for the buttons of the drawing. */
async function openDrawing(page: Page, text: string, kind: 'Floor' | 'Workspace'): Promise<void> {
  await openSearchResult(page, text, kind)
  await button(page, 'Fill').waitFor()
}

async function fillByStatus(page: Page): Promise<void> {
  await button(page, 'Fill').click()
  await page.locator('[data-fillType=status]').click()
}

test('draws a floor after three requests, and lets the user select a workspace, drag and zoom', async () => {
  const page = await openApp('1_18@example.org')
  await openDrawing(page, 'Floor 2', 'Floor')
  const floorPath = /floor\/\d+\/(workspace.*info|graphic)/
  const floorRequests = (await getReceivedRequests()).flatMap(({ url }) => floorPath.exec(url)?.[1] ?? [])
  expect(floorRequests).toEqual(['workspace/info', 'workspace/component/info', 'graphic'])
  const drawingBox = (await drawing(page).boundingBox())!
  const buttonBox = (await button(page, 'Fill').boundingBox())!
  expect(drawingBox.y + drawingBox.height).toBeLessThanOrEqual(buttonBox.y)

  const workspace = page.locator('.workspaceFront').nth(8)
  await workspace.click()
  await page.locator('#nodePath').getByText('2.009').waitFor()
  expect(await workspace.evaluate(shape => getComputedStyle(shape).fill)).toBe('rgb(255, 0, 0)')
  await workspace.click()
  await expect.poll(() => currentNodeName(page)).toBe('Floor 2')

  const { x, y, width, height } = (await workspace.boundingBox())!
  const center = { x: x + width / 2, y: y + height / 2 }
  await page.mouse.move(center.x, center.y)
  await page.mouse.down()
  await page.mouse.move(center.x + 2, center.y + 40, { steps: 4 })
  await page.mouse.up()
  expect(await selectedParts(page).count()).toBe(0)
  expect((await workspace.boundingBox())!.y).toBeGreaterThan(y + 20)

  // Names are shown when they are large enough.
  for (let step = 0; step < 14; step++) await page.mouse.wheel(0, -100)
  await drawing(page).locator('text').getByText('2.009').waitFor()
  await button(page, 'Best fit').click()
  expect(await workspace.boundingBox()).toEqual({ x, y, width, height })
})

/** Runs in the page. Returns the ids of the workspaces with the colours that they are filled with: "7 #ff0000". */
function readFillColors(workspaceShapes: (SVGElement | HTMLElement)[]): string[] {
  return workspaceShapes.map(shape => {
    const redGreenBlue = getComputedStyle(shape).fill.match(/\d+/g)!
    const hexDigits = redGreenBlue.map(part => Number(part).toString(16).padStart(2, '0'))
    return `${shape.id.slice(3)} #${hexDigits.join('')}`
  })
}

test('fills the next floor by the same attribute, and shows the key of its colours', async () => {
  const page = await openApp('1_26@example.org')
  await openDrawing(page, 'Floor 1', 'Floor')
  await fillByStatus(page)
  await colorKeyItems(page).first().waitFor()
  await openDrawing(page, 'Floor 2', 'Floor')
  const floorId = await page.evaluate<number>('$.getCurrentNodeData().nodeId')
  const workspaces = await fetchFromDataServer(page, `floor/${floorId}/workspace/info`)
  const expectedColors = workspaces.map(({ id, statusColor }) => `${id} ${statusColor ?? '#ffffff'}`)
  await expect.poll(() => page.locator('.workspaceBack').evaluateAll(readFillColors)).toEqual(expectedColors)
  const statuses = await fetchFromDataServer(page, `floor/${floorId}/workspacestatus?orderBy=name`)
  await expect.poll(() => colorKeyItems(page).allTextContents()).toEqual(statuses.map(({ name }) => name))
})

test('one tap loads both the drawing and the key of its colours again if parts of both have failed', async () => {
  const page = await openApp('1_26@example.org')
  await openDrawing(page, 'Floor 1', 'Floor')
  await fillByStatus(page)
  for (const [floorName, tappedArea] of [
    ['Floor 2', '#colorkeyWrapper'],
    ['Floor 3', '.graphics'],
  ] as const) {
    await addFault({ path: '/rest/v1/floor/', status: 500 })
    await openDrawing(page, floorName, 'Floor')
    await expect.poll(() => loadFailures(page).count()).toBe(2)
    await removeFaults()
    await retryButton(page.locator(tappedArea)).click()
    await colorKeyItems(page).first().waitFor()
    await expect.poll(() => loadFailures(page).count()).toBe(0)
  }
})

test('selects only the workspace from the search results, and shows it large in the middle', async () => {
  const page = await openApp('1_26@example.org')
  await openDrawing(page, 'Floor 1', 'Floor')
  await button(page, 'Select all').click()
  await openDrawing(page, '2.009', 'Workspace')
  await selectedParts(page).waitFor()
  expect(await selectedParts(page).count()).toBe(1)
  const { x, width } = (await selectedParts(page).boundingBox())!
  const screenWidth = page.viewportSize()!.width
  expect(x + width / 2).toBeCloseTo(screenWidth / 2, 0)
  expect(width).toBeGreaterThan(screenWidth / 6)
  await expect.poll(() => currentNodeName(page)).toContain('2.009')
})

test('a tap on the map item loads a failed drawing again, whose scripts and ids do not affect the page', async () => {
  const page = await openApp('1_7@example.org')
  const [boathouse] = await fetchFromDataServer(page, 'building?generalSearch=Old%20Boathouse')
  const [floor] = await fetchFromDataServer(page, `building/${boathouse!.id}/floor`)
  await addFault({ path: `/rest/v1/floor/${floor!.id}/graphic`, status: 500, times: 1 })
  await page.evaluate(`$.selectFloor(${floor!.id}, true)`)
  await page.locator('.noPicture').waitFor()
  await navBarItem(page, 'map').click()
  await drawing(page).locator('text').first().click()
  expect(await selectedParts(page).count()).toBe(1)
  // The demo's drawing of this floor tries in several ways to run a script, which would set this variable.
  expect(await page.evaluate(() => 'ranFromDrawing' in window)).toBe(false)
  await activePage(page, 'floorplan').waitFor()

  // The drawing also has an element with the id of the list of types in the panel "Fill". The panel must find its own
  // list, even if this is the first drawing of the page.
  await page.reload()
  await waitForStart(page)
  await page.evaluate(`$.selectFloor(${floor!.id}, true)`)
  await button(page, 'Fill').click()
  await button(page, 'Type').click()
  await page.getByText('(No attributes of this kind').waitFor()
})

test.each([
  ['1_17', false],
  ['1_18', true],
])('generation %s selects furniture, and labels desks with their persons: %s', async (generation, hasDeskLabels) => {
  const page = await openApp(`${generation}@example.org`)
  await openDrawing(page, 'Floor 2', 'Floor')
  await button(page, 'Components').click()
  const workspace = (await page.locator('.workspaceBack').nth(8).boundingBox())!
  await page.mouse.click(workspace.x + workspace.width / 2, workspace.y + workspace.height - 5)
  await button(page, 'Select all').click()
  const idPrefixes = await selectedParts(page).evaluateAll(parts => parts.map(({ id }) => id.replace(/\d+/, '')))
  const componentPrefix = 'scol'
  expect(new Set(idPrefixes)).toEqual(new Set([componentPrefix]))
  if (hasDeskLabels) await drawing(page).locator('[id^=scolT]').first().waitFor({ state: 'attached' })
  const hasRequestedPersons = (await getReceivedRequests()).some(({ url }) => /component\/\d+\/person/.test(url))
  expect(hasRequestedPersons).toBe(hasDeskLabels)
})
