import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Bridge } from '../platform/bridge.ts'
import { halvee } from './halvee.ts'

const marker = 'invalid_access_token_value_to_trigger_unauthorized'
const granted = {
  access_token: 'new',
  expires_in: '3600',
  refresh_token: 'again',
  datasource_uris: { rooms: 'http://data' },
}

let answers: object[]
let sent: { url: string; fields: Record<string, string>; authorization?: string }[]

/** The service, which answers in the turn of the request. */
class Service extends EventTarget {
  status = 200
  responseText = ''
  upload = new EventTarget()
  #call = { url: '', fields: {}, authorization: '' }

  open(_method: string, url: string) {
    this.#call.url = url
  }

  setRequestHeader(_name: string, value: string) {
    this.#call.authorization = value
  }

  send(body: URLSearchParams) {
    sent.push({ ...this.#call, fields: Object.fromEntries(body) })
    const answer = answers.shift()
    if (!answer) throw new Error('No connection')
    this.responseText = JSON.stringify(answer)
    this.dispatchEvent(new Event('loadend'))
  }
}

beforeEach(() => {
  answers = []
  sent = []
  vi.stubGlobal('XMLHttpRequest', Service)
  window.settingsMobileCommon = {
    clientNameCamelCase: 'roomvio',
    halveeUri: 'http://halvee',
    clientId: 'client',
    redirectUri: 'http://desktop',
    redirectUriApp: 'http://app',
    scope: 'rooms',
  }
})

afterEach(() => {
  vi.unstubAllGlobals()
  delete window.bridge
  sessionStorage.clear()
  localStorage.clear()
})

function accessToken() {
  const heard = vi.fn()
  halvee.getAccessToken(heard)
  return heard.mock.lastCall?.[0]
}

test('a password sign-in gives a token that lasts, also in a new window', () => {
  answers = [granted]
  const onSuccess = vi.fn()
  halvee.submitCredentials('åse', 'secret', onSuccess)
  expect(onSuccess).toHaveBeenCalledOnce()
  expect(sent).toEqual([
    {
      url: 'http://halvee/rest/token',
      authorization: 'Basic w6VzZTpzZWNyZXQ=',
      fields: { grant_type: 'password', scope: 'rooms', client_id: 'client', redirect_uri: 'http://desktop' },
    },
  ])
  sessionStorage.clear()
  expect([accessToken(), halvee.getDatasourceUri()]).toEqual(['new', 'http://data'])
  expect(sent).toHaveLength(1)
})

test.each([
  ['is refused', { error: 'invalid_grant' }],
  ['names no data source for the scope', { ...granted, datasource_uris: {} }],
])('a password sign-in that %s fails and leaves nothing', (_case, answer) => {
  answers = [answer]
  const [onSuccess, onFailure] = [vi.fn(), vi.fn()]
  halvee.submitCredentials('a', 'b', onSuccess, onFailure)
  expect([onSuccess.mock.calls.length, onFailure.mock.calls.length]).toEqual([0, 1])
  expect([sessionStorage.length, localStorage.length, accessToken()]).toEqual([0, 0, marker])
})

test('a token counts as expired two minutes early, and is refreshed where that is possible', () => {
  halvee.setTokens('old', 119, 'refresh me', 'http://data')
  answers = [granted]
  expect(accessToken()).toBe('new')
  expect(sent[0]!.fields).toMatchObject({ grant_type: 'refresh_token', refresh_token: 'refresh me' })
  halvee.setTokens('old', 119, undefined, 'http://data')
  expect(accessToken()).toBe(marker)
  expect(sent).toHaveLength(1)
})

test('a refusal revokes the tokens and forgets them', () => {
  halvee.setTokens('token', 3600, 'refresh me', 'http://data')
  answers = [{}]
  halvee.onUnauthorized()
  expect(sent).toMatchObject([{ url: 'http://halvee/rest/token/revoke', fields: { token: 'refresh me' } }])
  expect([sessionStorage.length, localStorage.length]).toEqual([0, 0])
})

test('who asks while the record is being read is served with it, the last one first', async () => {
  const record = new Blob([JSON.stringify({ accessToken: 'kept', expire: Date.now() + 1000 })])
  const getFile = vi.fn<Bridge['getFile']>((_place, onSuccess) => onSuccess(record))
  window.bridge = { getFile } as Partial<Bridge> as Bridge
  const served: string[] = []
  await new Promise<void>(resolve => {
    halvee.getAccessToken(token => resolve(void served.push(`first ${token}`)))
    halvee.getAccessToken(token => served.push(`second ${token}`))
  })
  expect(served).toEqual(['second kept', 'first kept'])
  expect(getFile).toHaveBeenCalledOnce()
})

test('a device that cannot open the record says so, and serves whoever waits', () => {
  const alert = vi.spyOn(window, 'alert').mockImplementation(() => {})
  const getFile: Bridge['getFile'] = (_place, _onSuccess, onFailure) => onFailure({ code: 10 })
  window.bridge = { getFile } as Partial<Bridge> as Bridge
  expect([accessToken(), accessToken()]).toEqual([marker, marker])
  expect(alert.mock.lastCall?.[0]).toContain('10')
})
