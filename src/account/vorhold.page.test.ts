import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { logOut } from './leaving.ts'
import { type TokenUser, vorhold } from './vorhold.ts'

const central = 'POST http://vorhold.demo/vorhold/rest/vorhold/v1/serverconnection/login'
const validSettings = { organisationSystemSettings: '{"applications":[]}', userGroupSettings: { staff: null } }

type Answer = { status?: number; body?: unknown }

/** What the servers answer, by method and address; anything else finds no connection. */
let answers: Record<string, Answer | Promise<Answer>>
let sent: string[]

beforeEach(() => {
  answers = {}
  sent = []
  vi.stubGlobal('fetch', async (url: string, { method }: RequestInit) => {
    const call = `${method} ${url.replace(/\?_=\d+$/, '')}`
    sent.push(call)
    if (!answers[call]) throw new TypeError('No connection')
    const { status = 200, body = '' } = await answers[call]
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

function holdSignIn() {
  vorhold.setServerConnection({ vorholdUrl: 'http://own' })
  vorhold.setCurrentTokenId('token')
}

const own = 'POST http://own/authenticate'
const other = 'POST http://new/authenticate'

test.each([
  ['is tried again where the server has moved to', 'http://new', 200, 'fresh', 'http://new', [own, central, other]],
  [
    'keeps the record when the new server refuses too',
    'http://new',
    401,
    'failed',
    'http://own',
    [own, central, other],
  ],
  ['is final when the user belongs to that server', 'http://own', 200, 'failed', 'http://own', [own, central]],
])('a sign-in refused with a stored server record %s', async (_case, vorholdUrl, status, outcome, kept, calls) => {
  vorhold.setServerConnection({ vorholdUrl: 'http://own' })
  answers = { [central]: { body: { vorholdUrl } }, [own]: { status: 401 }, [other]: { status, body: 'fresh' } }
  expect(await signIn()).toBe(outcome)
  expect(vorhold.getServerConnection()).toEqual({ vorholdUrl: kept })
  expect(sent).toEqual(calls)
})

test.each(['', 'null', '{}', '<html>'])('the central answer %j is a failed sign-in and leaves nothing', async body => {
  answers = { [central]: { body } }
  expect(await signIn()).toBe('failed')
  expect(vorhold.getServerConnection()).toBeUndefined()
})

test('a token that the browser does not keep is a failed sign-in', async () => {
  answers = { [central]: { body: { vorholdUrl: 'http://own' } }, [own]: { body: 'token' } }
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('The storage is full.')
  })
  expect(await signIn()).toBe('failed')
})

test('a server that takes a sign-in or a log-out and never answers has refused it', async () => {
  const silence = new AbortController()
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(silence.signal)
  vi.stubGlobal('fetch', (_url: string, { signal }: RequestInit) => {
    return new Promise((_answer, fail) => (signal?.aborted ? fail() : signal?.addEventListener('abort', fail)))
  })
  holdSignIn()
  const outcomes = Promise.all([signIn(), new Promise(resolve => vorhold.revokeCurrentUserToken().fail(resolve))])
  silence.abort()
  expect(await outcomes).toEqual(['failed', { status: 0, statusText: '', responseText: '' }])
})

test('without a token or a server record the validation fails at once and asks nobody', () => {
  const onFailure = vi.fn()
  vorhold.setCurrentTokenId('token')
  vorhold.validateAuthentication().fail(onFailure)
  holdSignIn()
  vorhold.removeCurrentTokenId()
  vorhold.validateAuthentication().fail(onFailure)
  expect(onFailure).toHaveBeenCalledTimes(2)
  expect(sent).toEqual([])
})

const userCall = 'GET http://own/token/user'

test('the user is fetched once, with settings that are records whatever the server holds', async () => {
  holdSignIn()
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})
  const odd = { userUserSettings: '', userOrganisationSettings: null, userGroupSettings: { staff: '{"a":', all: null } }
  answers = { [userCall]: { body: { userEmail: 'a@b.org', ...validSettings, ...odd } } }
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
  expect(told.mock.calls.flat().join()).toMatch(/userUserSettings.*staff/)
})

test.each([
  ['a server error', { status: 500 }, 500, []],
  [
    'a generation that nobody can read',
    { body: { organisationSystemSettings: '' } },
    200,
    [["The settings organisationSystemSettings can't be read."]],
  ],
])('%s fails the fetch, for the rest of the page', async (_case, answer, status, told) => {
  holdSignIn()
  const { mock } = vi.spyOn(console, 'error').mockImplementation(() => {})
  answers = { [userCall]: answer }
  expect(await fetchUser()).toBe(status)
  expect(await fetchUser()).toBe(status)
  expect(mock.calls).toEqual(told)
  expect(sent).toEqual([userCall])
  expect(vorhold.getCurrentTokenId()).toBe('token')
})

test('a 401 forgets the user, and the next call asks anew', async () => {
  holdSignIn()
  answers = { [userCall]: { status: 401 } }
  expect(await fetchUser()).toBe(401)
  expect([vorhold.getCurrentTokenId(), vorhold.getServerConnection()]).toEqual([null, undefined])
  holdSignIn()
  answers = { [userCall]: { body: validSettings } }
  expect(await fetchUser()).toHaveProperty('userUserSettings')
})

test('a log-out after the one in another tab succeeds and asks nobody', () => {
  const onSuccess = vi.fn()
  vorhold.revokeCurrentUserToken().done(onSuccess)
  expect(onSuccess).toHaveBeenCalledOnce()
  expect(sent).toEqual([])
})

test('who logs out is forgotten at once, and a late answer signs out nobody who has signed in since', async () => {
  holdSignIn()
  let arrive = (_answer: Answer) => {}
  answers = { 'DELETE http://own/token': new Promise(resolve => (arrive = resolve)) }
  const ended = new Promise<void>(resolve => void logOut().done(resolve))
  expect([sent, vorhold.getCurrentTokenId()]).toEqual([['DELETE http://own/token'], null])
  vorhold.setServerConnection({ vorholdUrl: 'http://own' })
  vorhold.setCurrentTokenId('of the next user')
  arrive({})
  await ended
  expect(vorhold.getCurrentTokenId()).toBe('of the next user')
})

const app = { type: 'org.example.roomvio', version: '2_6' }

test.each([
  ['the first entry of the app', [{ type: 'other', version: '1_5' }, app, { ...app, version: '1_7' }], '2_6'],
  ['nothing in a list without the app', [null, {}], undefined],
  ['nothing in what is no list', { ...app }, undefined],
  ['nothing without a list', null, undefined],
])('the generation is %s', async (_case, applications, generation) => {
  holdSignIn()
  answers = { [userCall]: { body: { organisationSystemSettings: JSON.stringify({ applications }) } } }
  const user = (await fetchUser()) as TokenUser
  expect(vorhold.getUserInfo(user, vorhold.userInfoType.APPLICATION_VERSION)).toBe(generation)
})

test('an answer that comes after the user was forgotten brings nobody back', async () => {
  holdSignIn()
  let arrive = (_answer: Answer) => {}
  answers = { [userCall]: new Promise(resolve => (arrive = resolve)) }
  const late = fetchUser()
  vorhold.onNotAuthorized()
  arrive({ body: validSettings })
  expect(await late).toBe(200)
  expect([vorhold._currentUser, vorhold._currentUserDeferred]).toEqual([undefined, undefined])
})
