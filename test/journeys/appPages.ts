/** Opens the app, and finds and uses the parts that its pages have in common. */
import type { Locator, Page } from 'playwright'
import { expect } from 'vitest'
import { newPage, signIn } from './browser.ts'
import { demo } from './demoServers.ts'

/** Opens the app as this user, and waits until it shows where the user is. */
export async function openApp(email = '2_6@example.org', options?: Parameters<typeof newPage>[0]): Promise<Page> {
  const page = await newPage(options)
  await signIn(page, email)
  await waitForStart(page)
  return page
}

export const waitForStart = (page: Page) => breadcrumbItems(page).first().waitFor()

export async function fillInSignInForm(page: Page, email: string, password = 'demo'): Promise<void> {
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
}

/** The app's page with this name, if it is the active page. */
export const activePage = (page: Page, name: string) =>
  page.locator(`[data-role=page][data-name=${name}][data-active=true]`)

export const navBarItem = (page: Page, link: string) => page.locator(`[data-role=navBarItem][data-link=${link}]`)

/** The places in the header, from the navigation down to the current node. */
export const breadcrumbItems = (page: Page) => page.locator('#nodePath [data-role=locationPathItem]')

export const currentNodeName = (page: Page) => breadcrumbItems(page).last().textContent()

/** The rows in the list of places on the map page. */
export const placeRows = (page: Page) => page.locator('#location [data-role=gridViewItem]')

/** The label of a block. A tap on it expands or collapses the block. */
export const blockLabel = (page: Page, blockId: string) =>
  page.locator(`#${blockId} > [data-role=gridViewBlockHeader] > .label`)

export const blockRows = (page: Page, blockId: string) =>
  page.locator(`#${blockId} > .items > [data-role=gridViewItem]:not([hidden])`)

/** The messages in this area which say that something couldn't be loaded. */
export const loadFailures = (area: Page | Locator) => area.locator('.loadFailure')

export const retryButton = (area: Page | Locator) => loadFailures(area).locator('[data-role=input]')

export async function searchFor(page: Page, text: string): Promise<void> {
  await navBarItem(page, 'search').click()
  // While one page slides out and the next one in, both are active and taps have no effect.
  await expect.poll(() => page.locator('[data-role=page][data-active=true]').count()).toBe(1)
  await page.locator('#searchValue').fill(text)
  await page.keyboard.press('Enter')
}

/** Searches for the text, and opens the first result of this kind. */
export async function openSearchResult(page: Page, text: string, kind: 'Floor' | 'Workspace' | 'Person') {
  await searchFor(page, text)
  const blockId = `searchResult${kind}Block`
  const blockClasses = await page.locator(`#${blockId}`).getAttribute('class')
  if (blockClasses?.includes('collapsed')) await blockLabel(page, blockId).click()
  await blockRows(page, blockId).first().click()
}

/** The fields of the data server's records that the journeys read. */
interface ServerRecord {
  id: number
  name: string
  uid: string
  statusColor?: string | null
}

/** Sends a request to the data server as the page's user. */
export async function requestDataServer(page: Page, path: string, options?: RequestInit): Promise<Response> {
  const tdTokenId = await page.evaluate(() => localStorage.getItem('org.example.appundefined.tokenId')!)
  return fetch(`${demo.dataUrl}/rest/v1/${path}`, { ...options, headers: { tdTokenId, tdAppId: '3' } })
}

/** Reads a list from the data server as the page's user. */
export async function fetchFromDataServer(page: Page, path: string): Promise<ServerRecord[]> {
  return (await requestDataServer(page, path)).json()
}
