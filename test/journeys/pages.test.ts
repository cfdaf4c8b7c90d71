/** Uses the search, information and detail pages: whose desk is this, where is that person, what is this room? */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import type * as select from '../../src/app/select.ts'
import type { Building, Organisation } from '../../src/catalogue/records.ts'
import {
  activePage,
  blockLabel,
  blockRows,
  loadFailures,
  navBarItem,
  openApp,
  openSearchResult,
  placeRows,
  retryButton,
  searchFor,
} from './appPages.ts'
import { changeResponses, delayResponses, newPage, signIn } from './browser.ts'
import { addFault, removeFaults } from './demoServers.ts'

/** Compares the rows of a block. The text of a row consists of its label, its value and its second line. */
const expectRowTexts = (page: Page, blockId: string) => expect.poll(() => blockRows(page, blockId).allTextContents())

/** Returns a list of the page's requests to the data server, such as `person?id=7`. It grows while the test runs. */
function recordDataRequests(page: Page): string[] {
  const requests: string[] = []
  page.on('request', request => {
    const [, pathAndQuery] = request.url().split('/rest/v1/')
    const timestampParameter = /[?&]_=\d+/
    if (pathAndQuery) requests.push(decodeURIComponent(pathAndQuery.replace(timestampParameter, '')))
  })
  return requests
}

test('leads from a search result to a person, to their organisations, and back to the results', async () => {
  const page = await openApp('2_6@example.org', { isMobile: true, hasTouch: true })
  await searchFor(page, ' kari nygård ')
  expect(await page.locator('#searchValue:focus').count(), 'the keyboard would cover the results').toBe(0)
  await blockLabel(page, 'searchResultPersonBlock').click()
  await expectRowTexts(page, 'searchResultPersonBlock').toEqual(['1. Kari Nygård'])
  await blockRows(page, 'searchResultPersonBlock').click()
  await activePage(page, 'person').waitFor()
  await expectRowTexts(page, 'personGeneralBlock').toContain('Organisation:Administration (11)Fjordvik Municipality')

  await blockRows(page, 'personGeneralBlock').last().click()
  await activePage(page, 'organisation').waitFor()
  await expectRowTexts(page, 'organisationGeneralBlock').toContain('Parent:Fjordvik Municipality (1)(Root)')
  await blockLabel(page, 'organisationChildrenBlock').click()
  await blockRows(page, 'organisationChildrenBlock').getByText('Building Services (112)').click()
  await expectRowTexts(page, 'organisationGeneralBlock').toContain('Name:Building Services')

  await page.locator('#organisationBackButton').click()
  await activePage(page, 'search').waitFor()
  await expectRowTexts(page, 'searchResultPersonBlock').toEqual(['1. Kari Nygård'])
})

test('shows only the results of the latest search if the responses to an earlier one arrive late', async () => {
  const page = await openApp()
  const releaseFirstSearch = await delayResponses(page, /floor\?generalSearch=kari/)
  await searchFor(page, 'kari')
  await searchFor(page, 'nygård')
  const personsLabel = blockLabel(page, 'searchResultPersonBlock')
  await personsLabel.waitFor()
  const personCount = await personsLabel.innerText()
  const totalCount = personCount.replace('Persons', 'Search result')
  const resultHeader = page.locator('#searchResultHeader')
  expect(await resultHeader.innerText()).toBe(totalCount)

  await releaseFirstSearch()
  expect([await personsLabel.innerText(), await resultHeader.innerText()]).toEqual([personCount, totalCount])
  await searchFor(page, 'no such thing')
  await page.getByText('(Nothing matched the specified search value. Please try again...)').waitFor()
})

test('if only the search for persons has failed, one tap repeats it and adds the persons to the results', async () => {
  const page = await openApp()
  await searchFor(page, 'kari')
  const personsLabel = blockLabel(page, 'searchResultPersonBlock')
  const resultHeader = page.locator('#searchResultHeader')
  await resultHeader.waitFor()
  const personCount = await personsLabel.innerText()
  const totalCount = await resultHeader.innerText()

  for (const [text, hasOtherResults] of [
    ['kari nygård', false],
    ['kari', true],
  ] as const) {
    if (hasOtherResults) await addFault({ path: '/rest/v1/building?', body: '[{"id":1,"name":"Kari"}]', times: 1 })
    await addFault({ path: '/rest/v1/person?', status: 500, times: 1 })
    await searchFor(page, text)
    const retry = retryButton(page.locator('#searchResultWrapper'))
    await retry.waitFor()
    const isNothingFoundVisible = await page.locator('#searchResultNothingFound').isVisible()
    expect([isNothingFoundVisible, await resultHeader.isVisible()]).toEqual([false, hasOtherResults])
    await retry.click()
    await personsLabel.waitFor()
    expect(await retry.count()).toBe(0)
  }
  const totalCountWithBuilding = totalCount.replace(/\d+/, count => `${Number(count) + 1}`)
  expect([await personsLabel.innerText(), await resultHeader.innerText()]).toEqual([
    personCount,
    totalCountWithBuilding,
  ])
})

const replaceSecondWithNull = (records: object[]) => records.map((record, index) => (index === 1 ? null : record))

function writeCoordinatesAsTexts({ geoLocation, ...building }: Building) {
  return { ...building, geoLocation: geoLocation && { x: String(geoLocation.x), y: String(geoLocation.y) } }
}

test('shows everything else if a server returns null for some records, or coordinates as texts', async () => {
  const page = await newPage()
  await changeResponses(page, /folder\/root/, replaceSecondWithNull)
  await changeResponses(page, /building\?/, (buildings: Building[]) =>
    replaceSecondWithNull(buildings.map(writeCoordinatesAsTexts)),
  )
  await changeResponses(page, /building\/\d+\/floor/, () => null)
  await changeResponses(page, /person\?/, replaceSecondWithNull)
  await changeResponses(page, /organisation\/\d+\/ascendant/, (parents: Organisation[]) => [...parents, null])
  await changeResponses(page, /workspace\/info\?id/, () => null)
  await signIn(page, '2_6@example.org')

  await placeRows(page).getByText('Islands').waitFor()
  await placeRows(page).getByText('Fjordvik Town Hall').click()
  await page.locator('.mapInfoBox').getByText('(Fjordvik Town Hall) floors:').waitFor()

  await openSearchResult(page, 'kari nygård', 'Person')
  await expectRowTexts(page, 'personGeneralBlock').toContain('Organisation:Administration (11)Fjordvik Municipality')

  await page.evaluate('$.selectWorkspace(52, true)')
  await blockRows(page, 'floorWorkspaceListGridBlock').getByText('1.009').click()
  await navBarItem(page, 'information').click()
  await loadFailures(page.locator('#infoGeneralBlock')).waitFor()
})

test('lists thousands of results, and returns from the last person to their row', async () => {
  const persons = Array.from({ length: 7000 }, (_, id) => ({ id, firstname: 'Kari', lastname: `No ${id}` }))
  await addFault({ path: '/rest/v1/person?', body: JSON.stringify(persons) })
  const page = await openApp()
  await searchFor(page, 'kari')
  await blockLabel(page, 'searchResultPersonBlock').click()
  await expect.poll(() => blockRows(page, 'searchResultPersonBlock').count()).toBe(7000)
  const lastRow = blockRows(page, 'searchResultPersonBlock').last()
  expect(await lastRow.textContent()).toBe('7000. Kari No 6999')
  await lastRow.click()
  await activePage(page, 'person').waitFor()
  await page.locator('#personBackButton').click()
  await expect.poll(() => lastRow.evaluate(row => row === document.activeElement)).toBe(true)
  expect((await lastRow.boundingBox())!.y).toBeLessThan(page.viewportSize()!.height)
})

test('1_30 searches with wildcards before and after the text, except for folders', async () => {
  const page = await openApp('1_30@example.org')
  const requests = recordDataRequests(page)
  await searchFor(page, 'no such thing')
  await page.getByText('Search result (0)').waitFor()
  expect(requests).toEqual(
    expect.arrayContaining([
      'navigationfolder/info?generalSearch=no such thing&orderBy=name',
      'building?generalSearch=%no such thing%&orderBy=name',
      'person?generalSearch=%no such thing%&orderBy=lastname',
      'workspace/component/info?generalSearch=%no such thing%&orderBy=typeName',
    ]),
  )
})

test('sums up the selected workspaces, and loads nothing again if the same ones are selected later', async () => {
  const infos = [
    { id: 1, name: 'A', grossarea: 10.5, netarea: null, categoryName: 'Office' },
    { id: 2, name: 'B', grossarea: 20, netarea: 4, categoryName: 'Office' },
  ]
  await addFault({ path: '/rest/v1/workspace/info', body: JSON.stringify(infos) })
  const page = await openApp('swedish@example.org')
  await openSearchResult(page, "Søn & Far's", 'Workspace')
  await activePage(page, 'floor').waitFor()
  const workspaceRow = (name: string) => blockRows(page, 'floorWorkspaceListGridBlock').getByText(name, { exact: true })
  await workspaceRow('1.005').click()
  await navBarItem(page, 'information').click()
  await expectRowTexts(page, 'infoGeneralBlock').toEqual(
    expect.arrayContaining(['Id:(many)', 'Bruttoarea:30,50 m2', 'Nettoarea:4,00 m2', 'Category:Office']),
  )
  expect(await blockLabel(page, 'infoGeneralBlock').innerText()).toBe('Allmänt')

  await navBarItem(page, 'map').click()
  await workspaceRow('1.004').click()
  await workspaceRow('1.004').click()
  const requests = recordDataRequests(page)
  await navBarItem(page, 'information').click()
  await activePage(page, 'information').waitFor()
  // This request is for the breadcrumb.
  await expect.poll(() => requests).toEqual([expect.stringContaining('/node/ascendant')])
})

test('lists five persons of a place, and all others after a tap on "(Show all)"', async () => {
  const page = await openApp()
  await navBarItem(page, 'information').click()
  await blockLabel(page, 'infoPersonBlock').click()
  const rowsWithShowAll = 6
  await expect.poll(() => blockRows(page, 'infoPersonBlock').count()).toBe(rowsWithShowAll)
  await expect.poll(() => blockLabel(page, 'infoPersonBlock').innerText()).toMatch(/\d/)
  const [personCount] = (await blockLabel(page, 'infoPersonBlock').innerText()).match(/\d+/)!
  const requests = recordDataRequests(page)
  await page.getByText('(Show all)').click()
  await expect.poll(() => blockRows(page, 'infoPersonBlock').count()).toBe(Number(personCount))
  expect(await blockRows(page, 'infoPersonBlock').last().textContent()).toMatch(`${personCount}. `)
  expect(requests).toEqual([])
})

test('on a wide screen, the general block stays in its own column when the arrows move other blocks', async () => {
  const page = await openApp('2_6@example.org', { viewport: { width: 1280, height: 800 } })
  await page.evaluate('$.selectBuilding(1)')
  await navBarItem(page, 'information').click()
  const visibleBlocks = page.locator('#pageInformation [data-role=gridViewBlock]:visible')
  const blockOrder = () => visibleBlocks.evaluateAll(blocks => blocks.map(({ id }) => id))
  await expect.poll(blockOrder).toEqual(['infoGeneralBlock', 'infoPersonBlock', 'infoComponentBlock'])
  const arrow = (blockId: string, direction: 'up' | 'down') => page.locator(`#${blockId} .mover > .${direction}`)
  expect(await arrow('infoGeneralBlock', 'down').isVisible()).toBe(false)
  await arrow('infoPersonBlock', 'up').click()
  await arrow('infoPersonBlock', 'down').click()
  expect(await blockOrder()).toEqual(['infoGeneralBlock', 'infoComponentBlock', 'infoPersonBlock'])
})

test('loads the information of a place again when the user returns to it after a failure', async () => {
  const page = await openApp()
  await addFault({ path: '/rest/v1/', status: 500 })
  await navBarItem(page, 'information').click()
  await activePage(page, 'information').waitFor()
  await page.locator('#infoGeneralBlock:not(.loading)').waitFor()
  expect(await blockRows(page, 'infoGeneralBlock').count()).toBe(0)

  await removeFaults()
  await navBarItem(page, 'map').click()
  await activePage(page, 'map').waitFor()
  await navBarItem(page, 'information').click()
  await expectRowTexts(page, 'infoGeneralBlock').toContain('Id:By town')
  await expect.poll(() => blockLabel(page, 'infoPersonBlock').innerText()).toMatch(/\d/)
})

test('shows the cleaning services and organisations of one workspace, and those of several', async () => {
  const page = await openApp()
  // This is the workspace 1.009.
  await openSearchResult(page, "Søn & Far's", 'Workspace')
  await activePage(page, 'floor').waitFor()
  await navBarItem(page, 'information').click()
  await blockLabel(page, 'infoExtraCleaningServiceTypeBlock').click()
  await expectRowTexts(page, 'infoExtraCleaningServiceTypeBlock').toEqual(['#1:Carpet cleaning', '#2:Window cleaning'])
  await blockLabel(page, 'infoOrganisationBlock').click()
  await expectRowTexts(page, 'infoOrganisationBlock').toEqual([
    'Owner:Administration (11)Fjordvik Municipality',
    'Placed:Administration (11)Fjordvik Municipality',
  ])

  await navBarItem(page, 'map').click()
  // The first tap unselects the workspace, and the others select two without an organisation.
  for (const name of ['1.009', '1.002', '1.003']) {
    await blockRows(page, 'floorWorkspaceListGridBlock').getByText(name).click()
  }
  await navBarItem(page, 'information').click()
  await expectRowTexts(page, 'infoOrganisationBlock').toEqual(['(No organisations defined)'])

  await navBarItem(page, 'map').click()
  await blockRows(page, 'floorWorkspaceListGridBlock').getByText('1.009').click()
  await navBarItem(page, 'information').click()
  await expectRowTexts(page, 'infoExtraCleaningServiceTypeBlock').toEqual(['#1:Carpet cleaning', '#2:Window cleaning'])
})

test("shows a person's data and room, and the same room for their desk", async () => {
  const page = await openApp()
  await openSearchResult(page, "O'Neill", 'Person')
  await expectRowTexts(page, 'personGeneralBlock').toEqual(
    expect.arrayContaining(["Firstname:Per <b>O'Neill</b>", 'Lastname:Sand & Vik 50%', 'Middlename:(unset)']),
  )
  for (const blockId of ['personPlacedInBlock', 'personComponentsBlock']) await blockLabel(page, blockId).click()
  await blockRows(page, 'personComponentsBlock').getByText('Office furniture / Desk').waitFor()
  const rooms = await blockRows(page, 'personPlacedInBlock').allTextContents()

  // The same person is opened a second time without any request.
  await page.locator('#personBackButton').click()
  const requests = recordDataRequests(page)
  await blockRows(page, 'searchResultPersonBlock').click()
  await activePage(page, 'person').waitFor()
  expect(requests).toEqual([])

  await blockRows(page, 'personComponentsBlock').click()
  await activePage(page, 'component').waitFor()
  await blockLabel(page, 'componentPlacedInBlock').click()
  await expectRowTexts(page, 'componentPlacedInBlock').toEqual(rooms)
})

test('the blocks on the page of a person keep their positions when the person has loaded', async () => {
  const page = await openApp('1_17@example.org')
  const releasePerson = await delayResponses(page, /rest\/v1\/person\/5/)
  await page.evaluate('$.selectPerson(5)')
  await page.locator('#personGeneralBlock > .loading').waitFor()
  const nextBlockLabel = blockLabel(page, 'personPlacedInBlock')
  const positionWhileLoading = await nextBlockLabel.boundingBox()
  await releasePerson()
  await blockRows(page, 'personGeneralBlock').getByText('Sandvik', { exact: true }).waitFor()
  expect((await nextBlockLabel.boundingBox())!.y).toBe(positionWhileLoading!.y)
})

test('the selection page marks the current types of some workspaces, and returns the type that is chosen', async () => {
  const page = await openApp()
  await page.evaluate(() => {
    const { openWorkspaceTypeSelection } = (window as never as { $: typeof select }).$
    const currentTypeIds = [3, 3, null]
    openWorkspaceTypeSelection(currentTypeIds, (type, closePage) => {
      document.body.dataset['chosenType'] = type ? type.name : 'unset'
      closePage()
    })
  })
  await expect.poll(() => blockRows(page, 'selectionGridBlock').count()).toBeGreaterThan(3)
  expect(await page.locator('#selectionPageHeaderLabel').innerText()).toBe('Select workspace type')
  expect(await page.locator('#selectionGridBlock .selected').allTextContents()).toEqual([
    '(unset)',
    'Open-plan officeWork',
  ])
  await page.getByText('Open-plan office').click()
  await activePage(page, 'map').waitFor()
  expect(await page.evaluate(() => document.body.dataset['chosenType'])).toBe('Open-plan office')
})
