import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { Bridge } from '../platform/bridge.ts'
import { logOut } from './leaving.ts'
import { initSecureStorage } from './secureStorage.ts'
import { type TokenUser, vorhold } from './vorhold.ts'

const centralCall = 'POST http://vorhold.demo/vorhold/rest/vorhold/v1/serverconnection/login'
const validSettings = { organisationSystemSettings: '{"applications":[]}', userGroupSettings: { staff: null } }

type FakeResponse = { status?: number; body?: unknown }

/** The servers' responses by method and URL. All other requests fail with a network error. */
let responses: Record<string, FakeResponse | Promise<FakeResponse>>
let sent: string[]

beforeEach(() => {
  responses = {}
  sent = []
  vi.stubGlobal('fetch', async (url: string, { method }: RequestInit) => {
    const call = `${method} ${url.replace(/\?_=\d+$/, '')}`
    sent.push(call)
    if (!responses[call]) throw new TypeError('No connection')
    const { status = 200, body = '' } = await responses[call]
    return new Response(typeof body === 'string' ? body : JSON.stringify(body), { status })
  })
})

afterEach(() => {
  vi.restoreAllMocks()
  vorhold.onNotAuthorized()
  vi.unstubAllGlobals()
})

const signIn = () =>
  new Promise(resolve => vorhold.authenticate('vorhold_useremail=a%40b.org', resolve, () => resolve('failed')))

const fetchUser = () =>
  new Promise(resolve => {
    vorhold.currentUser().done(resolve, ({ status }) => resolve(status))
  })

function storeSignIn() {
  vorhold.setServerConnection({ vorholdUrl: 'http://own' })
  vorhold.setCurrentTokenId('token')
}

const storedServerCall = 'POST http://own/authenticate'
const newServerCall = 'POST http://new/authenticate'

test.each([
  [
    'is repeated at the new server if there is one',
    'http://new',
    200,
    'fresh',
    'http://new',
    [storedServerCall, centralCall, newServerCall],
  ],
  [
    'does not replace the stored server if the new one refuses too',
    'http://new',
    401,
    'failed',
    'http://own',
    [storedServerCall, centralCall, newServerCall],
  ],
  [
    'is not repeated if there is no other server',
    'http://own',
    200,
    'failed',
    'http://own',
    [storedServerCall, centralCall],
  ],
])('a sign-in that the stored server refuses %s', async (_case, vorholdUrl, status, outcome, kept, calls) => {
  vorhold.setServerConnection({ vorholdUrl: 'http://own' })
  responses = {
    [centralCall]: { body: { vorholdUrl } },
    [storedServerCall]: { status: 401 },
    [newServerCall]: { status, body: 'fresh' },
  }
  expect(await signIn()).toBe(outcome)
  expect(vorhold.getServerConnection()).toEqual({ vorholdUrl: kept })
  expect(sent).toEqual(calls)
})

test.each(['', 'null', '{}', '<html>'])(
  'a sign-in fails and stores nothing if the central server responds with %j',
  async body => {
    responses = { [centralCall]: { body } }
    expect(await signIn()).toBe('failed')
    expect(vorhold.getServerConnection()).toBeUndefined()
  },
)

test('a sign-in fails if the browser cannot store the token', async () => {
  responses = { [centralCall]: { body: { vorholdUrl: 'http://own' } }, [storedServerCall]: { body: 'token' } }
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('The storage is full.')
  })
  expect(await signIn()).toBe('failed')
})

test('a sign-in and a log-out fail if the server never responds', async () => {
  const silence = new AbortController()
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(silence.signal)
  vi.stubGlobal('fetch', (_url: string, { signal }: RequestInit) => {
    return new Promise((_response, fail) => (signal?.aborted ? fail() : signal?.addEventListener('abort', fail)))
  })
  storeSignIn()
  const outcomes = Promise.all([signIn(), new Promise(resolve => vorhold.revokeCurrentUserToken().fail(resolve))])
  silence.abort()
  expect(await outcomes).toEqual(['failed', { status: 0, statusText: '', responseText: '' }])
})

test('without a token or a server connection, the validation fails at once and sends no request', () => {
  const onFailure = vi.fn()
  vorhold.setCurrentTokenId('token')
  vorhold.validateAuthentication().fail(onFailure)
  storeSignIn()
  vorhold.removeCurrentTokenId()
  vorhold.validateAuthentication().fail(onFailure)
  expect(onFailure).toHaveBeenCalledTimes(2)
  expect(sent).toEqual([])
})

const userCall = 'GET http://own/token/user'

test('the user is fetched once, and settings that are missing or unreadable become empty objects', async () => {
  storeSignIn()
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const odd = { userUserSettings: '', userOrganisationSettings: null, userGroupSettings: { staff: '{"a":', all: null } }
  responses = { [userCall]: { body: { userEmail: 'a@b.org', ...validSettings, ...odd } } }
  const [first, second] = await Promise.all([fetchUser(), fetchUser()])
  expect(first).toBe(second)
  expect(vorhold._currentUser).toBe(first)
  expect(sent).toEqual([userCall])
  expect(first).toEqual({
    userEmail: 'a@b.org',
    applicationSystemSettings: {},
    organisationSystemSettings: { applications: [] },
    organisationOrganisationSettings: {},
    userOrganisationSettings: {},
    userUserSettings: {},
    userGroupSettings: { staff: {}, all: {} },
  })
  expect(logged.mock.calls.flat().join()).toMatch(/userUserSettings.*staff/)
})

test.each([
  ['a server error', { status: 500 }, 500, []],
  [
    'system settings that cannot be parsed',
    { body: { organisationSystemSettings: '' } },
    200,
    [["The settings organisationSystemSettings can't be read."]],
  ],
])('after %s, the user is not fetched again on the same page', async (_case, response, status, logged) => {
  storeSignIn()
  const { mock } = vi.spyOn(console, 'error').mockImplementation(() => {})
  responses = { [userCall]: response }
  expect(await fetchUser()).toBe(status)
  expect(await fetchUser()).toBe(status)
  expect(mock.calls).toEqual(logged)
  expect(sent).toEqual([userCall])
  expect(vorhold.getCurrentTokenId()).toBe('token')
})

test("a 401 deletes the user's data, and the next call sends a new request", async () => {
  storeSignIn()
  responses = { [userCall]: { status: 401 } }
  expect(await fetchUser()).toBe(401)
  expect([vorhold.getCurrentTokenId(), vorhold.getServerConnection()]).toEqual([null, undefined])
  storeSignIn()
  responses = { [userCall]: { body: validSettings } }
  expect(await fetchUser()).toHaveProperty('userUserSettings')
})

test('a log-out succeeds without a request if the user has already logged out in another tab', () => {
  const onSuccess = vi.fn()
  vorhold.revokeCurrentUserToken().done(onSuccess)
  expect(onSuccess).toHaveBeenCalledOnce()
  expect(sent).toEqual([])
})

test('a log-out deletes the token at once, and its late response does not sign out the next user', async () => {
  storeSignIn()
  let arrive = (_response: FakeResponse) => {}
  responses = { 'DELETE http://own/token': new Promise(resolve => (arrive = resolve)) }
  const ended = new Promise<void>(resolve => void logOut().done(resolve))
  expect([sent, vorhold.getCurrentTokenId()]).toEqual([['DELETE http://own/token'], null])
  vorhold.setServerConnection({ vorholdUrl: 'http://own' })
  vorhold.setCurrentTokenId('of the next user')
  arrive({})
  await ended
  expect(vorhold.getCurrentTokenId()).toBe('of the next user')
})

test('remembered credentials are deleted with a log-out, but not when a server refuses the token', async () => {
  const deleteEntry = vi.fn()
  const openSecureStore: Bridge['openSecureStore'] = (_service, onSuccess) => {
    queueMicrotask(onSuccess)
    return { get() {}, set() {}, remove: deleteEntry }
  }
  window.bridge = { openSecureStore } as Partial<Bridge> as Bridge
  onTestFinished(() => void delete window.bridge)
  await new Promise(resolve => initSecureStorage(resolve))
  storeSignIn()
  responses = { [userCall]: { status: 401 } }
  await fetchUser()
  expect([vorhold.getCurrentTokenId(), deleteEntry.mock.calls.length]).toEqual([null, 0])
  vorhold.revokeCurrentUserToken()
  expect(deleteEntry).toHaveBeenCalledOnce()
})

const app = { type: 'org.example.roomvio', version: '2_6' }

test.each([
  [
    'taken from the first entry for the app',
    [{ type: 'other', version: '1_5' }, app, { ...app, version: '1_7' }],
    '2_6',
  ],
  ['undefined if the list has no entry for the app', [null, {}], undefined],
  ['undefined if the value is not a list', { ...app }, undefined],
  ['undefined if there is no list', null, undefined],
])('the generation is %s', async (_case, applications, generation) => {
  storeSignIn()
  responses = { [userCall]: { body: { organisationSystemSettings: JSON.stringify({ applications }) } } }
  const user = (await fetchUser()) as TokenUser
  expect(vorhold.getUserInfo(user, vorhold.userInfoType.APPLICATION_VERSION)).toBe(generation)
})

test('a late response does not bring back a user whose data has been deleted', async () => {
  storeSignIn()
  let arrive = (_response: FakeResponse) => {}
  responses = { [userCall]: new Promise(resolve => (arrive = resolve)) }
  const late = fetchUser()
  vorhold.onNotAuthorized()
  arrive({ body: validSettings })
  expect(await late).toBe(200)
  expect([vorhold._currentUser, vorhold._currentUserDeferred]).toEqual([undefined, undefined])
})
