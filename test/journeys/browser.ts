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

/** The requests as the data server received them. */
export async function receivedRequests(): Promise<{ method: string; url: string; headers: Record<string, string> }[]> {
  return (await control(demo.dataUrl, 'GET', 'requests')).json()
}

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

/** The page of that name, once the app shows it. */
export const shown = (page: Page, name: string) => page.locator(`[data-role=page][data-name=${name}][data-active=true]`)

/** The items of the breadcrumb, the navigation first and the place where the user stands last. */
export const breadcrumb = (page: Page) => page.locator('#nodePath [data-role=locationPathItem]')
