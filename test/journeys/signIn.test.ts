import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright'
import { expect, onTestFinished, test } from 'vitest'
import { addFault, breadcrumb, control, demo, fillIn, holdAnswers, quickPage, signIn } from './browser.ts'

const signInPage = /\/vorhold\/login\.html$/
const startPage = /\/v\d+_\d+\/index\.html$/
const service = '/vorhold/rest/vorhold/v1'

/** Every message that the page shows from now on; each is closed at once. */
function watchMessages(page: Page): string[] {
  const messages: string[] = []
  page.on('dialog', dialog => {
    messages.push(dialog.message())
    return dialog.accept()
  })
  return messages
}

/** Every address that the page's main frame goes to from now on, without the host. */
function watchPath(page: Page): string[] {
  const path: string[] = []
  page.on('framenavigated', frame => path.push(new URL(frame.url()).pathname))
  return path
}

async function signInRemembered(page: Page) {
  // What an open keyboard leaves of the screen: the page scrolls with the focus.
  await page.setViewportSize({ width: 412, height: 420 })
  await page.goto('/vorhold/login.html?bridge')
  await fillIn(page, '2_6@example.org')
  await page.getByLabel('Remember my password').check()
  await page.getByRole('button', { name: 'Log in' }).click()
  await page.waitForURL(startPage)
}

/** A Vorhold server for an organisation on 1_20, where the browser's questions before each request take their time. */
async function startSlowVorhold() {
  const received: string[] = []
  const applications = [{ type: 'org.example.roomvio', version: '1_20' }]
  const user = JSON.stringify({ organisationSystemSettings: JSON.stringify({ applications }) })
  const server = createServer((request, response) => {
    received.push(`${request.method} ${request.url}`)
    response.setHeader('Access-Control-Allow-Origin', demo.appUrl)
    response.setHeader('Access-Control-Allow-Headers', 'tdAppId, tdTokenId, Content-Type')
    response.setHeader('Access-Control-Allow-Methods', 'GET, DELETE')
    setTimeout(() => response.end(user), request.method === 'OPTIONS' ? 500 : 0)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  return { received, vorholdUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}` }
}

test('an outdated generation is told so, and the token revoked although the page leaves at once', async () => {
  const { received, vorholdUrl } = await startSlowVorhold()
  // The demo's page policy names its own servers only.
  const page = await quickPage({ bypassCSP: true })
  const messages = watchMessages(page)
  await page.goto('/nothing-here')
  await page.evaluate(items => Object.assign(localStorage, items), {
    'org.example.appundefined.tokenId': 'token',
    'org.example.appundefined.serverConnection': JSON.stringify({ vorholdUrl }),
  })
  await page.goto('/')
  await page.waitForURL(signInPage)
  expect(messages).toEqual(['Your app version is out-of-date, please update it to the newest version to proceed...'])
  await expect.poll(() => received).toContain('DELETE /token')
})

test('the form travels field by field, its characters intact, once, and nothing secret is logged', async () => {
  const page = await quickPage()
  const sent: string[] = []
  const seen: string[] = []
  page.on('request', request => {
    seen.push(request.url())
    if (request.method() === 'POST') sent.push(request.postData()!)
  })
  page.on('console', message => seen.push(message.text()))
  await page.goto('/vorhold/login.html?bridge')
  await fillIn(page, 'password@example.org', 'a&b=c+d e')
  // the tap takes the focus from the field, which submits the form before the click does
  await page.getByRole('button', { name: 'Log in' }).click()
  await page.waitForURL(startPage)
  const form = [
    'vorhold_applicationid=3',
    `vorhold_successredirecturi=${encodeURIComponent(`${demo.appUrl}/roomvio/index.html`)}`,
    'vorhold_noredirect=true',
    'vorhold_useremail=password%40example.org',
    'vorhold_userpassword=a%26b%3Dc%2Bd+e',
  ].join('&')
  expect(sent).toEqual([form, form])
  const token = await page.evaluate(() => localStorage['org.example.appundefined.tokenId'])
  expect(token).toBeTruthy()
  for (const secret of [token, 'a&b', 'a%26b', 'password@', 'password%40'])
    expect(seen.join('\n')).not.toContain(secret)
})

test('one tap signs in while the keyboard is open, also where buttons take no focus by themselves', async () => {
  const page = await quickPage({ viewport: { width: 412, height: 420 } })
  // As Safari does it.
  await page.addInitScript(() => {
    document.addEventListener('mousedown', event => {
      if (!(event.target as Element).matches('button:not([tabindex])')) return
      event.preventDefault()
      ;(document.activeElement as HTMLElement).blur()
    })
  })
  await page.goto('/vorhold/login.html')
  await fillIn(page, '2_6@example.org')
  await page.getByRole('button', { name: 'Log in' }).click()
  await page.waitForURL(startPage)
})

test('a refused sign-in shows the page as at first', async () => {
  const page = await quickPage()
  await page.goto('/vorhold/login.html?bridge')
  await fillIn(page, '2_6@example.org', 'wrong')
  await page.keyboard.press('Enter')
  await page.waitForURL(/\/vorhold\/login\.html\?failedAttempt=true$/)
  await expect.poll(() => page.getByLabel('Email').inputValue()).toBe('')
  expect(await page.getByRole('button', { name: 'Log in' }).isVisible()).toBe(true)
})

test('a token that expires leads back into the app, until the remembered credentials are refused too', async () => {
  const page = await quickPage()
  const askServer = async () => {
    await breadcrumb(page).first().waitFor()
    await control(demo.vorholdUrl, 'POST', 'expire-tokens')
    // What the page was still asking for may have met the expired token first.
    await Promise.race([page.waitForEvent('framenavigated'), page.locator('#homeButton').click()])
  }
  await signInRemembered(page)
  const path = watchPath(page)
  await askServer()
  await expect.poll(() => path).toEqual(['/index.html', '/v2_6/index.html'])

  await addFault({ path: `${service}/authenticate`, status: 401 }, demo.vorholdUrl)
  await askServer()
  await page.waitForURL(signInPage)
  await control(demo.vorholdUrl, 'DELETE', 'faults')
  await page.goto('/')
  await page.waitForURL(signInPage)
})

test.each([
  ['goes when somebody else signs in', 'swedish@example.org', signInPage],
  ['stays when the same person does, in capitals', '2_6@EXAMPLE.org', startPage],
])('a remembered password %s', async (_case, email, end) => {
  const page = await quickPage()
  await signInRemembered(page)
  await page.goto('/vorhold/login.html')
  await fillIn(page, email)
  await page.getByRole('button', { name: 'Log in' }).click()
  await page.waitForURL(startPage)
  await control(demo.vorholdUrl, 'POST', 'expire-tokens')
  await page.goto('/')
  await page.waitForURL(end)
})

test('a device without a screen lock remembers nothing and says why', async () => {
  const page = await quickPage()
  const message = page.waitForEvent('dialog').then(async dialog => {
    await dialog.accept()
    return dialog.message()
  })
  await page.goto('/vorhold/login.html?bridge=nolock')
  const box = page.getByLabel('Remember my password')
  // Not "check": it would look at the box again, which nobody can while the message stands.
  await box.click()
  expect(await message).toBe(
    'Please enable the screen lock on your device. This app cannot operate securely without it.',
  )
  await expect.poll(() => box.isChecked()).toBe(false)
})

test.each([
  ['each new token is refused', { path: `${service}/token/validate`, status: 401 }],
  ['the user cannot be fetched', { path: `${service}/token/user`, status: 500 }],
])('the launcher ends at the sign-in page when %s', async (_case, fault) => {
  const page = await quickPage()
  await signInRemembered(page)
  await addFault(fault, demo.vorholdUrl)
  await page.goto('/')
  await page.waitForURL(signInPage)
})

test('log-out with remembered credentials stays logged out', async () => {
  const page = await quickPage()
  const messages = watchMessages(page)
  await signInRemembered(page)
  await page.getByText('Ingrid Fjeld').click()
  await page.getByText('Logout').dblclick()
  await page.waitForURL(signInPage)
  await page.goto('/')
  await page.waitForURL(signInPage)
  expect(messages).toEqual([])
})

test('a log-out counts before the server has answered, and a refused request does not cut it short', async () => {
  const page = await quickPage()
  const messages = watchMessages(page)
  await signInRemembered(page)
  await breadcrumb(page).first().waitFor()
  // These two alone: whatever the start still asks would be refused first, and lead away.
  await addFault({ path: '/rest/v1/navigation/primary', status: 401 })
  await addFault({ path: '/vorhold/rest/vorhold/v1/token', method: 'DELETE', status: 401 }, demo.vorholdUrl)
  const letLogOutEnd = await holdAnswers(page, /\/v1\/token$/)
  const refusal = page.waitForResponse(/navigation\/primary/)
  await page.evaluate(() => {
    for (const id of ['homeButton', 'logOutButton']) document.getElementById(id)!.click()
  })
  await (await refusal).finished()
  const appOpenedAgain = await page.context().newPage()
  await appOpenedAgain.goto('/')
  await appOpenedAgain.waitForURL(signInPage)
  await letLogOutEnd()
  await page.waitForURL(signInPage)
  // The token has ended: that is what the user wanted.
  expect(messages).toEqual([])
})

test('who logs out without a network is told so, and leaves nobody signed in on the device', async () => {
  const page = await quickPage()
  const messages = watchMessages(page)
  await signInRemembered(page)
  await breadcrumb(page).first().waitFor()
  await addFault({ path: service, drop: true }, demo.vorholdUrl)
  await page.getByText('Ingrid Fjeld').click()
  await page.getByText('Logout').click()
  await page.waitForURL(signInPage)
  await control(demo.vorholdUrl, 'DELETE', 'faults')
  await page.goto('/')
  await page.waitForURL(signInPage)
  expect(messages).toEqual(['Error: Could not log out!'])
})

/** Puts a field of an errand on the page, as a script of an organisation does. */
async function showErrandField(page: Page) {
  await breadcrumb(page).first().waitFor()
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

test('who logs out with unsaved work may stay and copy it', async () => {
  const page = await quickPage()
  await signIn(page, '2_6@example.org')
  const question = page.waitForEvent('dialog')
  await showErrandField(page)
  await page.keyboard.type('Do not lose this')
  await page.evaluate(() => document.getElementById('logOutButton')!.click())
  expect((await question).type()).toBe('beforeunload')
  await (await question).dismiss()
  await page.locator('.loadSignal').waitFor({ state: 'detached' })
})

test('who has unsaved work may stay when a server refuses them, and the next refusal leads out', async () => {
  const page = await quickPage()
  await signIn(page, '2_6@example.org')
  const questions: string[] = []
  page.on('dialog', dialog => {
    questions.push(dialog.type())
    return questions.length === 1 ? dialog.dismiss() : dialog.accept()
  })
  const field = await showErrandField(page)
  await Promise.all([demo.dataUrl, demo.vorholdUrl].map(server => control(server, 'POST', 'expire-tokens')))
  const edit = async () => {
    // A popup tells of the save that has failed before.
    await page.keyboard.press('Escape')
    await field.focus({ timeout: 100 }).catch(() => {})
    await page.keyboard.type('x')
    await page.keyboard.press('Tab')
    return page.url()
  }
  await expect.poll(edit).toMatch(signInPage)
  expect(questions.slice(0, 2)).toEqual(['beforeunload', 'beforeunload'])
})
