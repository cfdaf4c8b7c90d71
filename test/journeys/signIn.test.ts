/** Signs in and out: the sign-in page, remembered passwords, expired tokens, and unsaved work. */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Locator, Page } from 'playwright'
import { expect, onTestFinished, test } from 'vitest'
import { fillInSignInForm, waitForStart } from './appPages.ts'
import { delayResponses, newPageWithoutDeviceWait, signIn } from './browser.ts'
import { addFault, demo, expireTokens, removeFaults } from './demoServers.ts'

const signInPageUrl = /\/vorhold\/login\.html$/
const startPageUrl = /\/v\d+_\d+\/index\.html$/
const vorholdPath = '/vorhold/rest/vorhold/v1'

/** Returns a list of the messages that the page shows in dialogs. It grows while the test runs. */
function recordMessages(page: Page): string[] {
  const messages: string[] = []
  page.on('dialog', dialog => {
    messages.push(dialog.message())
    return dialog.accept()
  })
  return messages
}

/** Returns a list of the paths that the page's main frame opens. It grows while the test runs. */
function recordOpenedPaths(page: Page): string[] {
  const paths: string[] = []
  page.on('framenavigated', frame => paths.push(new URL(frame.url()).pathname))
  return paths
}

const tapLogIn = (page: Page) => page.getByRole('button', { name: 'Log in' }).click()

async function signInAndRememberPassword(page: Page): Promise<void> {
  // This is the part of a phone's screen above an open keyboard. The page scrolls to the field that has the focus.
  await page.setViewportSize({ width: 412, height: 420 })
  await page.goto('/vorhold/login.html?bridge')
  await fillInSignInForm(page, '2_6@example.org')
  await page.getByLabel('Remember my password').check()
  await tapLogIn(page)
  await page.waitForURL(startPageUrl)
}

async function openSecondTab(page: Page): Promise<Page> {
  const secondTab = await page.context().newPage()
  await secondTab.goto('/')
  await waitForStart(secondTab)
  return secondTab
}

async function logOut(page: Page): Promise<void> {
  await page.getByText('Ingrid Fjeld').click()
  await page.getByText('Logout').click()
}

/**
 * Starts the Vorhold server of an organisation on generation 1_20, which the app no longer supports. It is slow to
 * respond to preflight requests.
 */
async function startSlowVorhold() {
  const receivedRequests: string[] = []
  const applications = [{ type: 'org.example.roomvio', version: '1_20' }]
  const user = JSON.stringify({ organisationSystemSettings: JSON.stringify({ applications }) })
  const server = createServer((request, response) => {
    receivedRequests.push(`${request.method} ${request.url}`)
    response.setHeader('Access-Control-Allow-Origin', demo.appUrl)
    response.setHeader('Access-Control-Allow-Headers', 'tdAppId, tdTokenId, Content-Type')
    response.setHeader('Access-Control-Allow-Methods', 'GET, DELETE')
    setTimeout(() => response.end(user), request.method === 'OPTIONS' ? 500 : 0)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  return { receivedRequests, vorholdUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}` }
}

test('asks users of an outdated generation to update, and revokes their token although the page closes', async () => {
  const { receivedRequests, vorholdUrl } = await startSlowVorhold()
  // The page's policy only allows requests to the demo's own servers.
  const page = await newPageWithoutDeviceWait({ bypassCSP: true })
  const messages = recordMessages(page)
  await page.goto('/nothing-here')
  await page.evaluate(items => Object.assign(localStorage, items), {
    'org.example.appundefined.tokenId': 'token',
    'org.example.appundefined.serverConnection': JSON.stringify({ vorholdUrl }),
  })
  await page.goto('/')
  await page.waitForURL(signInPageUrl)
  expect(messages).toEqual(['Your app version is out-of-date, please update it to the newest version to proceed...'])
  await expect.poll(() => receivedRequests).toContain('DELETE /token')
})

test('sends special characters in a password correctly, and no credentials to URLs or the console', async () => {
  const page = await newPageWithoutDeviceWait()
  const sentForms: string[] = []
  const urlsAndMessages: string[] = []
  page.on('request', request => {
    urlsAndMessages.push(request.url())
    if (request.method() === 'POST') sentForms.push(request.postData()!)
  })
  page.on('console', message => urlsAndMessages.push(message.text()))
  await page.goto('/vorhold/login.html?bridge')
  await fillInSignInForm(page, 'password@example.org', 'a&b=c+d e')
  // The tap submits the form twice: when the field loses the focus, and with the click. The page must send it once.
  await tapLogIn(page)
  await page.waitForURL(startPageUrl)
  const form = [
    'vorhold_applicationid=3',
    `vorhold_successredirecturi=${encodeURIComponent(`${demo.appUrl}/roomvio/index.html`)}`,
    'vorhold_noredirect=true',
    'vorhold_useremail=password%40example.org',
    'vorhold_userpassword=a%26b%3Dc%2Bd+e',
  ].join('&')
  // The first request asks the central server for the organisation's server, and the second one signs in there.
  expect(sentForms).toEqual([form, form])
  const token = await page.evaluate(() => localStorage['org.example.appundefined.tokenId'])
  expect(token).toBeTruthy()
  for (const secret of [token, 'a&b', 'a%26b', 'password@', 'password%40']) {
    expect(urlsAndMessages.join('\n')).not.toContain(secret)
  }
})

/** Runs in the page. In Safari, a press on a button takes the focus from the field, but doesn't focus the button. */
function focusButtonsAsSafari(): void {
  document.addEventListener('mousedown', event => {
    if (!(event.target as Element).matches('button:not([tabindex])')) return
    event.preventDefault()
    ;(document.activeElement as HTMLElement).blur()
  })
}

test('signs in with one tap while the keyboard is open, even if taps on buttons do not focus them', async () => {
  const page = await newPageWithoutDeviceWait({ viewport: { width: 412, height: 420 } })
  await page.addInitScript(focusButtonsAsSafari)
  await page.goto('/vorhold/login.html')
  await fillInSignInForm(page, '2_6@example.org')
  await tapLogIn(page)
  await page.waitForURL(startPageUrl)
})

test('shows the empty sign-in form again after a wrong password', async () => {
  const page = await newPageWithoutDeviceWait()
  await page.goto('/vorhold/login.html?bridge')
  await fillInSignInForm(page, '2_6@example.org', 'wrong')
  await page.keyboard.press('Enter')
  await page.waitForURL(/\/vorhold\/login\.html\?failedAttempt=true$/)
  await expect.poll(() => page.getByLabel('Email').inputValue()).toBe('')
  expect(await page.getByRole('button', { name: 'Log in' }).isVisible()).toBe(true)
})

test('signs in with the remembered password when the token has expired, until that password is refused', async () => {
  const page = await newPageWithoutDeviceWait()
  const expireTokenInOpenApp = async () => {
    await waitForStart(page)
    await expireTokens()
    // A request that is still pending may be refused, and reload the page, before the tap sends another one.
    await Promise.race([page.waitForEvent('framenavigated'), page.locator('#homeButton').click()])
  }
  await signInAndRememberPassword(page)
  const openedPaths = recordOpenedPaths(page)
  await expireTokenInOpenApp()
  await expect.poll(() => openedPaths).toEqual(['/index.html', '/v2_6/index.html'])

  await addFault({ path: `${vorholdPath}/authenticate`, status: 401 }, demo.vorholdUrl)
  await expireTokenInOpenApp()
  await page.waitForURL(signInPageUrl)
  await removeFaults()
  await page.goto('/')
  await page.waitForURL(signInPageUrl)
})

test.each([
  ['is deleted when another user signs in', 'swedish@example.org', signInPageUrl],
  ['is kept when the same user signs in, even with capitals in the email address', '2_6@EXAMPLE.org', startPageUrl],
])('a remembered password %s', async (_, email, urlAfterExpiry) => {
  const page = await newPageWithoutDeviceWait()
  await signInAndRememberPassword(page)
  await page.goto('/vorhold/login.html')
  await fillInSignInForm(page, email)
  await tapLogIn(page)
  await page.waitForURL(startPageUrl)
  await expireTokens()
  await page.goto('/')
  await page.waitForURL(urlAfterExpiry)
})

test('refuses to remember the password on a device without a screen lock, and explains why', async () => {
  const page = await newPageWithoutDeviceWait()
  const message = page.waitForEvent('dialog').then(async dialog => {
    await dialog.accept()
    return dialog.message()
  })
  await page.goto('/vorhold/login.html?bridge=nolock')
  const checkbox = page.getByLabel('Remember my password')
  // `check` would also read the state of the checkbox, which is impossible while the dialog is open.
  await checkbox.click()
  expect(await message).toBe(
    'Please enable the screen lock on your device. This app cannot operate securely without it.',
  )
  await expect.poll(() => checkbox.isChecked()).toBe(false)
})

test.each([
  ['every new token is refused', 'keeps', { path: `${vorholdPath}/token/validate`, status: 401 }, startPageUrl],
  ['the user cannot be loaded', 'keeps', { path: `${vorholdPath}/token/user`, status: 500 }, startPageUrl],
  ['the user is refused', 'deletes', { path: `${vorholdPath}/token/user`, status: 401 }, signInPageUrl],
])('if %s, the launcher opens the sign-in page and %s a remembered password', async (_, _outcome, fault, nextUrl) => {
  const page = await newPageWithoutDeviceWait()
  await signInAndRememberPassword(page)
  await addFault(fault, demo.vorholdUrl)
  await page.goto('/')
  await page.waitForURL(signInPageUrl)
  await removeFaults()
  await expireTokens()
  await page.goto('/')
  await page.waitForURL(nextUrl)
})

test('logging out also deletes the remembered password', async () => {
  const page = await newPageWithoutDeviceWait()
  const messages = recordMessages(page)
  await signInAndRememberPassword(page)
  await page.getByText('Ingrid Fjeld').click()
  await page.getByText('Logout').dblclick()
  await page.waitForURL(signInPageUrl)
  await page.goto('/')
  await page.waitForURL(signInPageUrl)
  expect(messages).toEqual([])
})

test("an organisation's own log-out button deletes the remembered password before its page is left", async () => {
  const page = await newPageWithoutDeviceWait()
  await signInAndRememberPassword(page)
  const openedPaths = recordOpenedPaths(page)
  // The app is still starting, and its next requests are refused.
  await page.evaluate(`void vorhold.revokeCurrentUserToken().done(() => location.replace('../index.html'))`)
  await expect.poll(() => openedPaths).toEqual(['/index.html', '/vorhold/login.html'])
})

test('logging out in one tab opens the sign-in page in all others', async () => {
  const page = await newPageWithoutDeviceWait()
  await signIn(page, '2_6@example.org')
  await waitForStart(page)
  const secondTab = await openSecondTab(page)
  await logOut(page)
  await secondTab.waitForURL(signInPageUrl)
})

test('stays open when the same user signs in again in another tab, but not when another user does', async () => {
  const page = await newPageWithoutDeviceWait()
  await signIn(page, '2_6@example.org')
  await waitForStart(page)
  const secondTab = await openSecondTab(page)
  const openedPaths = recordOpenedPaths(page)
  const signInInSecondTab = async (user: string) => {
    const userCheck = page.waitForResponse(/token\/user/)
    const credentials = `vorhold_useremail=${user}%40example.org&vorhold_userpassword=demo`
    await secondTab.evaluate(`vorhold.authenticate('${credentials}')`)
    await userCheck
  }
  await signInInSecondTab('2_6')
  expect(openedPaths).toEqual([])
  await signInInSecondTab('1_30')
  await expect.poll(() => openedPaths).toEqual(['/index.html', '/v1_30/index.html'])
})

test("after a log-out, the browser's back button doesn't show the app again", async () => {
  const page = await newPageWithoutDeviceWait()
  await signIn(page, '2_6@example.org')
  await waitForStart(page)
  // Playwright turns off the cache from which browsers bring back pages, so this simulates it.
  await page.evaluate(() => {
    localStorage.clear()
    dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
  })
  await page.waitForURL(signInPageUrl)
})

test('logging out takes effect before the server responds, even if another request is refused meanwhile', async () => {
  const page = await newPageWithoutDeviceWait()
  const messages = recordMessages(page)
  await signInAndRememberPassword(page)
  await waitForStart(page)
  // Only these two requests are refused. A refusal of another one that is still pending would leave the page earlier.
  await addFault({ path: '/rest/v1/navigation/primary', status: 401 })
  await addFault({ path: `${vorholdPath}/token`, method: 'DELETE', status: 401 }, demo.vorholdUrl)
  const releaseLogOutResponse = await delayResponses(page, /\/v1\/token$/)
  const refusal = page.waitForResponse(/navigation\/primary/)
  await page.evaluate(() => {
    for (const id of ['homeButton', 'logOutButton']) document.getElementById(id)!.click()
  })
  await (await refusal).finished()
  const secondTab = await page.context().newPage()
  await secondTab.goto('/')
  await secondTab.waitForURL(signInPageUrl)
  await releaseLogOutResponse()
  await page.waitForURL(signInPageUrl)
  // The server refuses to delete a token that has already ended, which is no failure for the user.
  expect(messages).toEqual([])
})

test('logging out without a network shows an error, but signs the user out on the device', async () => {
  const page = await newPageWithoutDeviceWait()
  const messages = recordMessages(page)
  await signInAndRememberPassword(page)
  await waitForStart(page)
  await addFault({ path: vorholdPath, drop: true }, demo.vorholdUrl)
  await logOut(page)
  await page.waitForURL(signInPageUrl)
  await removeFaults()
  await page.goto('/')
  await page.waitForURL(signInPageUrl)
  expect(messages).toEqual(['Error: Could not log out!'])
})

/** Adds an errand's text field to the page, as a script of an organisation does, and focuses it. */
async function addErrandField(page: Page): Promise<Locator> {
  await waitForStart(page)
  await page.evaluate(`import('/library/errands.js').then(() => {
    const card = document.createElement('div')
    card.style = 'position: fixed; inset: 0; z-index: 99; background: white'
    document.querySelector('[data-role=page][data-active=true]').append(card)
    const errand = { id: 17, typeId: 1, currentPhaseTypeId: 1 }
    new $.CommonErrands(card).loadErrandValues(errand, [{ valueTypeId: 10, valueType: 'TEXT', isValid: true }])
  })`)
  const field = page.locator('[data-valuetypeid="10"]')
  await field.click()
  return field
}

test('asks users with unsaved text before it logs them out, and stays open if they cancel', async () => {
  const page = await newPageWithoutDeviceWait()
  await signIn(page, '2_6@example.org')
  const dialog = page.waitForEvent('dialog')
  await addErrandField(page)
  await page.keyboard.type('Do not lose this')
  await page.evaluate(() => document.getElementById('logOutButton')!.click())
  expect((await dialog).type()).toBe('beforeunload')
  await (await dialog).dismiss()
  await page.locator('.loadSignal').waitFor({ state: 'detached' })
})

test('asks refused users with unsaved text before it leaves the page, and again after the next refusal', async () => {
  const page = await newPageWithoutDeviceWait()
  await signIn(page, '2_6@example.org')
  const dialogTypes: string[] = []
  page.on('dialog', dialog => {
    dialogTypes.push(dialog.type())
    const isFirstDialog = dialogTypes.length === 1
    return isFirstDialog ? dialog.dismiss() : dialog.accept()
  })
  const field = await addErrandField(page)
  await expireTokens()
  const editField = async () => {
    // Closes the popup which says that the previous save has failed.
    await page.keyboard.press('Escape')
    await field.focus({ timeout: 100 }).catch(() => {})
    await page.keyboard.type('x')
    await page.keyboard.press('Tab')
    return page.url()
  }
  await expect.poll(editField).toMatch(signInPageUrl)
  expect(dialogTypes.slice(0, 2)).toEqual(['beforeunload', 'beforeunload'])
})
