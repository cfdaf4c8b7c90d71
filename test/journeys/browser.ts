/**
 * What a journey stands on. Each test file has a browser and a demo organisation of its own, so that its faults,
 * expired tokens and changed data disturb no other.
 */
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, inject } from 'vitest'
import { type Demo, startDemo } from '../../demo/start.ts'
import { quietChromium } from '../chromium.ts'

let browser: Browser
export let demo: Demo

beforeAll(async () => {
  ;[browser, demo] = await Promise.all([
    chromium.launch(quietChromium()),
    startDemo({ port: 0, folder: inject('appFolder') }),
  ])
})

afterEach(() => Promise.all(browser.contexts().map(context => context.close())))

afterAll(async () => {
  await browser?.close()
  await demo?.close()
})

/** A page in a fresh browser profile, as large as a phone; it is closed after the test. */
export async function newPage(options: BrowserContextOptions = {}): Promise<Page> {
  const context = await browser.newContext({
    baseURL: demo.appUrl,
    viewport: { width: 412, height: 915 },
    reducedMotion: 'reduce',
    ...options,
  })
  return context.newPage()
}

/**
 * Signs a user of the demo in and opens the start page of their generation. Journeys that are not about signing in
 * leave the form out: the token and the server record are written by hand, as a signed-in device holds them.
 */
export async function signIn(page: Page, email: string, { throughForm = false, password = 'demo' } = {}) {
  if (throughForm) {
    await page.goto('/vorhold/login.html')
    await page.getByLabel('Email').fill(email)
    await page.getByLabel('Password', { exact: true }).fill(password)
    await page.keyboard.press('Enter')
    await page.waitForURL(/\/v\d+_\d+\/index\.html$/)
    return
  }
  const service = `${demo.vorholdUrl}/vorhold/rest/vorhold/v1`
  const body = new URLSearchParams({ vorhold_useremail: email, vorhold_userpassword: password })
  const answer = await fetch(`${service}/authenticate`, { method: 'POST', body })
  if (!answer.ok) throw new Error(`The demo does not know ${email}.`)
  const tokenId = await answer.text()
  await writeSignIn(page, tokenId, { vorholdUrl: service })
  await page.goto(`/v${await generationOf(service, tokenId)}/index.html`)
}

/** Writes what a signed-in device keeps, and leaves the page at an address of the app without any script. */
export async function writeSignIn(page: Page, tokenId: string, serverConnection: object) {
  await page.goto('/nothing-here')
  await page.evaluate(items => Object.assign(localStorage, items), {
    'org.example.appundefined.tokenId': tokenId,
    'org.example.appundefined.serverConnection': JSON.stringify(serverConnection),
  })
}

async function generationOf(service: string, tdTokenId: string): Promise<string> {
  const user = await (await fetch(`${service}/token/user`, { headers: { tdTokenId } })).json()
  return JSON.parse(user.organisationSystemSettings).applications[0].version
}
