/**
 * What a journey stands on. Each test file has a browser and a demo organisation of its own, so that its faults,
 * expired tokens and changed data disturb no other.
 */
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, inject } from 'vitest'
import { type Demo, startDemo } from '../../demo/start.ts'
import { quietChromium } from '../chromium.ts'
import { signInByHand } from '../signInByHand.ts'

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

/** Signs a user of the demo in and opens the start page of their generation. */
export async function signIn(page: Page, email: string): Promise<void> {
  await page.goto(await signInByHand(page, demo, email))
}
