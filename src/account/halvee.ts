/**
 * The client of Halvee, the token service that Vorhold has replaced. The app's own pages don't use it; organisations'
 * scripts can load it as `library/halvee.js`. They must set `window.settingsMobileCommon` before the first call.
 */
import { bridge, type FilePlace, isAppClientType } from '../platform/bridge.ts'
import { isSuccess, send } from '../platform/http.ts'

export interface HalveeSettings {
  /** The prefix of the names under which the tokens are stored. */
  clientNameCamelCase: string
  halveeUri: string
  clientId: string
  /** The address to which the service redirects a desktop browser after the sign-in. */
  redirectUri: string
  /** The same for the phone app. */
  redirectUriApp: string
  /** The scope of the tokens, and the key of the data source's address in the response's `datasource_uris`. */
  scope: string
}

declare global {
  interface Window {
    settingsMobileCommon: HalveeSettings
  }
}

/** The stored data of a sign-in. Empty fields are left out. */
interface HalveeData {
  accessToken?: string | undefined
  /** The time at which the access token expires, in milliseconds since 1970. */
  expire?: number | undefined
  refreshToken?: string | undefined
  dataSourceUri?: string | undefined
}

interface TokenResponse {
  access_token?: string
  expires_in?: number | string
  refresh_token?: string
  datasource_uris?: Record<string, string>
}

/** Returned if there is no valid token. Data servers refuse it, which starts the usual handling of refusals. */
const invalidToken = 'invalid_access_token_value_to_trigger_unauthorized'

/** A token counts as expired this many seconds before it really expires. */
const safetyMargin = 120

/** The callbacks that wait for a token. Only one look-up runs at a time, and all of them get its token. */
const pendingCallbacks: ((accessToken: string) => void)[] = []
let isLookingUp = false

export const halvee = {
  /** Calls back with a valid access token, or with `invalidToken` if there is none. */
  getAccessToken(fnCallback: (accessToken: string) => void): void {
    pendingCallbacks.push(fnCallback)
    if (isLookingUp) return
    isLookingUp = true
    if (sessionValue('accessToken')) {
      runPendingCallbacks(validToken())
      return
    }
    readRecord(
      record => {
        // If the user has signed in while the file was being read, the new tokens must stay.
        if (record.accessToken && !sessionValue('accessToken')) saveInSession(record)
        runPendingCallbacks(validToken())
      },
      () => runPendingCallbacks(invalidToken),
    )
  },

  getDatasourceUri(): string | null {
    return sessionValue('dataSourceUri')
  },

  setTokens(accessToken?: string, expireInSeconds = 0, refreshToken?: string, dataSourceUri?: string): void {
    if (!accessToken || !dataSourceUri) return
    const expire = Date.now() + (expireInSeconds - safetyMargin) * 1000
    const data = withoutEmptyFields({ accessToken, expire, refreshToken, dataSourceUri })
    writeRecord(data)
    saveInSession(data)
  },

  submitCredentials(username: string, password: string, onSuccess?: () => void, onFailure?: () => void): void {
    const { scope } = window.settingsMobileCommon
    const authorization = `Basic ${toBase64(`${username}:${password}`)}`
    const response = requestTokens({ grant_type: 'password', scope }, authorization)
    // A response without the data source's address counts as a failure: `setTokens` would store nothing.
    if (response?.access_token && response.datasource_uris?.[scope]) {
      saveTokens(response)
      runPendingCallbacks(response.access_token)
      onSuccess?.()
      return
    }
    runPendingCallbacks(invalidToken)
    halvee.onUnauthorized()
    onFailure?.()
  },

  /** Opens the service's own sign-in page. On a phone, it opens in the browser, outside the app. */
  submitAuthForm(): void {
    const { halveeUri, clientId, redirectUri, redirectUriApp, scope } = window.settingsMobileCommon
    const address = `${halveeUri}/rest/auth`
    const fields = { response_type: 'token', client_id: clientId, redirect_uri: redirectUri, scope }
    if (isAppClientType()) {
      const query = new URLSearchParams({ ...fields, redirect_uri: redirectUriApp, access_type: 'offline' })
      bridge()!.openInBrowser(`${address}?${query}`)
      return
    }
    const form = document.forms.namedItem('authForm') ?? addAuthForm(address, fields)
    form.submit()
  },

  onUnauthorized(): void {
    halvee.afterUnauthorized()
    const token = sessionValue('refreshToken') ?? sessionValue('accessToken')
    saveInSession({})
    removeRecord()
    if (!token) return
    const { halveeUri } = window.settingsMobileCommon
    send({ method: 'POST', url: `${halveeUri}/rest/token/revoke`, body: new URLSearchParams({ token }) }, () => {})
  },

  /** Called when the user has been refused, before the tokens are deleted. Scripts can replace this function. */
  afterUnauthorized(): void {},
}

/** Returns the stored token, a new one if that has expired, or `invalidToken` if it can't be refreshed. */
function validToken(): string {
  const accessToken = sessionValue('accessToken')
  if (accessToken && Date.now() < Number(sessionValue('expire'))) return accessToken
  const refreshToken = sessionValue('refreshToken')
  const response = refreshToken
    ? requestTokens({ grant_type: 'refresh_token', refresh_token: refreshToken })
    : undefined
  if (!response?.access_token) return invalidToken
  saveTokens(response)
  return response.access_token
}

/** Passes the token to all waiting callbacks, the latest one first. */
function runPendingCallbacks(accessToken: string): void {
  isLookingUp = false
  for (let callback = pendingCallbacks.pop(); callback; callback = pendingCallbacks.pop()) callback(accessToken)
}

/** Sends a synchronous request, since the callers need the tokens at once. Returns undefined if it fails. */
function requestTokens(fields: Record<string, string>, authorization?: string): TokenResponse | undefined {
  const { halveeUri, clientId, redirectUri, redirectUriApp } = window.settingsMobileCommon
  const request = new XMLHttpRequest()
  request.open('POST', `${halveeUri}/rest/token`, false)
  if (authorization) request.setRequestHeader('Authorization', authorization)
  const redirect_uri = isAppClientType() ? redirectUriApp : redirectUri
  try {
    request.send(new URLSearchParams({ ...fields, client_id: clientId, redirect_uri }))
    const response = JSON.parse(request.responseText)
    return isSuccess(request.status) && !response.error ? response : undefined
  } catch {
    return undefined
  }
}

function saveTokens({ access_token, expires_in, refresh_token, datasource_uris }: TokenResponse): void {
  const { scope } = window.settingsMobileCommon
  halvee.setTokens(access_token, Number.parseInt(String(expires_in), 10), refresh_token, datasource_uris?.[scope])
}

function toBase64(text: string): string {
  return btoa(String.fromCharCode(...new TextEncoder().encode(text)))
}

function addAuthForm(address: string, fields: Record<string, string>): HTMLFormElement {
  const form = document.createElement('form')
  Object.assign(form, { id: 'authForm', method: 'get', action: address, hidden: true })
  for (const [name, value] of Object.entries(fields)) {
    const field = Object.assign(document.createElement('input'), { type: 'hidden', name, value })
    form.append(field)
  }
  document.body.append(form)
  return form
}

// Storage for this window: `sessionStorage`, which the browser clears when the window is closed.

const keySuffixes = {
  accessToken: 'HalveeAccessToken',
  expire: 'HalveeExpire',
  refreshToken: 'HalveeRefreshToken',
  dataSourceUri: 'HalveeDataSourceUri',
} as const

const keyOf = (member: keyof HalveeData) => window.settingsMobileCommon.clientNameCamelCase + keySuffixes[member]

const sessionValue = (member: keyof HalveeData) => sessionStorage.getItem(keyOf(member))

function saveInSession(data: HalveeData): void {
  for (const member of Object.keys(keySuffixes) as (keyof HalveeData)[]) {
    if (data[member]) sessionStorage.setItem(keyOf(member), String(data[member]))
    else sessionStorage.removeItem(keyOf(member))
  }
}

// Storage that outlives the window: a file on a phone, `localStorage` in a desktop browser.

const recordFile = (): FilePlace => ({
  storage: 'persistent',
  folder: '',
  name: `${window.settingsMobileCommon.clientNameCamelCase.toLowerCase()}.halvee`,
})

const recordKey = () => `${window.settingsMobileCommon.clientNameCamelCase}Halvee`

function writeRecord(data: HalveeData): void {
  const text = JSON.stringify(data)
  const device = bridge()
  if (device) device.writeFile({ ...recordFile(), content: new Blob([text]) }, () => {}, showFileError)
  else localStorage.setItem(recordKey(), text)
}

function readRecord(onRecord: (record: HalveeData) => void, onFailure: () => void): void {
  const device = bridge()
  if (!device) {
    onRecord(parseRecord(localStorage.getItem(recordKey())))
    return
  }
  device.getFile(
    recordFile(),
    async file => onRecord(parseRecord(await readText(file))),
    error => {
      showFileError(error)
      onFailure()
    },
  )
}

async function readText(file: Blob): Promise<string | null> {
  try {
    return await file.text()
  } catch {
    console.error('Error reading Halvee file!!')
    return null
  }
}

function removeRecord(): void {
  const device = bridge()
  if (device) device.removeFile(recordFile(), () => {}, showFileError)
  else localStorage.removeItem(recordKey())
}

function parseRecord(text: string | null): HalveeData {
  try {
    return withoutEmptyFields(JSON.parse(text || '{}'))
  } catch {
    return {}
  }
}

function withoutEmptyFields(data: HalveeData | null): HalveeData {
  return Object.fromEntries(Object.entries(data ?? {}).filter(([, value]) => value))
}

function showFileError(error: unknown): void {
  const code = (error as { code?: unknown } | null)?.code ?? error
  alert(`The device's file system failed: ${code}`)
}
