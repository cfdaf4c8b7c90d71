/** What people open the app for: who sits here, what is this room, where is that person, whose chair is this. */
import type { BrowserContextOptions, Page } from 'playwright'
import { expect, test } from 'vitest'
import type * as select from '../../src/app/select.ts'
import type { Building } from '../../src/catalogue/records.ts'
import { addFault, breadcrumb, changeAnswers, control, demo, holdAnswers, newPage, shown, signIn } from './browser.ts'

async function start(email = '2_6@example.org', options?: BrowserContextOptions): Promise<Page> {
  const page = await newPage(options)
  await signIn(page, email)
  await breadcrumb(page).first().waitFor()
  return page
}

const header = (page: Page, block: string) => page.locator(`#${block} > [data-role=gridViewBlockHeader] > .label`)
const rows = (page: Page, block: string) => page.locator(`#${block} > .items > [data-role=gridViewItem]:not([hidden])`)

/** The texts of a block's rows, each with its label, value and second line in one. */
const expectRows = (page: Page, block: string) => expect.poll(() => rows(page, block).allTextContents())

async function search(page: Page, text: string): Promise<void> {
  await page.locator('#searchNavBarItem').click()
  // Taps don't count while pages change, and then two are active.
  await expect.poll(() => page.locator('[data-role=page][data-active=true]').count()).toBe(1)
  await page.locator('#searchValue').fill(text)
  await page.keyboard.press('Enter')
}

/** The data server's addresses as the page asks for them, from now on. */
function followRequests(page: Page): string[] {
  const requests: string[] = []
  page.on('request', request => {
    const [, asked] = request.url().split('/rest/v1/')
    if (asked) requests.push(decodeURIComponent(asked.replace(/[?&]_=\d+/, '')))
  })
  return requests
}

test('from a hit to a person, through their organisations, and back to the result', async () => {
  const page = await start('2_6@example.org', { isMobile: true, hasTouch: true })
  await search(page, ' kari nygård ')
  expect(await page.locator('#searchValue:focus').count(), 'the keyboard covers the result').toBe(0)
  await header(page, 'searchResultPersonBlock').click()
  await expectRows(page, 'searchResultPersonBlock').toEqual(['1. Kari Nygård'])
  await rows(page, 'searchResultPersonBlock').click()
  await shown(page, 'person').waitFor()
  await expectRows(page, 'personGeneralBlock').toContain('Organisation:Administration (11)Fjordvik Municipality')

  await rows(page, 'personGeneralBlock').last().click()
  await shown(page, 'organisation').waitFor()
  await expectRows(page, 'organisationGeneralBlock').toContain('Parent:Fjordvik Municipality (1)(Root)')
  await header(page, 'organisationChildrenBlock').click()
  await rows(page, 'organisationChildrenBlock').getByText('Building Services (112)').click()
  await expectRows(page, 'organisationGeneralBlock').toContain('Name:Building Services')

  await page.locator('#organisationBackButton').click()
  await shown(page, 'search').waitFor()
  await expectRows(page, 'searchResultPersonBlock').toEqual(['1. Kari Nygård'])
})

test('a search gives way to the next one', async () => {
  const page = await start()
  const answer = await holdAnswers(page, /floor\?generalSearch=kari/)
  await search(page, 'kari')
  await search(page, 'nygård')
  const persons = header(page, 'searchResultPersonBlock')
  await persons.waitFor()
  const found = await persons.innerText()
  const total = page.locator('#searchResultHeader')
  expect(await total.innerText()).toBe(found.replace('Persons', 'Search result'))

  await answer()
  expect([await persons.innerText(), await total.innerText()]).toEqual([
    found,
    found.replace('Persons', 'Search result'),
  ])
  await search(page, 'no such thing')
  await page.getByText('(Nothing matched the specified search value. Please try again...)').waitFor()
})

test('a kind of thing that could not be searched is told of, and found by one tap', async () => {
  const page = await start()
  await search(page, 'kari')
  const total = page.locator('#searchResultHeader')
  await total.waitFor()
  const found = [await header(page, 'searchResultPersonBlock').innerText(), await total.innerText()]

  const nothing = page.locator('#searchResultNothingFound')
  for (const [text, hasHits] of [
    ['kari nygård', false],
    ['kari', true],
  ] as const) {
    if (hasHits) await addFault({ path: '/rest/v1/building?', body: '[{"id":1,"name":"Kari"}]', times: 1 })
    await addFault({ path: '/rest/v1/person?', status: 500, times: 1 })
    await search(page, text)
    const askAgain = page.locator('#searchResultWrapper .loadFailure [data-role=input]')
    await askAgain.waitFor()
    expect([await nothing.isVisible(), await total.isVisible()]).toEqual([false, hasHits])
    await askAgain.click()
    await header(page, 'searchResultPersonBlock').waitFor()
    expect(await askAgain.count()).toBe(0)
  }
  expect([await header(page, 'searchResultPersonBlock').innerText(), await total.innerText()]).toEqual([
    found[0],
    found[1]!.replace(/\d+/, count => `${Number(count) + 1}`),
  ])
})

const oneAsNull = (records: object[]) => records.map((record, index) => (index === 1 ? null : record))

test('what a server sends as null, or as a text, takes nothing else with it', async () => {
  const page = await newPage()
  const asTexts = ({ geoLocation: place, ...building }: Building) => {
    return { ...building, geoLocation: place && { x: String(place.x), y: String(place.y) } }
  }
  const changes: [address: RegExp, change: (answer: never) => unknown][] = [
    [/folder\/root/, oneAsNull],
    [/building\?/, (buildings: Building[]) => oneAsNull(buildings.map(asTexts))],
    [/building\/\d+\/floor/, () => null],
    [/person\?/, oneAsNull],
    [/organisation\/\d+\/ascendant/, (above: object[]) => [...above, null]],
    [/workspace\/info\?id/, () => null],
  ]
  for (const [address, change] of changes) await changeAnswers(page, address, change)
  await signIn(page, '2_6@example.org')

  const places = page.locator('#location [data-role=gridViewItem]')
  await places.getByText('Islands').waitFor()
  await places.getByText('Fjordvik Town Hall').click()
  await page.locator('.mapInfoBox').getByText('(Fjordvik Town Hall) floors:').waitFor()

  await search(page, 'kari nygård')
  await header(page, 'searchResultPersonBlock').click()
  await rows(page, 'searchResultPersonBlock').first().click()
  await expectRows(page, 'personGeneralBlock').toContain('Organisation:Administration (11)Fjordvik Municipality')

  await page.evaluate('$.selectWorkspace(52, true)')
  await rows(page, 'floorWorkspaceListGridBlock').getByText('1.009').click()
  await page.locator('#informationNavBarItem').click()
  await page.locator('#infoGeneralBlock .loadFailure').waitFor()
})

test('thousands of hits are all there when their block is opened, and the user comes back to the one chosen', async () => {
  const people = Array.from({ length: 7000 }, (_, index) => ({ id: index, firstname: 'Kari', lastname: `No ${index}` }))
  await addFault({ path: '/rest/v1/person?', body: JSON.stringify(people) })
  const page = await start()
  await search(page, 'kari')
  await header(page, 'searchResultPersonBlock').click()
  await expect.poll(() => rows(page, 'searchResultPersonBlock').count()).toBe(7000)
  const last = rows(page, 'searchResultPersonBlock').last()
  expect(await last.textContent()).toBe('7000. Kari No 6999')
  await last.click()
  await shown(page, 'person').waitFor()
  await page.locator('#personBackButton').click()
  await expect.poll(() => last.evaluate(row => row === document.activeElement)).toBe(true)
  expect((await last.boundingBox())!.y).toBeLessThan(915)
})

test('an older generation puts wildcards around the text, but not for folders', async () => {
  const page = await start('1_30@example.org')
  const requests = followRequests(page)
  await search(page, 'no such thing')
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

test('several workspaces are told as one, and are the same in another order', async () => {
  const infos = [
    { id: 1, name: 'A', grossarea: 10.5, netarea: null, categoryName: 'Office' },
    { id: 2, name: 'B', grossarea: 20, netarea: 4, categoryName: 'Office' },
  ]
  await addFault({ path: '/rest/v1/workspace/info', body: JSON.stringify(infos) })
  const page = await start('swedish@example.org')
  await search(page, "Søn & Far's")
  await header(page, 'searchResultWorkspaceBlock').click()
  await rows(page, 'searchResultWorkspaceBlock').click()
  await shown(page, 'floor').waitFor()
  const room = (name: string) => rows(page, 'floorWorkspaceListGridBlock').getByText(name, { exact: true })
  await room('1.005').click()
  await page.locator('#informationNavBarItem').click()
  await expectRows(page, 'infoGeneralBlock').toEqual(
    expect.arrayContaining(['Id:(many)', 'Bruttoarea:30,50 m2', 'Nettoarea:4,00 m2', 'Category:Office']),
  )
  expect(await header(page, 'infoGeneralBlock').innerText()).toBe('Allmänt')

  await page.locator('#mapNavBarItem').click()
  await room('1.004').click()
  await room('1.004').click()
  const requests = followRequests(page)
  await page.locator('#informationNavBarItem').click()
  await shown(page, 'information').waitFor()
  // The breadcrumb asks its own.
  await expect.poll(() => requests).toEqual([expect.stringContaining('/node/ascendant')])
})

test('a place lists five persons, and all of them at a tap', async () => {
  const page = await start()
  await page.locator('#informationNavBarItem').click()
  await header(page, 'infoPersonBlock').click()
  await expect.poll(() => rows(page, 'infoPersonBlock').count()).toBe(6)
  await expect.poll(() => header(page, 'infoPersonBlock').innerText()).toMatch(/\d/)
  const [count] = (await header(page, 'infoPersonBlock').innerText()).match(/\d+/)!
  const requests = followRequests(page)
  await page.getByText('(Show all)').click()
  await expect.poll(() => rows(page, 'infoPersonBlock').count()).toBe(Number(count))
  expect(await rows(page, 'infoPersonBlock').last().textContent()).toMatch(`${count}. `)
  expect(requests).toEqual([])
})

test('beside the first block of a wide page, each tap on an arrow moves a block', async () => {
  const page = await start('2_6@example.org', { viewport: { width: 1280, height: 800 } })
  await page.evaluate('$.selectBuilding(1)')
  await page.locator('#informationNavBarItem').click()
  const blocks = page.locator('#pageInformation [data-role=gridViewBlock]:visible')
  const order = () => blocks.evaluateAll(shown => shown.map(({ id }) => id))
  await expect.poll(order).toEqual(['infoGeneralBlock', 'infoPersonBlock', 'infoComponentBlock'])
  const arrow = (block: string, way: string) => page.locator(`#${block} .mover > .${way}`)
  expect(await arrow('infoGeneralBlock', 'down').isVisible()).toBe(false)
  await arrow('infoPersonBlock', 'up').click()
  await arrow('infoPersonBlock', 'down').click()
  expect(await order()).toEqual(['infoGeneralBlock', 'infoComponentBlock', 'infoPersonBlock'])
})

test('a place that could not be read is asked for again when the user comes back to it', async () => {
  const page = await start()
  await addFault({ path: '/rest/v1/', status: 500 })
  await page.locator('#informationNavBarItem').click()
  await shown(page, 'information').waitFor()
  await page.locator('#infoGeneralBlock:not(.loading)').waitFor()
  expect(await rows(page, 'infoGeneralBlock').count()).toBe(0)

  await control(demo.dataUrl, 'DELETE', 'faults')
  await page.locator('#mapNavBarItem').click()
  await shown(page, 'map').waitFor()
  await page.locator('#informationNavBarItem').click()
  await expectRows(page, 'infoGeneralBlock').toContain('Id:By town')
  await expect.poll(() => header(page, 'infoPersonBlock').innerText()).toMatch(/\d/)
})

test("a workspace tells its extra services and whose it is, and several say that they are nobody's", async () => {
  const page = await start()
  await search(page, "Søn & Far's")
  await header(page, 'searchResultWorkspaceBlock').click()
  await rows(page, 'searchResultWorkspaceBlock').click()
  await shown(page, 'floor').waitFor()
  await page.locator('#informationNavBarItem').click()
  await header(page, 'infoExtraCleaningServiceTypeBlock').click()
  await expectRows(page, 'infoExtraCleaningServiceTypeBlock').toEqual(['#1:Carpet cleaning', '#2:Window cleaning'])
  await header(page, 'infoOrganisationBlock').click()
  await expectRows(page, 'infoOrganisationBlock').toEqual([
    'Owner:Administration (11)Fjordvik Municipality',
    'Placed:Administration (11)Fjordvik Municipality',
  ])

  await page.locator('#mapNavBarItem').click()
  for (const name of ['1.009', '1.002', '1.003'])
    await rows(page, 'floorWorkspaceListGridBlock').getByText(name).click()
  await page.locator('#informationNavBarItem').click()
  await expectRows(page, 'infoOrganisationBlock').toEqual(['(No organisations defined)'])
})

test("a person's page, then that of their desk", async () => {
  const page = await start()
  await search(page, "O'Neill")
  await header(page, 'searchResultPersonBlock').click()
  await rows(page, 'searchResultPersonBlock').click()
  await expectRows(page, 'personGeneralBlock').toEqual(
    expect.arrayContaining(["Firstname:Per <b>O'Neill</b>", 'Lastname:Sand & Vik 50%', 'Middlename:(unset)']),
  )
  for (const block of ['personPlacedInBlock', 'personComponentsBlock']) await header(page, block).click()
  await rows(page, 'personComponentsBlock').getByText('Office furniture / Desk').waitFor()
  const rooms = await rows(page, 'personPlacedInBlock').allTextContents()

  await page.locator('#personBackButton').click()
  const requests = followRequests(page)
  await rows(page, 'searchResultPersonBlock').click()
  await shown(page, 'person').waitFor()
  expect(requests).toEqual([])

  await rows(page, 'personComponentsBlock').click()
  await shown(page, 'component').waitFor()
  await header(page, 'componentPlacedInBlock').click()
  await expectRows(page, 'componentPlacedInBlock').toEqual(rooms)
})

test('nothing on the page of a person moves when they come', async () => {
  const page = await start('1_17@example.org')
  const answer = await holdAnswers(page, /rest\/v1\/person\/5/)
  await page.evaluate('$.selectPerson(5)')
  await page.locator('#personGeneralBlock > .loading').waitFor()
  const next = header(page, 'personPlacedInBlock')
  const before = await next.boundingBox()
  await answer()
  await rows(page, 'personGeneralBlock').getByText('Sandvik', { exact: true }).waitFor()
  expect((await next.boundingBox())!.y).toBe(before!.y)
})

test('a classification is chosen on the selection page, which marks what the workspaces have', async () => {
  const page = await start()
  await page.evaluate(() => {
    const { openWorkspaceTypeSelection } = (window as never as { $: typeof select }).$
    openWorkspaceTypeSelection([3, 3, null], (value, close) => {
      document.body.dataset['chosen'] = value ? value.name : 'unset'
      close()
    })
  })
  await expect.poll(() => rows(page, 'selectionGridBlock').count()).toBeGreaterThan(3)
  expect(await page.locator('#selectionPageHeaderLabel').innerText()).toBe('Select workspace type')
  expect(await page.locator('#selectionGridBlock .selected').allTextContents()).toEqual([
    '(unset)',
    'Open-plan officeWork',
  ])
  await page.getByText('Open-plan office').click()
  await shown(page, 'map').waitFor()
  expect(await page.evaluate(() => document.body.dataset['chosen'])).toBe('Open-plan office')
})
