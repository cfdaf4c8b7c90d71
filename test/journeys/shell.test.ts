import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { addFault, breadcrumb, control, demo, holdAnswers, newPage, shown, signIn } from './browser.ts'

const bar = (page: Page, link: string) => page.locator(`[data-role=navBarItem][data-link=${link}]`)

/** Opens an entity the way a script of the organisation would. */
const select = (page: Page, kind: string, id: number, show = true) =>
  page.evaluate(
    ([name, ...choice]) =>
      (window as never as { $: Record<string, (id: number, show: boolean) => void> }).$[name]!(...choice),
    [`select${kind}`, id, show] as const,
  )

/** The first record that the data server lists. */
async function firstOf(page: Page, list: string): Promise<{ id: number; name: string; uid: string }> {
  const tdTokenId = await page.evaluate(() => localStorage.getItem('org.example.appundefined.tokenId')!)
  const answer = await fetch(`${demo.dataUrl}/rest/v1/${list}`, { headers: { tdTokenId, tdAppId: '3' } })
  return (await answer.json())[0]
}

test('a detail page leads back to the main page shown last, not to the detail page before it', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await breadcrumb(page).first().waitFor()
  await bar(page, 'information').click()
  const person = await firstOf(page, 'person')
  const organisation = await firstOf(page, 'organisation')
  await select(page, 'Person', person.id)
  await shown(page, 'person').waitFor()
  await select(page, 'Organisation', organisation.id)
  await shown(page, 'organisation').waitFor()
  await page.locator('#organisationBackButton').click()
  await shown(page, 'information').waitFor()
  expect(await bar(page, 'information').getAttribute('class')).toContain('activated')
})

test('a floor keeps the map item, and leads back to its building on the map', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await breadcrumb(page).first().waitFor()
  const building = await firstOf(page, 'building')
  const floor = await firstOf(page, `building/${building.id}/floor`)
  await select(page, 'Floor', floor.id)
  await shown(page, 'floor').waitFor()
  await bar(page, 'search').click()
  await shown(page, 'search').waitFor()
  await bar(page, 'map').click()
  await shown(page, 'floor').waitFor()
  await page.locator('#floorBackButton').click()
  await shown(page, 'map').waitFor()
  await expect.poll(() => breadcrumb(page).last().textContent()).toContain(building.name)
})

test.each([
  ['a room', /workspace\/60\/floor/, (page: Page) => select(page, 'Workspace', 60)],
  ['home', /navigation\/primary/, (page: Page) => page.locator('#homeButton').click()],
])('a slow way to %s no longer moves a user who has chosen something else since', async (_, request, choose) => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  const islands = page.locator('#location').getByText('Islands')
  await islands.waitFor()
  const answer = await holdAnswers(page, request)
  await choose(page)
  await islands.click()
  await answer()
  expect(await shown(page, 'map').count()).toBe(1)
  await expect.poll(() => breadcrumb(page).last().textContent()).toBe('Islands')
})

test('a floor that is slow to load does not take the user away from where they have gone since', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await breadcrumb(page).first().waitFor()
  await bar(page, 'search').click()
  const answer = await holdAnswers(page, /rest\/v1\/floor\//)
  const isLoading = page.waitForRequest(/rest\/v1\/floor\//)
  await select(page, 'Workspace', (await firstOf(page, 'workspace')).id)
  await isLoading
  await bar(page, 'information').click()
  await answer()
  await expect.poll(() => page.locator('#graphicsLoadingScreen').getAttribute('hidden')).toBe('')
  expect(await shown(page, 'information').count()).toBe(1)
  expect(await bar(page, 'information').getAttribute('class')).toContain('activated')
})

test('a tap on a room shows at once that it is on its way, and after a failure one more tap opens it', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await breadcrumb(page).first().waitFor()
  await bar(page, 'search').click()
  await addFault({ path: '/rest/v1/workspace/60/floor', status: 500, times: 1 })
  const answer = await holdAnswers(page, /workspace\/60\/floor/)
  await select(page, 'Workspace', 60)
  const signal = page.locator('.moveSignal')
  expect(await signal.locator('.busySign').count()).toBe(1)
  await answer()
  expect(await shown(page, 'search').count()).toBe(1)
  await signal.locator('.loadFailure [data-role=input]').click()
  await shown(page, 'floor').waitFor()
  await expect.poll(() => signal.count()).toBe(0)
})

test('the home button asks again when it could not tell where that is, until the user does something else', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await page.locator('#location').getByText('Islands').click()
  await expect.poll(() => breadcrumb(page).last().textContent()).toBe('Islands')
  await addFault({ path: '/rest/v1/navigation/primary', status: 500, times: 2 })
  const failure = page.locator('.moveSignal .loadFailure')
  await page.locator('#homeButton').click()
  await failure.waitFor()
  await page.locator('#mainPageHeader').click()
  expect(await failure.count()).toBe(0)
  await page.locator('#homeButton').click()
  await failure.locator('[data-role=input]').click()
  await expect.poll(() => breadcrumb(page).last().textContent()).toBe('By town')
})

test('where the way home and the list there have failed, one tap brings both', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/navigation/1', status: 500 })
  await signIn(page, '2_6@example.org')
  await page.locator('#location .loadFailure').waitFor()
  await addFault({ path: '/rest/v1/navigation/primary', status: 500 })
  await page.locator('#homeButton').click()
  const again = page.locator('.moveSignal .loadFailure [data-role=input]')
  await again.waitFor()
  await control(demo.dataUrl, 'DELETE', 'faults')
  await again.click()
  await page.locator('#location').getByText('Islands').waitFor()
})

test('the home button brings a name that the header lacks', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/navigation/1', status: 500 })
  const named = page.waitForResponse(/\/navigation\/1(\?|$)/)
  await signIn(page, '2_6@example.org')
  await named
  await page.locator('#location .loadFailure').waitFor()
  await control(demo.dataUrl, 'DELETE', 'faults')
  await page.locator('#homeButton').click()
  await expect.poll(() => breadcrumb(page).last().textContent()).toBe('By town')
})

test('a floor and its information that have failed are there when the user comes back from a detail page', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await breadcrumb(page).first().waitFor()
  for (const [floorId, link, content] of [
    [2, 'map', '#floorWorkspaceListGridBlock [data-role=gridViewItem]'],
    [3, 'information', '#infoGeneralBlock [data-role=gridViewItem]'],
  ] as const) {
    await addFault({ path: '/rest/v1/floor', status: 500 })
    await select(page, 'Floor', floorId)
    await bar(page, link).click()
    await page.locator('[data-role=page][data-active=true] .loadFailure').first().waitFor()
    await select(page, 'Person', 9)
    await shown(page, 'person').waitFor()
    await control(demo.dataUrl, 'DELETE', 'faults')
    await page.locator('#personBackButton').click()
    await page.locator(content).first().waitFor()
  }
})

test('a tap on the active item of the bar brings a path that the header lacks', async () => {
  const page = await newPage()
  await signIn(page, '1_6@example.org')
  await breadcrumb(page).first().waitFor()
  await bar(page, 'information').click()
  await addFault({ path: '/rest/v1/', status: 500 })
  await select(page, 'Building', 3, false)
  await expect.poll(() => breadcrumb(page).count()).toBe(0)
  await control(demo.dataUrl, 'DELETE', 'faults')
  await bar(page, 'information').click()
  await expect.poll(() => breadcrumb(page).last().textContent()).toContain('Solberg School')
})

test('a block that is opened brings the name of its page too, where that is missing', async () => {
  const page = await newPage()
  await signIn(page, '1_5@example.org')
  await breadcrumb(page).first().waitFor()
  await addFault({ path: '/rest/v1/person/9', status: 500 })
  await select(page, 'Person', 9)
  await shown(page, 'person').locator('.loadFailure').waitFor()
  await page.waitForLoadState('networkidle')
  await control(demo.dataUrl, 'DELETE', 'faults')
  await page.locator('#personPlacedInBlock .label').first().click()
  await page.locator('#personPath [data-role=locationPathItem]').waitFor()
})

test('a place chosen behind a detail page is there when the user comes back', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await breadcrumb(page).first().waitFor()
  await bar(page, 'information').click()
  const building = await firstOf(page, 'building')
  await select(page, 'Person', (await firstOf(page, 'person')).id)
  await select(page, 'Building', building.id, false)
  await page.locator('#personBackButton').click()
  await shown(page, 'information').waitFor()
  await expect.poll(() => breadcrumb(page).last().textContent()).toContain(building.name)
  await page.locator('#infoGeneralBlock').getByText(building.name).waitFor()
})

test('without a primary navigation the user starts with the list of all', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/navigation/primary', status: 500 })
  await signIn(page, '2_6@example.org')
  await page.locator('#location').getByText('By use').click()
  await expect.poll(() => breadcrumb(page).last().textContent()).toBe('By use')
})

test('after a start without a data server, one tap on the map item brings the map page', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/', status: 500 })
  await signIn(page, '2_6@example.org')
  await page.locator('#location .loadFailure').waitFor()
  await control(demo.dataUrl, 'DELETE', 'faults')
  await bar(page, 'map').click()
  await expect.poll(() => breadcrumb(page).last().textContent()).toBe('By town')
  await page.locator('#location').getByText('North shore').waitFor()
  expect(await page.locator('#location .loadFailure').count()).toBe(0)
})

test.each([
  ['', 'Karta', 'Logga ut'],
  ['?lang=no', 'Kart', 'Logg ut'],
  ['?lang=xx', 'Map', 'Logout'],
])('a Swedish user of a Norwegian organisation, with "%s" in the address, reads "%s"', async (query, map, logOut) => {
  const page = await newPage()
  await signIn(page, 'swedish@example.org')
  await page.goto(`/v2_6/index.html${query}`)
  await breadcrumb(page).first().waitFor()
  expect(await bar(page, 'map').textContent()).toBe(map)
  expect(await bar(page, 'user').textContent()).toBe('Göran Åberg')
  expect(await page.locator('#logOutButton').inputValue()).toBe(logOut)
})

test.each(['1_30', '2_6'])('a Swedish user of %s hears no English where nothing is written', async generation => {
  const page = await newPage()
  await signIn(page, 'swedish@example.org')
  await page.goto(`/v${generation}/index.html`)
  const heard = (role: 'button' | 'region', name: string) =>
    page.getByRole(role, { name, exact: true }).first().waitFor()
  await heard('region', 'Karta')
  for (const name of ['Hem', 'Zooma in', 'Zooma ut']) await heard('button', name)
  await bar(page, 'information').click()
  for (const name of ['Flytta upp', 'Flytta ned']) await heard('button', name)
})

test('a user whom the data server keeps refusing comes to rest on a readable page', async () => {
  const page = await newPage()
  await addFault({ path: '/rest/v1/navigation/primary', status: 401 })
  await signIn(page, '2_6@example.org')
  await page.getByRole('button', { name: 'Go to sign-in' }).click()
  await page.waitForURL(/login\.html/)
})

test('a right that the user lacks leaves them in the app, until their token has ended', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await breadcrumb(page).first().waitFor()
  await addFault({ path: '/rest/v1/person', status: 403 })
  const [validation] = await Promise.all([page.waitForResponse(/token\/validate/), searchFor(page, 'an')])
  expect(validation.ok()).toBe(true)
  expect(page.url()).toContain('v2_6')
  await control(demo.vorholdUrl, 'POST', 'expire-tokens')
  // What the page was still asking for may have met the expired token first.
  const hasLeft = page.waitForURL(/login\.html/)
  await Promise.race([hasLeft, bar(page, 'information').click()])
  await hasLeft
})

async function searchFor(page: Page, text: string): Promise<void> {
  await bar(page, 'search').click()
  await page.locator('#searchValue').fill(text)
  await page.keyboard.press('Enter')
}

test('a scanned code opens its person; a text that is no code changes nothing', async () => {
  const page = await newPage()
  await signIn(page, '1_30@example.org')
  await page.goto('/v1_30/index.html?bridge')
  await breadcrumb(page).first().waitFor()
  const person = await firstOf(page, 'person')
  const code = { entityClassName: 'org.example.datamanager.model.entity.person.Person', entityUid: person.uid }
  const answers = ['no code', JSON.stringify(code)]
  page.on('dialog', dialog => dialog.accept(answers.shift()))

  await bar(page, 'scan').click()
  // A click that meets the opening dialog is lost.
  await expect.poll(() => answers.length).toBe(1)
  await shown(page, 'map').waitFor()
  await bar(page, 'scan').click()
  await shown(page, 'person').waitFor()
  expect(answers).toEqual([])
})
