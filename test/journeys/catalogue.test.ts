/** What reaches the data server from the built app, and what a refusal does to the user. */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import type { dataSources } from '../../src/catalogue/dataSources.ts'
import { addFault, demo, newPage, quickPage, receivedRequests, shown, signIn } from './browser.ts'

interface Shared {
  $?: { dataManager: { dataSources: typeof dataSources } }
}

/** Looks a component up through the shared namespace; answers the status of a failure, and 200 for a success. */
async function lookUp(page: Page, uid: string): Promise<number> {
  await page.waitForFunction(() => (window as Shared).$)
  return page.evaluate(
    uid =>
      new Promise<number>(resolve => {
        const onAnyError = ({ status }: { status: number }) => resolve(status)
        ;(window as Shared).$!.dataManager.dataSources.component.uid.get(uid, null, () => resolve(200), { onAnyError })
      }),
    uid,
  )
}

/** The look-ups as the data server received them. */
async function receivedLookUps() {
  const requests = await receivedRequests()
  return requests.filter(({ url, method }) => method === 'GET' && url.startsWith('/rest/v1/component/uid'))
}

const refuseNext = (status: number) => addFault({ path: '/rest/v1/component/uid', method: 'GET', status, times: 1 })

test('a scanned uid stays one segment, and ".." asks for nothing', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  expect(await lookUp(page, 'a/b?c')).toBe(404)
  expect(await lookUp(page, '..')).toBe(0)
  const requests = await receivedLookUps()
  expect(requests.map(({ url }) => url.replace(/\d+$/, 'now'))).toEqual(['/rest/v1/component/uid/a%2Fb%3Fc?_=now'])
  expect(requests[0]!.headers).toMatchObject({ tdappid: '3', tdtokenid: expect.stringMatching(/^\w/) })
})

test('a refused user goes back to the launcher, one who meets an error stays', async () => {
  const page = await quickPage()
  await signIn(page, '2_6@example.org')
  await refuseNext(500)
  expect(await lookUp(page, 'x')).toBe(500)
  expect(page.url()).toMatch(/\/v2_6\/index\.html$/)
  await refuseNext(401)
  const launcher = page.waitForRequest(request => new URL(request.url()).pathname === '/index.html')
  await Promise.all([launcher, lookUp(page, 'x').catch(() => 'the page is gone')])
  // Its token counts with the sign-in service. A browser that is closed while it changes pages may hang.
  await shown(page, 'map').waitFor()
})

test.each([
  ['1_18', true],
  ['1_23', false],
  ['2_6', false],
])("generation %s sends the server's cookies: %s", async (generation, sent) => {
  const page = await newPage()
  await signIn(page, `${generation}@example.org`)
  await page.context().addCookies([{ name: 'session', value: 'x', url: demo.dataUrl }])
  await lookUp(page, 'cookies')
  expect((await receivedLookUps()).at(-1)!.headers['cookie']?.includes('session=x') ?? false).toBe(sent)
})
