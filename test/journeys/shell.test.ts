/** Moves between the app's pages: bars, back buttons, the header's breadcrumb, languages and missing permissions. */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import {
  activePage,
  blockLabel,
  blockRows,
  currentNodeName,
  fetchFromDataServer,
  loadFailures,
  navBarItem,
  openApp,
  placeRows,
  retryButton,
  searchFor,
  waitForStart,
} from './appPages.ts'
import { delayResponses, newPage, signIn } from './browser.ts'
import { addFault, expireTokens, removeFaults } from './demoServers.ts'

/** The sign which shows that the user's latest action is still pending or has failed. */
const pendingActionSign = (page: Page) => page.locator('.moveSignal')

test('the back button of a detail page returns to the latest main page, not to the previous detail page', async () => {
  const page = await openApp()
  await navBarItem(page, 'information').click()
  await page.evaluate('$.selectPerson(1)')
  await activePage(page, 'person').waitFor()
  await page.evaluate('$.selectOrganisation(1)')
  await activePage(page, 'organisation').waitFor()
  await page.locator('#organisationBackButton').click()
  await activePage(page, 'information').waitFor()
  expect(await navBarItem(page, 'information').getAttribute('class')).toContain('activated')
})

test('the map item returns to an open floor, whose back button leads to the building on the map', async () => {
  const page = await openApp()
  const [building] = await fetchFromDataServer(page, 'building')
  const [floor] = await fetchFromDataServer(page, `building/${building!.id}/floor`)
  await page.evaluate(`$.selectFloor(${floor!.id}, true)`)
  await activePage(page, 'floor').waitFor()
  await navBarItem(page, 'search').click()
  await activePage(page, 'search').waitFor()
  await navBarItem(page, 'map').click()
  await activePage(page, 'floor').waitFor()
  await page.locator('#floorBackButton').click()
  await activePage(page, 'map').waitFor()
  await expect.poll(() => currentNodeName(page)).toContain(building!.name)
})

test.each([
  ['a tap on a room', /workspace\/60\/floor/, (page: Page) => page.evaluate('$.selectWorkspace(60, true)')],
  ['the home button', /navigation\/primary/, (page: Page) => page.locator('#homeButton').click()],
])('ignores the late response to %s if the user has opened another place meanwhile', async (_, url, open) => {
  const page = await openApp()
  const releaseResponse = await delayResponses(page, url)
  await open(page)
  await placeRows(page).getByText('Islands').click()
  await releaseResponse()
  expect(await activePage(page, 'map').count()).toBe(1)
  await expect.poll(() => currentNodeName(page)).toBe('Islands')
})

test('a floor that loads slowly does not replace the page that the user has opened meanwhile', async () => {
  const page = await openApp()
  await navBarItem(page, 'search').click()
  const [workspace] = await fetchFromDataServer(page, 'workspace')
  const releaseFloor = await delayResponses(page, /rest\/v1\/floor\//)
  const floorRequest = page.waitForRequest(/rest\/v1\/floor\//)
  await page.evaluate(`$.selectWorkspace(${workspace!.id}, true)`)
  await floorRequest
  await navBarItem(page, 'information').click()
  await releaseFloor()
  await expect.poll(() => page.locator('#graphicsLoadingScreen').getAttribute('hidden')).toBe('')
  expect(await activePage(page, 'information').count()).toBe(1)
  expect(await navBarItem(page, 'information').getAttribute('class')).toContain('activated')
})

test('shows a busy sign while a room is being opened, and a button to retry if that fails', async () => {
  const page = await openApp()
  await navBarItem(page, 'search').click()
  await addFault({ path: '/rest/v1/workspace/60/floor', status: 500, times: 1 })
  const releaseResponse = await delayResponses(page, /workspace\/60\/floor/)
  await page.evaluate('$.selectWorkspace(60, true)')
  expect(await pendingActionSign(page).locator('.busySign').count()).toBe(1)
  await releaseResponse()
  expect(await activePage(page, 'search').count()).toBe(1)
  await retryButton(pendingActionSign(page)).click()
  await activePage(page, 'floor').waitFor()
  await expect.poll(() => pendingActionSign(page).count()).toBe(0)
})

test('offers to retry if the home button has failed, until the user taps somewhere else', async () => {
  const page = await openApp()
  await placeRows(page).getByText('Islands').click()
  await expect.poll(() => currentNodeName(page)).toBe('Islands')
  await addFault({ path: '/rest/v1/navigation/primary', status: 500, times: 2 })
  await page.locator('#homeButton').click()
  await loadFailures(pendingActionSign(page)).waitFor()
  await page.locator('#mainPageHeader').click()
  expect(await loadFailures(pendingActionSign(page)).count()).toBe(0)
  await page.locator('#homeButton').click()
  await retryButton(pendingActionSign(page)).click()
  await expect.poll(() => currentNodeName(page)).toBe('By town')
})

test('one tap retries both the home button and the list of places if both have failed', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/navigation/1', status: 500 })
  await signIn(page, '2_6@example.org')
  await retryButton(page.locator('#location')).waitFor()
  await addFault({ path: '/rest/v1/navigation/primary', status: 500 })
  await page.locator('#homeButton').click()
  const retry = retryButton(pendingActionSign(page))
  await retry.waitFor()
  await removeFaults()
  await retry.click()
  await placeRows(page).getByText('Islands').waitFor()
})

test('the home button reloads a breadcrumb that could not be loaded', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/navigation/1', status: 500 })
  const failedResponse = page.waitForResponse(/\/navigation\/1(\?|$)/)
  await signIn(page, '2_6@example.org')
  await failedResponse
  await retryButton(page.locator('#location')).waitFor()
  await removeFaults()
  await page.locator('#homeButton').click()
  await expect.poll(() => currentNodeName(page)).toBe('By town')
})

test('returning from a detail page reloads the list or the information of a floor if that has failed', async () => {
  const page = await openApp()
  for (const [floorId, link, blockId] of [
    [2, 'map', 'floorWorkspaceListGridBlock'],
    [3, 'information', 'infoGeneralBlock'],
  ] as const) {
    await addFault({ path: '/rest/v1/floor', status: 500 })
    await page.evaluate(`$.selectFloor(${floorId}, true)`)
    await navBarItem(page, link).click()
    await loadFailures(page.locator('[data-role=page][data-active=true]')).first().waitFor()
    await page.evaluate('$.selectPerson(9)')
    await activePage(page, 'person').waitFor()
    await removeFaults()
    await page.locator('#personBackButton').click()
    await blockRows(page, blockId).first().waitFor()
  }
})

test('a tap on the active item of the navigation bar reloads a breadcrumb that could not be loaded', async () => {
  const page = await openApp('1_6@example.org')
  await navBarItem(page, 'information').click()
  await addFault({ path: '/rest/v1/', status: 500 })
  await page.evaluate('$.selectBuilding(3)')
  await expect.poll(() => page.locator('#nodePath [data-role=locationPathItem]').count()).toBe(0)
  await removeFaults()
  await navBarItem(page, 'information').click()
  await expect.poll(() => currentNodeName(page)).toContain('Solberg School')
})

test("expanding a block on a person's page also reloads the name in the header if that has failed", async () => {
  const page = await openApp('1_5@example.org')
  await addFault({ path: '/rest/v1/person/9', status: 500 })
  await page.evaluate('$.selectPerson(9)')
  await retryButton(activePage(page, 'person')).waitFor()
  await page.waitForLoadState('networkidle')
  await removeFaults()
  await blockLabel(page, 'personPlacedInBlock').click()
  await page.locator('#personPath [data-role=locationPathItem]').waitFor()
})

test('a place that was chosen while a detail page is open is shown when the user returns', async () => {
  const page = await openApp()
  await navBarItem(page, 'information').click()
  const [building] = await fetchFromDataServer(page, 'building')
  await page.evaluate('$.selectPerson(1)')
  await page.evaluate(`$.selectBuilding(${building!.id})`)
  await page.locator('#personBackButton').click()
  await activePage(page, 'information').waitFor()
  await expect.poll(() => currentNodeName(page)).toContain(building!.name)
  await page.locator('#infoGeneralBlock').getByText(building!.name).waitFor()
})

test('starts with the list of all navigations if the primary one cannot be loaded', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/navigation/primary', status: 500 })
  await signIn(page, '2_6@example.org')
  await placeRows(page).getByText('By use').click()
  await expect.poll(() => currentNodeName(page)).toBe('By use')
})

test('if the data server was unreachable at the start, one tap on the map item loads the map page', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/', status: 500 })
  await signIn(page, '2_6@example.org')
  await retryButton(page.locator('#location')).waitFor()
  await removeFaults()
  await navBarItem(page, 'map').click()
  await expect.poll(() => currentNodeName(page)).toBe('By town')
  await placeRows(page).getByText('North shore').waitFor()
  expect(await loadFailures(page.locator('#location')).count()).toBe(0)
})

test.each([
  ["the user's language", '', 'Karta', 'Logga ut'],
  ['the language in the URL', '?lang=no', 'Kart', 'Logg ut'],
  ['English if the language in the URL is unknown', '?lang=xx', 'Map', 'Logout'],
])('shows its texts in %s', async (_, query, mapText, logOutText) => {
  const page = await newPage()
  // The organisation of this Swedish user is Norwegian.
  await signIn(page, 'swedish@example.org')
  await page.goto(`/v2_6/index.html${query}`)
  await waitForStart(page)
  expect(await navBarItem(page, 'map').textContent()).toBe(mapText)
  expect(await navBarItem(page, 'user').textContent()).toBe('Göran Åberg')
  expect(await page.locator('#logOutButton').inputValue()).toBe(logOutText)
})

test.each(['1_30', '2_6'])('%s names controls without text in the language of the user', async generation => {
  const page = await newPage()
  await signIn(page, 'swedish@example.org')
  await page.goto(`/v${generation}/index.html`)
  const waitForName = (role: 'button' | 'region', name: string) =>
    page.getByRole(role, { name, exact: true }).first().waitFor()
  await waitForName('region', 'Karta')
  for (const name of ['Hem', 'Zooma in', 'Zooma ut']) await waitForName('button', name)
  await navBarItem(page, 'information').click()
  for (const name of ['Flytta upp', 'Flytta ned']) await waitForName('button', name)
})

test('stops restarting if the data server keeps refusing the user, and offers to sign in again', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/navigation/primary', status: 401 })
  await signIn(page, '2_6@example.org')
  await page.getByRole('button', { name: 'Go to sign-in' }).click()
  await page.waitForURL(/login\.html/)
})

test('keeps users in the app although they lack a permission, until their token has expired', async () => {
  const page = await openApp()
  await addFault({ path: '/rest/v1/person', status: 403 })
  const [validation] = await Promise.all([page.waitForResponse(/token\/validate/), searchFor(page, 'an')])
  expect(validation.ok()).toBe(true)
  expect(page.url()).toContain('v2_6')
  await expireTokens()
  // A request that was still pending may lead to the sign-in page before the tap does.
  const signInPage = page.waitForURL(/login\.html/)
  await Promise.race([signInPage, navBarItem(page, 'information').click()])
  await signInPage
})

test("scanning a person's code opens the person, and scanning any other text changes nothing", async () => {
  const page = await newPage()
  await signIn(page, '1_30@example.org')
  await page.goto('/v1_30/index.html?bridge')
  await waitForStart(page)
  const [person] = await fetchFromDataServer(page, 'person')
  const code = { entityClassName: 'org.example.datamanager.model.entity.person.Person', entityUid: person!.uid }
  const scannedTexts = ['no code', JSON.stringify(code)]
  // The simulated phone asks in a dialog for the text that it scans.
  page.on('dialog', dialog => dialog.accept(scannedTexts.shift()))

  await navBarItem(page, 'scan').click()
  // The next click would be lost if the dialog opened at the same moment.
  await expect.poll(() => scannedTexts.length).toBe(1)
  await activePage(page, 'map').waitFor()
  await navBarItem(page, 'scan').click()
  await activePage(page, 'person').waitFor()
  expect(scannedTexts).toEqual([])
})
