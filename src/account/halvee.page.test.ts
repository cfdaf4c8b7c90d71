import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Bridge } from '../platform/bridge.ts'
import { halvee } from './halvee.ts'

const invalidToken = 'invalid_access_token_value_to_trigger_unauthorized'
const tokenResponse = {
  access_token: 'new',
  expires_in: '3600',
  refresh_token: 'again',
  datasource_uris: { rooms: 'http://data' },
}

let responses: object[]
let sent: { url: string; fields: Record<string, string>; authorization?: string }[]

/** A fake `XMLHttpRequest` that responds synchronously. */
class FakeRequest extends EventTarget {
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
    const response = responses.shift()
    if (!response) throw new Error('No connection')
    this.responseText = JSON.stringify(response)
    this.dispatchEvent(new Event('loadend'))
  }
}

beforeEach(() => {
  responses = []
  sent = []
  vi.stubGlobal('XMLHttpRequest', FakeRequest)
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
  const callback = vi.fn()
  halvee.getAccessToken(callback)
  return callback.mock.lastCall?.[0]
}

test('the token of a password sign-in can also be used in a new window', () => {
  responses = [tokenResponse]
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
  ['the service refuses it', { error: 'invalid_grant' }],
  ['the response has no data source for the scope', { ...tokenResponse, datasource_uris: {} }],
])('a password sign-in fails and stores nothing if %s', (_case, response) => {
  responses = [response]
  const [onSuccess, onFailure] = [vi.fn(), vi.fn()]
  halvee.submitCredentials('a', 'b', onSuccess, onFailure)
  expect([onSuccess.mock.calls.length, onFailure.mock.calls.length]).toEqual([0, 1])
  expect([sessionStorage.length, localStorage.length, accessToken()]).toEqual([0, 0, invalidToken])
})

test('a token counts as expired two minutes early, and is refreshed if there is a refresh token', () => {
  halvee.setTokens('old', 119, 'refresh me', 'http://data')
  responses = [tokenResponse]
  expect(accessToken()).toBe('new')
  expect(sent[0]!.fields).toMatchObject({ grant_type: 'refresh_token', refresh_token: 'refresh me' })
  halvee.setTokens('old', 119, undefined, 'http://data')
  expect(accessToken()).toBe(invalidToken)
  expect(sent).toHaveLength(1)
})

test('onUnauthorized revokes the tokens and deletes them', () => {
  halvee.setTokens('token', 3600, 'refresh me', 'http://data')
  responses = [{}]
  halvee.onUnauthorized()
  expect(sent).toMatchObject([{ url: 'http://halvee/rest/token/revoke', fields: { token: 'refresh me' } }])
  expect([sessionStorage.length, localStorage.length]).toEqual([0, 0])
})

test('passes the token from the file to all callers that wait for it, to the last caller first', async () => {
  const record = new Blob([JSON.stringify({ accessToken: 'kept', expire: Date.now() + 1000 })])
  const getFile = vi.fn<Bridge['getFile']>((_place, onSuccess) => onSuccess(record))
  window.bridge = { getFile } as Partial<Bridge> as Bridge
  const receivedTokens: string[] = []
  await new Promise<void>(resolve => {
    halvee.getAccessToken(token => resolve(void receivedTokens.push(`first ${token}`)))
    halvee.getAccessToken(token => receivedTokens.push(`second ${token}`))
  })
  expect(receivedTokens).toEqual(['second kept', 'first kept'])
  expect(getFile).toHaveBeenCalledOnce()
})

test('shows an error and passes the invalid token to callers if the device cannot open the token file', () => {
  const alert = vi.spyOn(window, 'alert').mockImplementation(() => {})
  const getFile: Bridge['getFile'] = (_place, _onSuccess, onFailure) => onFailure({ code: 10 })
  window.bridge = { getFile } as Partial<Bridge> as Bridge
  expect([accessToken(), accessToken()]).toEqual([invalidToken, invalidToken])
  expect(alert.mock.lastCall?.[0]).toContain('10')
})
