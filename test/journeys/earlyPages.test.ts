/** Uses what only the generations up to 1_26 show: editable workspaces, key figures, and components on drawn floors. */
import type { Page } from 'playwright'
import { afterEach, expect, test } from 'vitest'
import type { ComponentInfo } from '../../src/catalogue/records.ts'
import {
  activePage,
  blockLabel,
  blockRows,
  navBarItem,
  openApp,
  requestDataServer,
  retryButton,
  searchFor,
} from './appPages.ts'
import { changeResponses } from './browser.ts'
import { addFault, clearReceivedRequests, getReceivedRequests, restoreData } from './demoServers.ts'

// The tests of this file share one data server, so without this a type set in one test would still
// be there in the next.
afterEach(restoreData)

/** The row of an attribute on the information page, such as "Type:". */
const infoRow = (page: Page, label: string) => blockRows(page, 'infoGeneralBlock').filter({ hasText: label })

/**
 * Reads the computed fill, which the browser returns in the form `rgb(255, 255, 255)`, whatever
 * way the style was written.
 */
const workspaceColor = (page: Page, id: number) =>
  page.locator(`#wsB${id}`).evaluate(workspace => getComputedStyle(workspace).fill)

/** Selects a workspace on the drawing of its floor, and opens the information page. */
async function openWorkspaceInformation(page: Page, workspaceId: number): Promise<void> {
  await page.evaluate(`$.selectWorkspace(${workspaceId}, true)`)
  // The information page shows what is selected, so it is opened only after the drawing has marked
  // the workspace.
  await page.locator(`#wsF${workspaceId}.selected`).waitFor()
  await navBarItem(page, 'information').click()
}

/**
 * The ids travel in the body and the type in the path. A `null` becomes part of the path too, as
 * in `workspacetype/null/workspace`, and leaves the workspaces without a type.
 */
const setTypeOfWorkspaces = (page: Page, typeId: number | null, workspaceIds: number[]) =>
  requestDataServer(page, `workspacetype/${typeId}/workspace`, { method: 'PUT', body: JSON.stringify(workspaceIds) })

test('gives several workspaces a new type in one request, and shows it on the page and on the drawing', async () => {
  const page = await openApp('1_5@example.org')
  // Two of the workspaces get type 7 and one gets none, so the selection is mixed and the list of
  // types has to mark two rows as current.
  const workspaceIds = [52, 56, 57]
  await setTypeOfWorkspaces(page, 7, [52, 56])
  await setTypeOfWorkspaces(page, null, [57])
  await page.evaluate('$.selectWorkspace(52, true)')
  await page.getByRole('button', { name: 'Fill' }).click()
  await page.locator('[data-fillType=type]').click()
  // The event goes straight to the element, so it doesn't matter whether something covers the
  // workspace or it lies outside the visible part of the drawing. The clicks add to the selection:
  // the request below names all three ids.
  for (const id of [56, 57]) await page.locator(`#wsF${id}`).dispatchEvent('click')
  await navBarItem(page, 'information').click()

  await infoRow(page, 'Type:').click()
  const typeRows = blockRows(page, 'selectionGridBlock')
  await typeRows.first().waitFor()
  const currentTypes = page.locator('#selectionGridBlock .selected')
  // A row's text joins the name and the category without a space: "Examination room" and "Care".
  expect(await currentTypes.allTextContents()).toEqual(['(unset)', 'Examination roomCare'])

  // The setup above has sent PUT requests of its own. They have to be gone before the tap, or the
  // comparison with a single change would fail.
  await clearReceivedRequests()
  await typeRows.filter({ hasText: 'Classroom' }).click()
  await expect.poll(() => infoRow(page, 'Type:').textContent()).toBe('Type:Classroom')
  expect(await infoRow(page, 'Category:').textContent()).toBe('Category:Teaching')
  await activePage(page, 'information').waitFor()
  const requests = await getReceivedRequests()
  const changes = requests.filter(({ method }) => method === 'PUT').map(({ url, body }) => [url, body])
  expect(changes).toEqual([['/rest/v1/workspacetype/9/workspace', JSON.stringify(workspaceIds)]])
  // The new colours have to appear without the drawing being requested again.
  expect(requests.some(({ url }) => url.includes('/graphic'))).toBe(false)
  const colors = await Promise.all(workspaceIds.map(id => workspaceColor(page, id)))
  // One distinct value means that all three workspaces have the same colour. The next check rules
  // out that they are all just white.
  expect(new Set(colors).size).toBe(1)
  expect(colors[0]).not.toBe('rgb(255, 255, 255)')

  // If the next change fails, the earlier type remains until the user retries.
  await addFault({ path: '/rest/v1/workspacetype', method: 'PUT', status: 500, times: 1 })
  await infoRow(page, 'Type:').click()
  await expect.poll(() => currentTypes.allTextContents()).toEqual(['ClassroomTeaching'])
  // The first row is "(unset)", so this tap would remove the type if the request succeeded.
  await typeRows.first().click()
  const retry = retryButton(page.locator('.moveSignal'))
  await retry.waitFor()
  expect(await infoRow(page, 'Type:').textContent()).toBe('Type:Classroom')
  // The drawing has to keep the colour of the earlier type as well, not only the row on the page.
  expect(await workspaceColor(page, 52)).toBe(colors[0])
  // The fault applied to one request only, so this second attempt reaches the server and removes
  // the type.
  await retry.click()
  await expect.poll(() => infoRow(page, 'Type:').textContent()).toBe('Type:(unset)')
})

test('retries failed lists of types, and shows a new type although the response to the change was lost', async () => {
  const page = await openApp('1_5@example.org')
  await openWorkspaceInformation(page, 56)
  // Fails a single request. The first attempt to load the list shows the retry button, and the tap
  // on it loads the rows.
  await addFault({ path: '/rest/v1/workspacetype', status: 500, times: 1 })
  await infoRow(page, 'Type:').click()
  await retryButton(page.locator('#selectionGridBlock')).click()
  const classroomRow = blockRows(page, 'selectionGridBlock').filter({ hasText: 'Classroom' })
  await classroomRow.waitFor()
  // Here the server carries out the change and only its answer gets lost. The app therefore can't
  // tell from the response that the new type is valid.
  await addFault({ path: '/rest/v1/workspacetype', method: 'PUT', drop: 'answer', times: 1 })
  await classroomRow.click()
  await expect.poll(() => infoRow(page, 'Type:').textContent()).toBe('Type:Classroom')
  expect(await infoRow(page, 'Category:').textContent()).toBe('Category:Teaching')
})

test('lets the user change only the attributes for which they have the permission', async () => {
  const page = await openApp('types@example.org')
  await openWorkspaceInformation(page, 56)
  await infoRow(page, 'Usage:').waitFor()
  // Keeps the rows that match both locators: those of the general block that are also displayed as
  // links.
  const editableRows = blockRows(page, 'infoGeneralBlock').and(page.locator('[data-displayType=link]'))
  expect(await editableRows.locator('.label').allTextContents()).toEqual(['Type:', 'Status:'])
})

test('shows the formatted key figures of a place, and none for several workspaces', async () => {
  const page = await openApp('1_5@example.org')
  await page.evaluate('$.selectBuilding(1)')
  await navBarItem(page, 'information').click()
  await blockLabel(page, 'infoKPIBlock').click()
  await blockRows(page, 'infoKPIBlock').first().waitFor()
  const buildingFigures = await blockRows(page, 'infoKPIBlock').allTextContents()
  // Replaces each run of digits with one 0, so that the check covers labels, units and decimals
  // but not the demo's values. An area such as "12.5 m2" becomes "0.0 m0", because the digit of
  // the unit is replaced too.
  const formats = buildingFigures.map(figure => figure.replace(/\d+/g, '0'))
  expect(formats).toEqual([
    'Energy classA',
    'Net area for each person0.0 m0',
    'Net area of each workspace0.0',
    'Net area of the gross area0 %',
    'Persons0',
    'Persons in each workspace0.0',
    'Workspaces0',
    'Workspaces in use0.0 %',
  ])
  await page.evaluate('$.selectFloor(2)')
  // The block stays expanded when the place changes. Polling is needed because the building's
  // figures may remain until those of the floor have arrived.
  await expect.poll(() => blockRows(page, 'infoKPIBlock').allTextContents()).not.toEqual(buildingFigures)
  await navBarItem(page, 'map').click()
  await page.getByRole('button', { name: 'Select all', exact: true }).click()
  await navBarItem(page, 'information').click()
  await page.locator('#infoKPIBlock').waitFor({ state: 'hidden' })
})

test("shows the number of persons in a place's record, and counts the listed ones if the record has none", async () => {
  const page = await openApp('1_7@example.org')
  // Cuts the list of either building to three persons. For building 1 the record says 12, so the
  // label shows which of the two numbers the app uses.
  await changeResponses(page, /building\/\d+\/person/, (persons: object[]) => persons.slice(0, 3))
  await navBarItem(page, 'information').click()
  const label = blockLabel(page, 'infoPersonBlock')
  for (const [buildingId, numPlacedPersons, collapsedLabel, expandedLabel] of [
    [1, 12, 'Persons (12)', 'Persons (12)'],
    [2, null, 'Persons (...)', 'Persons (3)'],
  ] as const) {
    // The changed record has to be in place before the building is selected, since selecting it
    // makes the app request the record. The id in the pattern keeps the two rounds of the loop
    // apart.
    const infoUrl = new RegExp(`building/${buildingId}/info`)
    await changeResponses(page, infoUrl, (info: object) => ({ ...info, numPlacedPersons }))
    await page.evaluate(`$.selectBuilding(${buildingId})`)
    await expect.poll(() => label.textContent()).toBe(collapsedLabel)
    await label.click()
    await expect.poll(() => blockRows(page, 'infoPersonBlock').count()).toBe(3)
    expect(await label.textContent()).toBe(expandedLabel)
    // Collapses the block again, because the next round expects the label of a collapsed block.
    // For building 2 that is "Persons (...)", as its persons haven't been counted yet.
    await label.click()
  }
})

test('opens a component from the search results with all its data, and selects it on its floor', async () => {
  const page = await openApp('1_7@example.org')
  await searchFor(page, 'Desk')
  await blockLabel(page, 'searchResultComponentBlock').click()
  // Puts an attribute without a label in front of the real ones. Its row has to show just the
  // value, and the rows after it still have to appear.
  await changeResponses(page, /component\/\d+\/info/, (info: ComponentInfo) => {
    return { ...info, attributes: [{ value: 'Nameless' }, ...info.attributes!] }
  })
  await blockRows(page, 'searchResultComponentBlock').nth(5).click()
  await blockRows(page, 'componentAttributeBlock').getByText('Workstation-ID:').waitFor()
  expect(await blockRows(page, 'componentAttributeBlock').first().textContent()).toBe('Nameless')
  expect(await page.locator('#componentTypeName').textContent()).toBe('Type Name:Desk')
  await blockRows(page, 'componentPlacedInBlock').click()
  await page.locator('#svgDrawing .workspaceComponent.selected').waitFor()
  // Counts the selected elements of the whole drawing, so a workspace that was selected along with
  // the component would fail the test.
  expect(await page.locator('#svgDrawing .selected').count()).toBe(1)
})

test('opens the floor of a component in the list of a person, and selects the component there', async () => {
  const page = await openApp('1_26@example.org')
  await page.evaluate('$.selectPerson(1)')
  await blockLabel(page, 'personComponentsBlock').click()
  await blockRows(page, 'personComponentsBlock').first().click()
  await activePage(page, 'floorplan').waitFor()
  await page.locator('#svgDrawing .workspaceComponent.selected').waitFor()
})
