/** What only the earliest generations show on their pages. */
import type { Page } from 'playwright'
import { afterEach, expect, test } from 'vitest'
import type { ComponentInfo } from '../../src/catalogue/records.ts'
import {
  addFault,
  breadcrumb,
  changeAnswers,
  control,
  demo,
  newPage,
  receivedRequests,
  shown,
  signIn,
} from './browser.ts'

afterEach(() => control(demo.dataUrl, 'POST', 'reset'))

/** A page of the app, once it knows where the user stands. */
async function start(email: string): Promise<Page> {
  const page = await newPage()
  await signIn(page, email)
  await breadcrumb(page).first().waitFor()
  return page
}

const rows = (page: Page, block: string) => page.locator(`#${block} [data-role=gridViewItem]`)
const row = (page: Page, label: string) => rows(page, 'infoGeneralBlock').filter({ hasText: label })
const room = (page: Page, id: number) => page.locator(`#wsB${id}`)
const colour = (page: Page, id: number) => room(page, id).evaluate(it => getComputedStyle(it).fill)

/** Calls a function that the app offers to scripts. */
const call = (page: Page, name: string, ...args: (number | boolean)[]) =>
  page.evaluate(
    async ([name, args]) => {
      while (!('$' in window)) await new Promise(requestAnimationFrame)
      ;(window as never as { $: Record<string, (...args: unknown[]) => void> }).$[name]!(...args)
    },
    [name, args] as const,
  )

async function setType(page: Page, typeId: number | null, ids: number[]) {
  const tdTokenId = await page.evaluate(() => localStorage.getItem('org.example.appundefined.tokenId')!)
  const headers = { tdTokenId, tdAppId: '3' }
  const address = `${demo.dataUrl}/rest/v1/workspacetype/${typeId}/workspace`
  await fetch(address, { method: 'PUT', headers, body: JSON.stringify(ids) })
}

/** Selects three rooms of the Town Hall's first floor, of the types 7, 7 and none, on a plan that shows types. */
async function selectThree(page: Page): Promise<number[]> {
  const ids = [52, 56, 57]
  await setType(page, 7, ids.slice(0, 2))
  await setType(page, null, ids.slice(2))
  await call(page, 'selectWorkspace', ids[0]!, true)
  await page.getByRole('button', { name: 'Fill' }).click()
  await page.locator('[data-fillType=type]').click()
  for (const id of ids.slice(1)) await page.locator(`#wsF${id}`).dispatchEvent('click')
  await page.locator('#informationNavBarItem').click()
  return ids
}

test('a type given to several workspaces is one request, and shows on the page and on the plan', async () => {
  const page = await start('1_5@example.org')
  const ids = await selectThree(page)
  await row(page, 'Type:').click()
  const choices = rows(page, 'selectionGridBlock')
  await choices.first().waitFor()
  const marked = page.locator('#selectionGridBlock .selected')
  expect(await marked.allTextContents()).toEqual(['(unset)', 'Examination roomCare'])

  await control(demo.dataUrl, 'DELETE', 'requests')
  await choices.filter({ hasText: 'Classroom' }).click()
  await expect.poll(() => row(page, 'Type:').textContent()).toBe('Type:Classroom')
  expect(await row(page, 'Category:').textContent()).toBe('Category:Teaching')
  await shown(page, 'information').waitFor()
  const requests = (await receivedRequests()) as unknown as { method: string; url: string; body: string }[]
  expect(requests.filter(({ method }) => method === 'PUT').map(({ url, body }) => [url, body])).toEqual([
    ['/rest/v1/workspacetype/9/workspace', JSON.stringify(ids)],
  ])
  expect(requests.some(({ url }) => url.includes('/graphic'))).toBe(false)
  const colours = await Promise.all(ids.map(id => colour(page, id)))
  expect(new Set(colours).size).toBe(1)
  expect(colours[0]).not.toBe('rgb(255, 255, 255)')

  await addFault({ path: '/rest/v1/workspacetype', method: 'PUT', status: 500, times: 1 })
  await row(page, 'Type:').click()
  await expect.poll(() => marked.allTextContents()).toEqual(['ClassroomTeaching'])
  await choices.first().click()
  const tryAgain = page.locator('.moveSignal .loadFailure [data-role=input]')
  await tryAgain.waitFor()
  expect(await row(page, 'Type:').textContent()).toBe('Type:Classroom')
  expect(await colour(page, ids[0]!)).toBe(colours[0])
  await tryAgain.click()
  await expect.poll(() => row(page, 'Type:').textContent()).toBe('Type:(unset)')
})

test('types that could not be read come with a tap, and a change shows whose answer was lost', async () => {
  const page = await start('1_5@example.org')
  await call(page, 'selectWorkspace', 56, true)
  await page.locator('#wsF56.selected').waitFor()
  await page.locator('#informationNavBarItem').click()
  await addFault({ path: '/rest/v1/workspacetype', status: 500, times: 1 })
  await row(page, 'Type:').click()
  await page.locator('#selectionGridBlock .loadFailure [data-role=input]').click()
  const choice = rows(page, 'selectionGridBlock').filter({ hasText: 'Classroom' })
  await choice.waitFor()
  await addFault({ path: '/rest/v1/workspacetype', method: 'PUT', drop: 'answer', times: 1 })
  await choice.click()
  await expect.poll(() => row(page, 'Type:').textContent()).toBe('Type:Classroom')
  expect(await row(page, 'Category:').textContent()).toBe('Category:Teaching')
})

test('only the attributes that the user may change lead to a choice', async () => {
  const page = await start('types@example.org')
  await call(page, 'selectWorkspace', 56, true)
  await page.locator('#wsF56.selected').waitFor()
  await page.locator('#informationNavBarItem').click()
  await row(page, 'Usage:').waitFor()
  const links = rows(page, 'infoGeneralBlock').and(page.locator('[data-displayType=link]'))
  expect(await links.locator('.label').allTextContents()).toEqual(['Type:', 'Status:'])
})

test('the key figures of a place stand in their formats, and go with several workspaces', async () => {
  const page = await start('1_5@example.org')
  await call(page, 'selectBuilding', 1)
  await page.locator('#informationNavBarItem').click()
  await page.locator('#infoKPIBlock .label').first().click()
  await rows(page, 'infoKPIBlock').first().waitFor()
  const figures = await rows(page, 'infoKPIBlock').allTextContents()
  const shape = figures.map(figure => figure.replace(/\d+/g, '0'))
  expect(shape).toEqual([
    'Energy classA',
    'Net area for each person0.0 m0',
    'Net area of each workspace0.0',
    'Net area of the gross area0 %',
    'Persons0',
    'Persons in each workspace0.0',
    'Workspaces0',
    'Workspaces in use0.0 %',
  ])
  await call(page, 'selectFloor', 2)
  await expect.poll(() => rows(page, 'infoKPIBlock').allTextContents()).not.toEqual(figures)
  await page.locator('#mapNavBarItem').click()
  await page.getByRole('button', { name: 'Select all', exact: true }).click()
  await page.locator('#informationNavBarItem').click()
  await page.locator('#infoKPIBlock').waitFor({ state: 'hidden' })
})

test('a place has as many persons as its record tells, and only without a number as its list', async () => {
  const page = await start('1_7@example.org')
  await changeAnswers(page, /building\/\d+\/person/, (persons: object[]) => persons.slice(0, 3))
  await page.locator('#informationNavBarItem').click()
  const header = page.locator('#infoPersonBlock .label').first()
  for (const [id, numPlacedPersons, folded, open] of [
    [1, 12, 'Persons (12)', 'Persons (12)'],
    [2, null, 'Persons (...)', 'Persons (3)'],
  ] as const) {
    await changeAnswers(page, new RegExp(`building/${id}/info`), (info: object) => ({ ...info, numPlacedPersons }))
    await call(page, 'selectBuilding', id)
    await expect.poll(() => header.textContent()).toBe(folded)
    await header.click()
    await expect.poll(() => rows(page, 'infoPersonBlock').count()).toBe(3)
    expect(await header.textContent()).toBe(open)
    await header.click()
  }
})

test('a component found by a search tells all of itself at once, and where it stands', async () => {
  const page = await start('1_7@example.org')
  await page.locator('#searchNavBarItem').click()
  await page.locator('#searchValue').fill('Desk')
  await page.locator('#searchValue').press('Enter')
  await page.locator('#searchResultComponentBlock .label').click()
  await changeAnswers(page, /component\/\d+\/info/, (info: ComponentInfo) => {
    return { ...info, attributes: [{ value: 'Nameless' }, ...info.attributes!] }
  })
  await rows(page, 'searchResultComponentBlock').nth(5).click()
  await rows(page, 'componentAttributeBlock').getByText('Workstation-ID:').waitFor()
  expect(await rows(page, 'componentAttributeBlock').first().textContent()).toBe('Nameless')
  expect(await page.locator('#componentTypeName').textContent()).toBe('Type Name:Desk')
  await rows(page, 'componentPlacedInBlock').click()
  await page.locator('#svgDrawing .workspaceComponent.selected').waitFor()
  expect(await page.locator('#svgDrawing .selected').count()).toBe(1)
})

test('a component of a person opens where it stands', async () => {
  const page = await start('1_26@example.org')
  await call(page, 'selectPerson', 1)
  await page.locator('#personComponentsBlock .label').first().click()
  await rows(page, 'personComponentsBlock').first().click()
  await shown(page, 'floorplan').waitFor()
  await page.locator('#svgDrawing .workspaceComponent.selected').waitFor()
})
