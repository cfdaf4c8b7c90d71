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
  /** The URL to which the service redirects a desktop browser after the sign-in. */
  redirectUri: string
  /** The URL to which the service redirects the phone app after the sign-in. */
  redirectUriApp: string
  /** The scope of the tokens. In the service's response, `datasource_uris` has the data source's URL under this key. */
  scope: string
}

declare global {
  interface Window {
    settingsMobileCommon: HalveeSettings
  }
}

/** The stored data of a sign-in. Empty fields are left out. */
interface SignInData {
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

/** Passed to callers if there is no valid token. The data servers refuse it, and the caller handles that refusal. */
const invalidToken = 'invalid_access_token_value_to_trigger_unauthorized'

/** A token counts as expired this many seconds before it really expires. */
const safetyMargin = 120

/** The callbacks that wait for a token. The stored tokens are read only once for all of them. */
const pendingCallbacks: ((accessToken: string) => void)[] = []
let isReadingTokens = false

export const halvee = {
  /** Calls back with a valid access token, or with `invalidToken` if there is none. */
  getAccessToken(callback: (accessToken: string) => void): void {
    pendingCallbacks.push(callback)
    if (isReadingTokens) return
    isReadingTokens = true
    const onRestored = () => runPendingCallbacks(getValidToken() ?? invalidToken)
    const onFailure = () => runPendingCallbacks(invalidToken)
    restoreSession(onRestored, onFailure)
  },

  getDatasourceUri(): string | null {
    return sessionValue('dataSourceUri')
  },

  setTokens(accessToken?: string, expireInSeconds = 0, refreshToken?: string, dataSourceUri?: string): void {
    if (!accessToken || !dataSourceUri) return
    const expire = Date.now() + (expireInSeconds - safetyMargin) * 1000
    const data = withoutEmptyFields({ accessToken, expire, refreshToken, dataSourceUri })
    storeSignIn(data)
    setSessionData(data)
  },

  submitCredentials(username: string, password: string, onSuccess?: () => void, onFailure?: () => void): void {
    const { scope } = window.settingsMobileCommon
    const authorization = `Basic ${toBase64(`${username}:${password}`)}`
    const response = requestTokens({ grant_type: 'password', scope }, authorization)
    // A response without the data source's URL counts as a failure, because `setTokens` would store nothing.
    const hasDataSource = Boolean(response?.datasource_uris?.[scope])
    if (response?.access_token && hasDataSource) {
      saveTokens(response)
      runPendingCallbacks(response.access_token)
      onSuccess?.()
      return
    }
    runPendingCallbacks(invalidToken)
    halvee.onUnauthorized()
    onFailure?.()
  },

  /** Opens the service's own sign-in page. On a phone, the page opens in the browser, outside the app. */
  submitAuthForm(): void {
    const { halveeUri, clientId, redirectUri, redirectUriApp, scope } = window.settingsMobileCommon
    const signInUrl = `${halveeUri}/rest/auth`
    const fields = { response_type: 'token', client_id: clientId, redirect_uri: redirectUri, scope }
    if (isAppClientType()) {
      const query = new URLSearchParams({ ...fields, redirect_uri: redirectUriApp, access_type: 'offline' })
      bridge()!.openInBrowser(`${signInUrl}?${query}`)
      return
    }
    const form = document.forms.namedItem('authForm') ?? addAuthForm(signInUrl, fields)
    form.submit()
  },

  onUnauthorized(): void {
    halvee.afterUnauthorized()
    const token = sessionValue('refreshToken') ?? sessionValue('accessToken')
    setSessionData({})
    deleteStoredSignIn()
    if (!token) return
    const revocationUrl = `${window.settingsMobileCommon.halveeUri}/rest/token/revoke`
    send({ method: 'POST', url: revocationUrl, body: new URLSearchParams({ token }) }, () => {})
  },

  /** Called after a server has refused the user, before the tokens are deleted. Scripts can replace this function. */
  afterUnauthorized(): void {},
}

/**
 * If this window has no tokens yet, copies the tokens of the stored sign-in to the window's storage. On phones, the
 * stored sign-in is a file. Calls `onFailure` if the phone can't read this file.
 */
function restoreSession(onRestored: () => void, onFailure: () => void): void {
  if (sessionValue('accessToken')) {
    onRestored()
    return
  }
  readStoredSignIn(storedSignIn => {
    // If the user has signed in while the file was being read, the new tokens must stay.
    const hasSignedInMeanwhile = Boolean(sessionValue('accessToken'))
    if (storedSignIn.accessToken && !hasSignedInMeanwhile) setSessionData(storedSignIn)
    onRestored()
  }, onFailure)
}

/** Returns the window's access token or, if it has expired, a new one. Returns undefined if there is no valid token. */
function getValidToken(): string | undefined {
  const accessToken = sessionValue('accessToken')
  const isStillValid = Date.now() < Number(sessionValue('expire'))
  return accessToken && isStillValid ? accessToken : refreshAccessToken()
}

/** Requests and stores new tokens. Returns the new access token, or undefined if the service doesn't return one. */
function refreshAccessToken(): string | undefined {
  const refreshToken = sessionValue('refreshToken')
  if (!refreshToken) return undefined
  const response = requestTokens({ grant_type: 'refresh_token', refresh_token: refreshToken })
  if (!response?.access_token) return undefined
  saveTokens(response)
  return response.access_token
}

/** Passes the token to all waiting callbacks, the latest one first. */
function runPendingCallbacks(accessToken: string): void {
  isReadingTokens = false
  for (let callback = pendingCallbacks.pop(); callback; callback = pendingCallbacks.pop()) callback(accessToken)
}

/** Sends a synchronous request, because the callers need the tokens immediately. Returns undefined if it fails. */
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

function addAuthForm(url: string, fields: Record<string, string>): HTMLFormElement {
  const form = document.createElement('form')
  Object.assign(form, { id: 'authForm', method: 'get', action: url, hidden: true })
  for (const [name, value] of Object.entries(fields)) {
    const field = Object.assign(document.createElement('input'), { type: 'hidden', name, value })
    form.append(field)
  }
  document.body.append(form)
  return form
}

// The following functions store the tokens for this window only: in `sessionStorage`, which the browser clears when the
// window is closed.

const keySuffixes = {
  accessToken: 'HalveeAccessToken',
  expire: 'HalveeExpire',
  refreshToken: 'HalveeRefreshToken',
  dataSourceUri: 'HalveeDataSourceUri',
} as const

const keyOf = (member: keyof SignInData) => window.settingsMobileCommon.clientNameCamelCase + keySuffixes[member]

const sessionValue = (member: keyof SignInData) => sessionStorage.getItem(keyOf(member))

function setSessionData(data: SignInData): void {
  for (const member of Object.keys(keySuffixes) as (keyof SignInData)[]) {
    if (data[member]) sessionStorage.setItem(keyOf(member), String(data[member]))
    else sessionStorage.removeItem(keyOf(member))
  }
}

// The following functions store the sign-in so that it remains when the window is closed: in a file on a phone, and in
// `localStorage` in a desktop browser.

const signInFile = (): FilePlace => ({
  storage: 'persistent',
  folder: '',
  name: `${window.settingsMobileCommon.clientNameCamelCase.toLowerCase()}.halvee`,
})

const signInKey = () => `${window.settingsMobileCommon.clientNameCamelCase}Halvee`

function storeSignIn(data: SignInData): void {
  const text = JSON.stringify(data)
  const device = bridge()
  if (device) device.writeFile({ ...signInFile(), content: new Blob([text]) }, () => {}, showFileError)
  else localStorage.setItem(signInKey(), text)
}

function readStoredSignIn(onRead: (signIn: SignInData) => void, onFailure: () => void): void {
  const device = bridge()
  if (!device) {
    onRead(parseSignIn(localStorage.getItem(signInKey())))
    return
  }
  device.getFile(
    signInFile(),
    async file => onRead(parseSignIn(await readText(file))),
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

function deleteStoredSignIn(): void {
  const device = bridge()
  if (device) device.removeFile(signInFile(), () => {}, showFileError)
  else localStorage.removeItem(signInKey())
}

function parseSignIn(text: string | null): SignInData {
  try {
    return withoutEmptyFields(JSON.parse(text || '{}'))
  } catch {
    return {}
  }
}

function withoutEmptyFields(data: SignInData | null): SignInData {
  return Object.fromEntries(Object.entries(data ?? {}).filter(([, value]) => value))
}

function showFileError(error: unknown): void {
  const code = (error as { code?: unknown } | null)?.code ?? error
  alert(`The device's file system failed: ${code}`)
}
