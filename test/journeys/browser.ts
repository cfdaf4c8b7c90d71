/** Opens pages in a browser for the journeys, and delays or changes the responses that the pages receive. */
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright'
import { afterAll, afterEach, beforeAll } from 'vitest'
import { deferred } from '../../src/core/deferred.ts'
import { deviceTimeout } from '../../src/platform/bridge.ts'
import { chromiumOptions } from '../chromium.ts'
import { signInWithoutForm } from '../signInWithoutForm.ts'
import { demo } from './demoServers.ts'

/** The timeout of each step. It is shorter than the timeout of a test, so that a failure names the failed step. */
const stepTimeout = 60_000

let browser: Browser

beforeAll(async () => {
  browser = await chromium.launch(chromiumOptions())
})

afterEach(async () => {
  await Promise.all(browser.contexts().map(context => context.close()))
})

afterAll(() => browser?.close())

interface PageOptions extends BrowserContextOptions {
  /** Whether two quick taps count as a double tap, as they do for users. The default is no: journeys tap quickly. */
  hasDoubleTaps?: boolean
}

/** Returns an empty page in a new browser profile. It has the size of a phone, and is closed after the test. */
export async function newPage({ hasDoubleTaps, ...options }: PageOptions = {}): Promise<Page> {
  const context = await browser.newContext({
    baseURL: demo.appUrl,
    viewport: { width: 412, height: 915 },
    reducedMotion: 'reduce',
    ...options,
  })
  context.setDefaultTimeout(stepTimeout)
  if (!hasDoubleTaps) await context.addInitScript(pressKeyBeforeEachTap)
  return context.newPage()
}

/** Runs in the page. The app never treats the first tap after a key as the second tap of a double tap. */
function pressKeyBeforeEachTap(): void {
  addEventListener('pointerdown', () => dispatchEvent(new KeyboardEvent('keydown')), true)
}

/** Returns a page in which the app doesn't wait for the phone's device functions, which a browser never has. */
export async function newPageWithoutDeviceWait(options?: PageOptions): Promise<Page> {
  const page = await newPage(options)
  await page.addInitScript(skipTimeoutsOf, deviceTimeout)
  return page
}

/** Runs in the page. Makes timeouts with exactly this delay expire immediately. */
function skipTimeoutsOf(skippedDelay: number): void {
  const { setTimeout } = window
  const setShorterTimeout = (callback: () => void, delay?: number, ...rest: []) =>
    setTimeout(callback, delay === skippedDelay ? 0 : delay, ...rest)
  window.setTimeout = setShorterTimeout as typeof setTimeout
}

/** Signs a user of the demo in without the sign-in page, and opens the start page of their generation. */
export async function signIn(page: Page, email: string): Promise<void> {
  await page.goto(await signInWithoutForm(page, demo, email))
}

/**
 * Delays the responses to the page's matching requests. Call the returned function to let them through. Its
 * promise is fulfilled when the page has received the first one.
 */
export async function delayResponses(page: Page, url: RegExp): Promise<() => Promise<void>> {
  const release = deferred()
  await page.route(url, route => void release.result.done(() => route.continue()))
  return async () => {
    const firstResponse = page.waitForResponse(url)
    release.succeed()
    await (await firstResponse).finished()
    // If the response has made the browser leave the page, there is no next frame.
    await page.evaluate(() => new Promise(requestAnimationFrame)).catch(() => {})
  }
}

/** Changes the responses to the page's matching requests to what the servers of other organisations may return. */
export async function changeResponses<Content>(page: Page, url: RegExp, change: (content: Content) => unknown) {
  await page.route(url, async route => {
    const response = await route.fetch()
    await route.fulfill({ response, json: change(await response.json()) })
  })
}

/** Returns a list of the uncaught errors in the page's scripts. It grows while the test runs. */
export function recordPageErrors(page: Page): string[] {
  const errors: string[] = []
  page.on('pageerror', error => errors.push(String(error)))
  return errors
}
