/**
 * What a journey stands on. Each test file has a browser and a demo organisation of its own, so that its faults,
 * expired tokens and changed data disturb no other.
 */
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright'
import { afterAll, afterEach, beforeAll, inject } from 'vitest'
import { type Demo, startDemo } from '../../demo/start.ts'
import { deferred } from '../../src/core/deferred.ts'
import { chromiumOptions } from '../chromium.ts'
import { signInWithoutForm } from '../signInWithoutForm.ts'

const stepTimeout = 60_000

let browser: Browser
export let demo: Demo

beforeAll(async () => {
  ;[browser, demo] = await Promise.all([
    chromium.launch(chromiumOptions()),
    startDemo({ port: 0, folder: inject('appFolder') }),
  ])
})

afterEach(async () => {
  await Promise.all(browser.contexts().map(context => context.close()))
  await Promise.all([demo.dataUrl, demo.vorholdUrl].map(server => control(server, 'DELETE', 'faults')))
})

afterAll(async () => {
  await browser?.close()
  await demo?.close()
})

/** Gives a server of the demo an order: `demo/README.md` lists them under "Control". */
export function control(server: string, method: string, order: string, body?: object): Promise<Response> {
  return fetch(`${server}/control/${order}`, { method, ...(body && { body: JSON.stringify(body) }) })
}

/** Makes a server slow or failing until the test has ended: the data server, unless another one is named. */
export function addFault(fault: object, server = demo.dataUrl): Promise<Response> {
  return control(server, 'POST', 'faults', fault)
}

/**
 * Holds back the answers to the page's matching requests. The function that comes back lets them go, and ends when the
 * page has had the first of them.
 */
export async function holdAnswers(page: Page, address: RegExp): Promise<() => Promise<void>> {
  const held = deferred()
  await page.route(address, route => void held.result.done(() => route.continue()))
  return async () => {
    const answer = page.waitForResponse(address)
    held.succeed()
    await (await answer).finished()
    // An answer that leads away from the page ends the wait too.
    await page.evaluate(() => new Promise(requestAnimationFrame)).catch(() => {})
  }
}

/** Changes what the page's matching requests are answered with, as the servers of other organisations may answer. */
export async function changeAnswers<Answer>(page: Page, address: RegExp, change: (answer: Answer) => unknown) {
  await page.route(address, async route => {
    const response = await route.fetch()
    await route.fulfill({ response, json: change(await response.json()) })
  })
}

/** The requests as the data server received them. */
export async function receivedRequests(): Promise<{ method: string; url: string; headers: Record<string, string> }[]> {
  return (await control(demo.dataUrl, 'GET', 'requests')).json()
}

interface PageOptions extends BrowserContextOptions {
  /** Two taps can be a double tap. Without it each counts by itself: people take more time between them than journeys. */
  hasDoubleTaps?: boolean
}

/** A page in a fresh browser profile, as large as a phone; it is closed after the test. */
export async function newPage({ hasDoubleTaps, ...options }: PageOptions = {}): Promise<Page> {
  const context = await browser.newContext({
    baseURL: demo.appUrl,
    viewport: { width: 412, height: 915 },
    reducedMotion: 'reduce',
    ...options,
  })
  // Before the test's own time is up, so that a failure names the step that it waited for.
  context.setDefaultTimeout(stepTimeout)
  const endDoubleTap = () => addEventListener('pointerdown', () => dispatchEvent(new KeyboardEvent('keydown')), true)
  if (!hasDoubleTaps) await context.addInitScript(endDoubleTap)
  return context.newPage()
}

/** The app gives the device two seconds at most starts: here those are over at once, and every other time is real. */
export async function quickPage(options?: PageOptions): Promise<Page> {
  const page = await newPage(options)
  await page.addInitScript(() => {
    const { setTimeout } = window
    const quick = (work: () => void, time?: number, ...rest: []) => setTimeout(work, time === 2000 ? 0 : time, ...rest)
    window.setTimeout = quick as typeof setTimeout
  })
  return page
}

/** Fills in the sign-in page. */
export async function fillIn(page: Page, email: string, password = 'demo'): Promise<void> {
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
}

/** Signs a user of the demo in and opens the start page of their generation. */
export async function signIn(page: Page, email: string): Promise<void> {
  await page.goto(await signInWithoutForm(page, demo, email))
}

/** The page of that name, once the app shows it. */
export const shown = (page: Page, name: string) => page.locator(`[data-role=page][data-name=${name}][data-active=true]`)

/** The items of the breadcrumb, the navigation first and the place where the user stands last. */
export const breadcrumb = (page: Page) => page.locator('#nodePath [data-role=locationPathItem]')
