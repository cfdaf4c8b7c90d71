/** Calls operations of the catalogue in the built app, and checks the requests that the data server receives. */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import type { dataSources } from '../../src/catalogue/dataSources.ts'
import { activePage } from './appPages.ts'
import { newPage, newPageWithoutDeviceWait, signIn } from './browser.ts'
import { addFault, demo, getReceivedRequests } from './demoServers.ts'

interface WindowOfApp {
  $?: { dataManager: { dataSources: typeof dataSources } }
}

/** Looks up a component by its uid, as organisations' scripts do. Returns the status of a failure, or 200. */
async function lookUpComponent(page: Page, uid: string): Promise<number> {
  // Signing in only navigates, so the app's `$` may not exist yet. Without this wait, the code
  // below could fail on undefined.
  await page.waitForFunction(() => (window as WindowOfApp).$)
  // The callback runs in the browser and can't see this function's variables, so the uid is passed
  // as an argument. Success and failure both resolve the promise, so callers compare plain
  // numbers.
  return page.evaluate(
    uid =>
      new Promise<number>(resolve => {
        const { component } = (window as WindowOfApp).$!.dataManager.dataSources
        const onAnyError = ({ status }: { status: number }) => resolve(status)
        component.uid.get(uid, null, () => resolve(200), { onAnyError })
      }),
    uid,
  )
}

/**
 * No test here clears the server's list, so it grows from test to test. The first test can compare
 * the whole list only because no look-up precedes it, and the last test reads just the newest
 * entry.
 */
async function getReceivedLookUps() {
  const requests = await getReceivedRequests()
  return requests.filter(({ url, method }) => method === 'GET' && url.startsWith('/rest/v1/component/uid'))
}

const failNextLookUp = (status: number) => addFault({ path: '/rest/v1/component/uid', method: 'GET', status, times: 1 })

test('escapes a scanned uid in the URL, and sends no request for ".."', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  expect(await lookUpComponent(page, 'a/b?c')).toBe(404)
  // URL parsing treats `..` as the parent folder even if its dots are escaped, so this uid can't
  // be sent. The status is 0, and the list below holds only the other uid.
  expect(await lookUpComponent(page, '..')).toBe(0)
  const requests = await getReceivedLookUps()
  const urls = requests.map(({ url }) => url.replace(/\d+$/, 'now'))
  expect(urls).toEqual(['/rest/v1/component/uid/a%2Fb%3Fc?_=now'])
  expect(requests[0]!.headers).toMatchObject({ tdappid: '3', tdtokenid: expect.stringMatching(/^\w/) })
})

test('opens the launcher if the server refuses the user, but not after another error', async () => {
  const page = await newPageWithoutDeviceWait()
  await signIn(page, '2_6@example.org')
  await failNextLookUp(500)
  expect(await lookUpComponent(page, 'x')).toBe(500)
  expect(page.url()).toMatch(/\/v2_6\/index\.html$/)
  await failNextLookUp(401)
  // The wait has to start before the look-up, or the request could pass unnoticed.
  const launcherRequest = page.waitForRequest(request => new URL(request.url()).pathname === '/index.html')
  // Leaving the page destroys the context in which the look-up runs, so its promise may reject.
  // That is expected here.
  await Promise.all([launcherRequest, lookUpComponent(page, 'x').catch(() => 'the browser has left the page')])
  // The token is still valid, so the launcher opens the app again. Closing the browser before that could hang.
  await activePage(page, 'map').waitFor()
})

test.each([
  ['1_18', true],
  ['1_23', false],
  ['2_6', false],
])("generation %s sends the data server's cookies: %s", async (generation, sendsCookies) => {
  const page = await newPage()
  await signIn(page, `${generation}@example.org`)
  // The cookie belongs to the data server's URL, so the browser has one to send in every case.
  // Whether it arrives depends on how the app makes its requests.
  await page.context().addCookies([{ name: 'session', value: 'x', url: demo.dataUrl }])
  await lookUpComponent(page, 'cookies')
  const latestLookUp = (await getReceivedLookUps()).at(-1)!
  expect(latestLookUp.headers['cookie']?.includes('session=x') ?? false).toBe(sendsCookies)
})
