/**
 * The client of Vorhold, the service that signs users in. It stores the user's token and fetches the user's record. It
 * never opens another page: the launcher, the sign-in page and the app shell do that, depending on its results.
 */
import { chainResult, deferred, mapResult, type Result, successfulResult } from '../core/deferred.ts'
import { buildSettings } from '../platform/buildSettings.ts'
import { isSuccess, responseTimeout, withoutCache } from '../platform/http.ts'
import { deleteStoredCredentials, readStoredCredentials, storeCredentials } from './secureStorage.ts'
import { parseTokenUser, type TokenUser } from './tokenUser.ts'

export type { TokenUser } from './tokenUser.ts'

/** The server's response to a request. The status is 0 if there was none. */
export interface VorholdResponse {
  status: number
  statusText: string
  responseText: string
}

/** The organisation's own Vorhold server, as returned by the central server. Unknown fields are stored unchanged. */
export interface ServerConnection {
  vorholdUrl: string
  [field: string]: unknown
}

const settings = {
  /** `loginPageUrl` and `applicationIndexUrl` are relative to the launcher. */
  loginPageUrl: 'vorhold/login.html',
  applicationIndexUrl: 'v<APPVERSION>/index.html',
  serverConnectionLoginUrl: `${buildSettings.vorholdHost}/rest/vorhold/v1/serverconnection/login`,
  authenticationUrl: '/authenticate',
  validationUrl: '/token/validate',
  tokenUserUrl: '/token/user',
  revokeTokenUrl: '/token',
  applicationId: Number.parseInt(buildSettings.applicationId, 10),
  /** The app's name at Vorhold. A user's record lists the app's permissions and its generation under this name. */
  applicationType: `${buildSettings.makerDomain}.roomvio`,
  authorisationSuccessRedirectUri: `${buildSettings.externalHost}/roomvio/index.html`,
  authorisationFailureRedirectUri: `${buildSettings.externalHost}/roomvio/vorhold/login.html?failedAttempt=true`,
  validApplicationVersions: ['1_5', '1_6', '1_7', '1_17', '1_18', '1_23', '1_26', '1_30', '2_6'],
}

const userInfoType = { APPLICATION_VERSION: 0, DATASOURCE_URI: 1 } as const

/** Don't remove the word "undefined": devices have stored the tokens of signed-in users under keys with this prefix. */
const storageKeyPrefix = `${buildSettings.makerDomain}.appundefined`

const storedServerConnection = localStorageItem('serverConnection')
const storedTokenId = localStorageItem('tokenId')

export const vorhold = {
  settings,
  userInfoType,

  /** The signed-in user, if `currentUser` has succeeded. */
  _currentUser: undefined as TokenUser | undefined,
  _currentUserDeferred: undefined as Result<TokenUser, VorholdResponse> | undefined,

  /** Signs in with the serialised fields of the sign-in form, and stores the token. */
  authenticate(serializedCredentials: string, onSuccess?: (tokenId: string) => void, onFailure?: () => void): void {
    const storedConnection = vorhold.getServerConnection()
    if (storedConnection) {
      const onRefused = () => retryAtNewServer(storedConnection, serializedCredentials, onSuccess, onFailure)
      signInAt(storedConnection, serializedCredentials, onSuccess, onRefused)
      return
    }
    const signIn = (connection: ServerConnection) => signInAt(connection, serializedCredentials, onSuccess, onFailure)
    vorhold.requestServerConnection(serializedCredentials, signIn, onFailure)
  },

  /** Calls back with the stored server connection. If there is none, gets it from the central server and stores it. */
  requestServerConnection(
    serializedCredentials: string,
    onSuccess?: (connection: ServerConnection) => void,
    onFailure?: () => void,
  ): void {
    const storedConnection = vorhold.getServerConnection()
    if (storedConnection) {
      onSuccess?.(storedConnection)
      return
    }
    requestConnectionFromCentralServer(
      serializedCredentials,
      connection => {
        vorhold.setServerConnection(connection)
        onSuccess?.(connection)
      },
      onFailure,
    )
  },

  getServerConnection(): ServerConnection | undefined {
    return parseServerConnection(storedServerConnection.read() ?? '')
  },

  setServerConnection(connection: ServerConnection | undefined): void {
    if (connection) storedServerConnection.write(JSON.stringify(connection))
    else vorhold.removeServerConnection()
  },

  removeServerConnection(): void {
    storedServerConnection.remove()
  },

  getCurrentTokenId(): string | null {
    return storedTokenId.read()
  },

  setCurrentTokenId(tokenId: string): void {
    storedTokenId.write(tokenId)
  },

  removeCurrentTokenId(): void {
    storedTokenId.remove()
  },

  /** Fetches the signed-in user. Later calls return the same result, even a failure, until `onNotAuthorized` runs. */
  currentUser(): Result<TokenUser, VorholdResponse> {
    if (vorhold._currentUserDeferred) return vorhold._currentUserDeferred
    const { result, succeed, fail } = deferred<TokenUser, VorholdResponse>()
    vorhold._currentUserDeferred = result
    sendRequestAsUser('GET', settings.tokenUserUrl, response => {
      // `onNotAuthorized` removes the stored result when the user logs out.
      const hasLoggedOut = vorhold._currentUserDeferred !== result
      if (hasLoggedOut) {
        fail(response)
        return
      }
      const user = parseUserResponse(response)
      if (user) {
        vorhold._currentUser = user
        succeed(user)
        return
      }
      fail(response)
      if (response.status === 401) deleteUserData()
    })
    return result
  },

  /** Checks whether the server accepts the stored token. If it doesn't, the result fails, but no data is deleted. */
  validateAuthentication(): Result<void, VorholdResponse> {
    const { result, succeed, fail } = deferred<void, VorholdResponse>()
    const isSignedIn = vorhold.getServerConnection() && vorhold.getCurrentTokenId()
    if (!isSignedIn) {
      fail({ status: 401, statusText: 'Nobody is signed in', responseText: '' })
      return result
    }
    sendRequestAsUser('GET', settings.validationUrl, response => {
      if (isSuccess(response.status)) succeed()
      else fail(response)
    })
    return result
  },

  /**
   * Revokes the token on the server. Deletes the remembered credentials immediately, and the user's other data on this
   * device when the server has confirmed that the token is invalid.
   *
   * Don't leave the page before the result has settled: the device may still be deleting the remembered credentials,
   * with which the launcher would sign the user in again.
   */
  revokeCurrentUserToken(): Result<void, VorholdResponse> {
    const credentialsDeletion = deleteStoredCredentials()
    const hasLoggedOutInOtherTab = !vorhold.getServerConnection()
    if (hasLoggedOutInOtherTab) {
      deleteUserData()
      return mapResult(credentialsDeletion, () => undefined)
    }
    const { result, succeed, fail } = deferred<void, VorholdResponse>()
    const revokedTokenId = vorhold.getCurrentTokenId()
    sendRequestAsUser('DELETE', settings.revokeTokenUrl, response => {
      if (isSuccess(response.status)) {
        deleteUserDataOfToken(revokedTokenId)
        succeed()
        return
      }
      fail(response)
      const wasAlreadyInvalid = response.status === 401
      if (wasAlreadyInvalid) deleteUserDataOfToken(revokedTokenId)
    })
    return chainResult(credentialsDeletion, () => result)
  },

  /**
   * Deletes the user's token, server connection and record from this device, but not the remembered credentials: the
   * launcher uses them to sign the user in again. The caller decides which page to open next.
   */
  onNotAuthorized(): void {
    vorhold._currentUserDeferred = undefined
    vorhold._currentUser = undefined
    vorhold.removeCurrentTokenId()
    vorhold.removeServerConnection()
  },

  /**
   * Returns the version of the app that the organisation uses, or the URL of the data source of the type `infoOption`.
   */
  getUserInfo(tokenUser: TokenUser, infoType: number, infoOption?: string): string | undefined {
    const { applications, dataSources } = tokenUser.organisationSystemSettings
    if (infoType === userInfoType.APPLICATION_VERSION)
      return findByType(applications, settings.applicationType)?.version
    if (infoType === userInfoType.DATASOURCE_URI) return findByType(dataSources, infoOption)?.uri
    return undefined
  },
}

/** Returns whether the stored token, which may be a new one, belongs to the user for whom the page was loaded. */
export function isUserStillSignedIn(): Result<boolean, never> {
  if (!vorhold.getCurrentTokenId()) return successfulResult(false)
  const { result, succeed } = deferred<boolean, never>()
  sendRequestAsUser('GET', settings.tokenUserUrl, response => {
    succeed(parseUserResponse(response)?.userEmail === vorhold._currentUser?.userEmail)
  })
  return result
}

/** Deletes the user's data from this device. Scripts find this function as `vorhold.onNotAuthorized`. */
export function deleteUserData(): void {
  vorhold.onNotAuthorized()
}

/** Deletes the user's data, unless another user has signed in meanwhile and has another token. */
function deleteUserDataOfToken(tokenId: string | null): void {
  if (vorhold.getCurrentTokenId() === tokenId) deleteUserData()
}

function requestConnectionFromCentralServer(
  serializedCredentials: string,
  onSuccess: (connection: ServerConnection) => void,
  onFailure?: () => void,
): void {
  sendRequest('POST', settings.serverConnectionLoginUrl, createFormRequest(serializedCredentials), response => {
    const connection = isSuccess(response.status) ? parseServerConnection(response.responseText) : undefined
    if (connection) onSuccess(connection)
    else onFailure?.()
  })
}

function signInAt(
  { vorholdUrl }: ServerConnection,
  serializedCredentials: string,
  onSuccess?: (tokenId: string) => void,
  onFailure?: () => void,
): void {
  sendRequest('POST', vorholdUrl + settings.authenticationUrl, createFormRequest(serializedCredentials), response => {
    const tokenId = response.responseText
    if (!isSuccess(response.status) || tokenId === '') return onFailure?.()
    vorhold.setCurrentTokenId(tokenId)
    // If the browser's storage is blocked or full, the next page wouldn't find the token.
    const isTokenStored = vorhold.getCurrentTokenId() === tokenId
    if (!isTokenStored) return onFailure?.()
    updateRememberedCredentials(serializedCredentials).done(() => onSuccess?.(tokenId))
  })
}

/**
 * Repeats a sign-in that the stored server has refused. The stored connection may be outdated or belong to another
 * organisation. This function requests the current connection from the central server, and signs in again if its URL is
 * different.
 */
function retryAtNewServer(
  storedConnection: ServerConnection,
  serializedCredentials: string,
  onSuccess?: (tokenId: string) => void,
  onFailure?: () => void,
): void {
  const onConnection = (newConnection: ServerConnection) => {
    const isSameServer = newConnection.vorholdUrl === storedConnection.vorholdUrl
    if (isSameServer) return onFailure?.()
    const onSignedIn = (tokenId: string) => {
      vorhold.setServerConnection(newConnection)
      onSuccess?.(tokenId)
    }
    signInAt(newConnection, serializedCredentials, onSignedIn, onFailure)
  }
  requestConnectionFromCentralServer(serializedCredentials, onConnection, onFailure)
}

/**
 * Stores the credentials if the user has ticked "Remember my password" in the sign-in form. Without the tick, earlier
 * credentials are only kept if they belong to the same user.
 */
function updateRememberedCredentials(serializedCredentials: string): Result<unknown> {
  if (wantsToBeRemembered(serializedCredentials)) return storeCredentials(serializedCredentials)
  return deleteOtherUsersCredentials(serializedCredentials)
}

function wantsToBeRemembered(serializedCredentials: string): boolean {
  return serializedCredentials.split('&').some(pair => pair.includes('remember') && /^[^=]*=on$/.test(pair))
}

/**
 * Deletes the remembered credentials if they belong to another user. The launcher would otherwise sign that user in.
 */
function deleteOtherUsersCredentials(serializedCredentials: string): Result<unknown> {
  return chainResult(readStoredCredentials(), rememberedCredentials => {
    const isOtherUser =
      rememberedCredentials !== null && emailOf(rememberedCredentials) !== emailOf(serializedCredentials)
    return isOtherUser ? deleteStoredCredentials() : successfulResult(null)
  })
}

const emailOf = (serializedCredentials: string) =>
  new URLSearchParams(serializedCredentials).get('vorhold_useremail')?.toLowerCase()

/** Creates a request with the credentials as form data, in which a space is "+" instead of "%20". */
function createFormRequest(serializedCredentials: string): RequestInit {
  return {
    headers: { 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' },
    body: serializedCredentials.replaceAll('%20', '+'),
  }
}

/** Sends a request with the user's token to the organisation's Vorhold server. */
function sendRequestAsUser(method: 'GET' | 'DELETE', path: string, onEnd: (response: VorholdResponse) => void): void {
  const connection = vorhold.getServerConnection()
  if (!connection) {
    onEnd(noResponse)
    return
  }
  const url = connection.vorholdUrl + path
  const headers = {
    'Content-Type': 'application/json',
    tdAppId: String(settings.applicationId),
    tdTokenId: String(vorhold.getCurrentTokenId()),
  }
  if (method === 'GET') sendRequest(method, withoutCache(url), { headers }, onEnd)
  // The user may leave the page right after the token is revoked. With `keepalive`, the browser still sends the
  // request.
  else sendRequest(method, url, { headers, keepalive: true }, onEnd)
}

const noResponse: VorholdResponse = { status: 0, statusText: '', responseText: '' }

function sendRequest(
  method: string,
  url: string,
  request: RequestInit,
  onEnd: (response: VorholdResponse) => void,
): void {
  const signal = AbortSignal.timeout(responseTimeout)
  fetch(url, { method, credentials: 'omit', signal, ...request })
    .then(async response => {
      const { status, statusText } = response
      return { status, statusText, responseText: await response.text() }
    })
    .catch(() => noResponse)
    .then(onEnd)
}

function parseUserResponse({ status, responseText }: VorholdResponse): TokenUser | undefined {
  return isSuccess(status) ? tryOrUndefined(() => parseTokenUser(responseText)) : undefined
}

function parseServerConnection(text: string): ServerConnection | undefined {
  const connection = tryOrUndefined(() => JSON.parse(text))
  return typeof connection?.vorholdUrl === 'string' ? connection : undefined
}

/** Finds an entry by its type. The server stores the settings as free text, so `list` may be any JSON value. */
function findByType<Entry extends { type: string }>(
  list: Entry[] | null | undefined,
  type?: string,
): Entry | undefined {
  return Array.isArray(list) ? list.find(entry => entry?.type === type) : undefined
}

/** Returns functions for an entry in `localStorage`. They don't throw if the storage is blocked or full. */
function localStorageItem(name: string) {
  const key = `${storageKeyPrefix}.${name}`
  return {
    read: () => tryOrUndefined(() => localStorage.getItem(key)) ?? null,
    write: (text: string) => tryOrUndefined(() => localStorage.setItem(key, text)),
    remove: () => tryOrUndefined(() => localStorage.removeItem(key)),
  }
}

function tryOrUndefined<Value>(getValue: () => Value): Value | undefined {
  try {
    return getValue()
  } catch {
    return undefined
  }
}
