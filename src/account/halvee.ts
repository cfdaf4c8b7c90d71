/**
 * The client of Halvee, the token service that Vorhold has replaced. It is retired: no page of the app loads it. Its
 * settings record has to stand on the window before the first call.
 */
import { bridge, type FilePlace, isAppClientType } from '../platform/bridge.ts'
import { isSuccess, send } from '../platform/http.ts'

export interface HalveeSettings {
  /** Begins the names of everything that is stored. */
  clientNameCamelCase: string
  halveeUri: string
  clientId: string
  /** Where the service sends a desktop browser back to, and where the app. */
  redirectUri: string
  redirectUriApp: string
  /** What the tokens are for; also the name under which a token answer holds the data source's address. */
  scope: string
}

declare global {
  interface Window {
    settingsMobileCommon: HalveeSettings
  }
}

/** What is kept of a sign-in: for the window's life, and on the device beyond it. Empty members are left out. */
interface HalveeData {
  accessToken?: string | undefined
  /** In milliseconds since 1970. */
  expire?: number | undefined
  refreshToken?: string | undefined
  dataSourceUri?: string | undefined
}

interface TokenAnswer {
  access_token?: string
  expires_in?: number | string
  refresh_token?: string
  datasource_uris?: Record<string, string>
}

/** Given out where no token can be had: a data server refuses it, which sets off what a refusal sets off. */
const invalidToken = 'invalid_access_token_value_to_trigger_unauthorized'

/** A token counts as expired this many seconds early. */
const safetyMargin = 120

/** One look-up at a time serves everybody who asks meanwhile. */
const waiting: ((accessToken: string) => void)[] = []
let isLookingUp = false

export const halvee = {
  /** Calls back with a valid access token, or with one that every server refuses. */
  getAccessToken(fnCallback: (accessToken: string) => void): void {
    waiting.push(fnCallback)
    if (isLookingUp) return
    isLookingUp = true
    if (held('accessToken')) {
      serve(validToken())
      return
    }
    readRecord(
      record => {
        // A sign-in may have come first.
        if (record.accessToken && !held('accessToken')) hold(record)
        serve(validToken())
      },
      () => serve(invalidToken),
    )
  },

  getDatasourceUri(): string | null {
    return held('dataSourceUri')
  },

  setTokens(accessToken?: string, expireInSeconds = 0, refreshToken?: string, dataSourceUri?: string): void {
    if (!accessToken || !dataSourceUri) return
    const expire = Date.now() + (expireInSeconds - safetyMargin) * 1000
    const data = checkHalveeData({ accessToken, expire, refreshToken, dataSourceUri })
    writeRecord(data)
    hold(data)
  },

  submitCredentials(username: string, password: string, onSuccess?: () => void, onFailure?: () => void): void {
    const { scope } = window.settingsMobileCommon
    const authorization = `Basic ${toBase64(`${username}:${password}`)}`
    const answer = requestTokens({ grant_type: 'password', scope }, authorization)
    // Without the data source's address nothing is stored, and nobody is signed in.
    if (answer?.access_token && answer.datasource_uris?.[scope]) {
      keep(answer)
      serve(answer.access_token)
      onSuccess?.()
      return
    }
    serve(invalidToken)
    halvee.onUnauthorized()
    onFailure?.()
  },

  /** Sends the user to the service's own page for signing in. */
  submitAuthForm(): void {
    const { halveeUri, clientId, redirectUri, redirectUriApp, scope } = window.settingsMobileCommon
    const address = `${halveeUri}/rest/auth`
    const fields = { response_type: 'token', client_id: clientId, redirect_uri: redirectUri, scope }
    if (isAppClientType()) {
      const query = new URLSearchParams({ ...fields, redirect_uri: redirectUriApp, access_type: 'offline' })
      bridge()!.openInBrowser(`${address}?${query}`)
    } else (document.forms.namedItem('authForm') ?? newAuthForm(address, fields)).submit()
  },

  onUnauthorized(): void {
    halvee.afterUnauthorized()
    const token = held('refreshToken') ?? held('accessToken')
    hold({})
    removeRecord()
    if (!token) return
    const { halveeUri } = window.settingsMobileCommon
    send({ method: 'POST', url: `${halveeUri}/rest/token/revoke`, body: new URLSearchParams({ token }) }, () => {})
  },

  /** For an app to replace. */
  afterUnauthorized(): void {},
}

/** The token that is held, if it has time left, or else a refreshed one. */
function validToken(): string {
  const accessToken = held('accessToken')
  if (accessToken && Date.now() < Number(held('expire'))) return accessToken
  const refreshToken = held('refreshToken')
  const answer = refreshToken ? requestTokens({ grant_type: 'refresh_token', refresh_token: refreshToken }) : undefined
  if (!answer?.access_token) return invalidToken
  keep(answer)
  return answer.access_token
}

/** Whoever asked last is served first. */
function serve(accessToken: string): void {
  isLookingUp = false
  for (let callback = waiting.pop(); callback; callback = waiting.pop()) callback(accessToken)
}

/** Waits for the answer, as its callers do; undefined when there are no tokens in it. */
function requestTokens(fields: Record<string, string>, authorization?: string): TokenAnswer | undefined {
  const { halveeUri, clientId, redirectUri, redirectUriApp } = window.settingsMobileCommon
  const request = new XMLHttpRequest()
  request.open('POST', `${halveeUri}/rest/token`, false)
  if (authorization) request.setRequestHeader('Authorization', authorization)
  const redirect_uri = isAppClientType() ? redirectUriApp : redirectUri
  try {
    request.send(new URLSearchParams({ ...fields, client_id: clientId, redirect_uri }))
    const answer = JSON.parse(request.responseText)
    return isSuccess(request.status) && !answer.error ? answer : undefined
  } catch {
    return undefined
  }
}

function keep({ access_token, expires_in, refresh_token, datasource_uris }: TokenAnswer): void {
  const { scope } = window.settingsMobileCommon
  halvee.setTokens(access_token, Number.parseInt(String(expires_in), 10), refresh_token, datasource_uris?.[scope])
}

function toBase64(text: string): string {
  return btoa(String.fromCharCode(...new TextEncoder().encode(text)))
}

function newAuthForm(address: string, fields: Record<string, string>): HTMLFormElement {
  const form = document.createElement('form')
  Object.assign(form, { id: 'authForm', method: 'get', action: address, hidden: true })
  for (const [name, value] of Object.entries(fields)) {
    form.append(Object.assign(document.createElement('input'), { type: 'hidden', name, value }))
  }
  document.body.append(form)
  return form
}

// What the window holds until it closes.

const members = {
  accessToken: 'HalveeAccessToken',
  expire: 'HalveeExpire',
  refreshToken: 'HalveeRefreshToken',
  dataSourceUri: 'HalveeDataSourceUri',
} as const

const nameOf = (member: keyof HalveeData) => window.settingsMobileCommon.clientNameCamelCase + members[member]

const held = (member: keyof HalveeData) => sessionStorage.getItem(nameOf(member))

function hold(data: HalveeData): void {
  for (const member of Object.keys(members) as (keyof HalveeData)[]) {
    if (data[member]) sessionStorage.setItem(nameOf(member), String(data[member]))
    else sessionStorage.removeItem(nameOf(member))
  }
}

// What outlives the window: a file in the app, an entry of the browser's storage on the desktop.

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
  const readFile = (file: Blob) => {
    file
      .text()
      .catch(() => {
        console.error('Error reading Halvee file!!')
        return null
      })
      .then(text => onRecord(parseRecord(text)))
  }
  device.getFile(recordFile(), readFile, error => {
    showFileError(error)
    onFailure()
  })
}

function removeRecord(): void {
  const device = bridge()
  if (device) device.removeFile(recordFile(), () => {}, showFileError)
  else localStorage.removeItem(recordKey())
}

function parseRecord(text: string | null): HalveeData {
  try {
    return checkHalveeData(JSON.parse(text || '{}'))
  } catch {
    return {}
  }
}

function checkHalveeData(data: HalveeData | null): HalveeData {
  return Object.fromEntries(Object.entries(data ?? {}).filter(([, value]) => value))
}

function showFileError(error: unknown): void {
  const code = (error as { code?: unknown } | null)?.code ?? error
  alert(`The device's file system failed: ${code}`)
}
