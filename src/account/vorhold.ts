/**
 * The client of Vorhold, the service that signs users in. It stores the user's token and fetches the user's record. It
 * never opens another page: the launcher, the sign-in page and the app shell do that, depending on its results.
 */
import { chainResult, deferred, type Result, successfulResult } from '../core/deferred.ts'
import { buildSettings } from '../platform/buildSettings.ts'
import { isSuccess, responseTimeout, withoutCache } from '../platform/http.ts'
import {
  deleteStoredCredentials,
  readStoredCredentials,
  secureStorage,
  secureStorageKeys,
  storeCredentials,
} from './secureStorage.ts'
import { parseTokenUser, type TokenUser } from './tokenUser.ts'

export type { TokenUser } from './tokenUser.ts'

/** The server's response to a request. The status is 0 if there was none. */
export interface VorholdResponse {
  status: number
  statusText: string
  responseText: string
}

/** The organisation's own Vorhold server, as returned by the central one. Other fields are stored unchanged. */
export interface ServerConnection {
  vorholdUrl: string
  [field: string]: unknown
}

const settings = {
  /** This address and the next one are relative to the launcher. */
  loginPageUrl: 'vorhold/login.html',
  applicationIndexUrl: 'v<APPVERSION>/index.html',
  serverConnectionLoginUrl: `${buildSettings.vorholdHost}/rest/vorhold/v1/serverconnection/login`,
  authenticationUrl: '/authenticate',
  validationUrl: '/token/validate',
  tokenUserUrl: '/token/user',
  revokeTokenUrl: '/token',
  applicationId: Number.parseInt(buildSettings.applicationId, 10),
  /** The app's name at Vorhold. In a user's record, the app's rights and its generation are listed under this name. */
  applicationType: `${buildSettings.makerDomain}.roomvio`,
  authorisationSuccessRedirectUri: `${buildSettings.externalHost}/roomvio/index.html`,
  authorisationFailureRedirectUri: `${buildSettings.externalHost}/roomvio/vorhold/login.html?failedAttempt=true`,
  validApplicationVersions: ['1_5', '1_6', '1_7', '1_17', '1_18', '1_23', '1_26', '1_30', '2_6'],
}

const userInfoType = { APPLICATION_VERSION: 0, DATASOURCE_URI: 1 } as const

const storedServerConnection = storedItem('serverConnection')
const storedTokenId = storedItem('tokenId')

export const vorhold = {
  settings,
  userInfoType,

  /** The signed-in user, if `currentUser` has succeeded. */
  _currentUser: undefined as TokenUser | undefined,
  _currentUserDeferred: undefined as Result<TokenUser, VorholdResponse> | undefined,

  /** Signs in with the serialised fields of the sign-in form, and stores the token. */
  authenticate(serializedCredentials: string, onSuccess?: (tokenId: string) => void, onFailure?: () => void): void {
    const stored = vorhold.getServerConnection()
    const onRefused = stored ? () => retryAtNewServer(stored, serializedCredentials, onSuccess, onFailure) : onFailure
    vorhold.requestServerConnection(
      serializedCredentials,
      connection => signInAt(connection, serializedCredentials, onSuccess, onRefused),
      onFailure,
    )
  },

  /** Calls back with the stored server connection. If there is none, gets it from the central server and stores it. */
  requestServerConnection(
    serializedCredentials: string,
    onSuccess?: (connection: ServerConnection) => void,
    onFailure?: () => void,
  ): void {
    const stored = vorhold.getServerConnection()
    if (stored) {
      onSuccess?.(stored)
      return
    }
    askCentralLogin(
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
    const fetched = deferred<TokenUser, VorholdResponse>()
    vorhold._currentUserDeferred = fetched.result
    askAsUser('GET', settings.tokenUserUrl, answer => {
      // If `onNotAuthorized` has run since the request was sent, this response must not bring the user back.
      const isWanted = vorhold._currentUserDeferred === fetched.result
      const user = isWanted && isSuccess(answer.status) ? attempt(() => parseTokenUser(answer.responseText)) : undefined
      if (user) {
        vorhold._currentUser = user
        fetched.succeed(user)
        return
      }
      fetched.fail(answer)
      if (isWanted && answer.status === 401) vorhold.onNotAuthorized()
    })
    return fetched.result
  },

  /** Succeeds if the server accepts the stored token. Deletes nothing if it doesn't. */
  validateAuthentication(): Result<void, VorholdResponse> {
    const validation = deferred<void, VorholdResponse>()
    if (!vorhold.getServerConnection() || !vorhold.getCurrentTokenId()) {
      validation.fail({ status: 401, statusText: 'Nobody is signed in', responseText: '' })
    } else {
      askAsUser('GET', settings.validationUrl, answer =>
        isSuccess(answer.status) ? validation.succeed() : validation.fail(answer),
      )
    }
    return validation.result
  },

  /**
   * Revokes the token on the server. Deletes the remembered credentials at once, and the user's other data on this
   * device when the server has confirmed that the token is invalid.
   */
  revokeCurrentUserToken(): Result<void, VorholdResponse> {
    const revocation = deferred<void, VorholdResponse>()
    const tokenId = vorhold.getCurrentTokenId()
    const forget = () => {
      // If another user has signed in since the request was sent, their data must stay.
      if (vorhold.getCurrentTokenId() === tokenId) vorhold.onNotAuthorized()
    }
    const onRevoked = () => {
      forget()
      revocation.succeed()
    }
    deleteStoredCredentials()
    // If the user has already logged out in another tab, there is nothing to revoke.
    if (!vorhold.getServerConnection()) onRevoked()
    else {
      askAsUser('DELETE', settings.revokeTokenUrl, answer => {
        if (isSuccess(answer.status)) return onRevoked()
        revocation.fail(answer)
        if (answer.status === 401) forget()
      })
    }
    return revocation.result
  },

  /** Deletes everything that this device has stored about the user. The caller decides which page to open next. */
  onNotAuthorized(): void {
    vorhold._currentUserDeferred = undefined
    vorhold._currentUser = undefined
    vorhold.removeCurrentTokenId()
    vorhold.removeServerConnection()
    secureStorage.remove(secureStorageKeys.SERIALIZED_CREDENTIALS)
  },

  /** Returns the organisation's generation of the app, or the address of the data source whose type is `infoOption`. */
  getUserInfo(tokenUser: TokenUser, infoType: number, infoOption?: string): string | undefined {
    const { applications, dataSources } = tokenUser.organisationSystemSettings
    if (infoType === userInfoType.APPLICATION_VERSION) return entryOf(applications, settings.applicationType)?.version
    if (infoType === userInfoType.DATASOURCE_URI) return entryOf(dataSources, infoOption)?.uri
    return undefined
  },
}

function askCentralLogin(
  serializedCredentials: string,
  onSuccess: (connection: ServerConnection) => void,
  onFailure?: () => void,
): void {
  ask('POST', settings.serverConnectionLoginUrl, formRequest(serializedCredentials), answer => {
    const connection = isSuccess(answer.status) ? parseServerConnection(answer.responseText) : undefined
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
  ask('POST', vorholdUrl + settings.authenticationUrl, formRequest(serializedCredentials), answer => {
    const tokenId = answer.responseText
    if (!isSuccess(answer.status) || tokenId === '') return onFailure?.()
    vorhold.setCurrentTokenId(tokenId)
    // If the browser's storage is blocked or full, the next page wouldn't find the token.
    if (vorhold.getCurrentTokenId() !== tokenId) return onFailure?.()
    const updateRemembered = asksToBeRemembered(serializedCredentials) ? storeCredentials : forgetOtherUser
    updateRemembered(serializedCredentials).done(() => onSuccess?.(tokenId))
  })
}

/**
 * Repeats a sign-in that has failed at the stored server. The stored connection may be outdated or belong to another
 * organisation, so this gets the current one from the central server, and tries again only if its address differs.
 */
function retryAtNewServer(
  stored: ServerConnection,
  serializedCredentials: string,
  onSuccess?: (tokenId: string) => void,
  onFailure?: () => void,
): void {
  askCentralLogin(
    serializedCredentials,
    current => {
      if (current.vorholdUrl === stored.vorholdUrl) return onFailure?.()
      const keepServer = (tokenId: string) => {
        vorhold.setServerConnection(current)
        onSuccess?.(tokenId)
      }
      return signInAt(current, serializedCredentials, keepServer, onFailure)
    },
    onFailure,
  )
}

function asksToBeRemembered(serializedCredentials: string): boolean {
  return serializedCredentials.split('&').some(pair => pair.includes('remember') && /^[^=]*=on$/.test(pair))
}

/** Deletes remembered credentials that belong to another user: the launcher would sign that user in. */
function forgetOtherUser(serializedCredentials: string): Result<unknown> {
  return chainResult(readStoredCredentials(), remembered => {
    const isOther = remembered !== null && emailOf(remembered) !== emailOf(serializedCredentials)
    return isOther ? deleteStoredCredentials() : successfulResult(null)
  })
}

const emailOf = (serializedCredentials: string) =>
  new URLSearchParams(serializedCredentials).get('vorhold_useremail')?.toLowerCase()

/** Returns the credentials as a form request, in which a space is "+". The remembered credentials keep their "%20". */
function formRequest(serializedCredentials: string): RequestInit {
  return {
    headers: { 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' },
    body: serializedCredentials.replaceAll('%20', '+'),
  }
}

/** Sends a request with the user's token to the organisation's Vorhold server. */
function askAsUser(method: 'GET' | 'DELETE', path: string, onEnd: (answer: VorholdResponse) => void): void {
  const connection = vorhold.getServerConnection()
  if (!connection) {
    onEnd(noAnswer)
    return
  }
  const url = connection.vorholdUrl + path
  const headers = {
    'Content-Type': 'application/json',
    tdAppId: String(settings.applicationId),
    tdTokenId: String(vorhold.getCurrentTokenId()),
  }
  if (method === 'GET') ask(method, withoutCache(url), { headers }, onEnd)
  // The page may be left right after a revocation: with `keepalive`, the browser still sends the request.
  else ask(method, url, { headers, keepalive: true }, onEnd)
}

const noAnswer: VorholdResponse = { status: 0, statusText: '', responseText: '' }

function ask(method: string, url: string, request: RequestInit, onEnd: (answer: VorholdResponse) => void): void {
  const signal = AbortSignal.timeout(responseTimeout)
  fetch(url, { method, credentials: 'omit', signal, ...request })
    .then(async response => {
      const { status, statusText } = response
      return { status, statusText, responseText: await response.text() }
    })
    .catch(() => noAnswer)
    .then(onEnd)
}

function parseServerConnection(text: string): ServerConnection | undefined {
  const connection = attempt(() => JSON.parse(text))
  return typeof connection?.vorholdUrl === 'string' ? connection : undefined
}

/** Finds an entry by its type. The server stores the settings as free text, so `list` may be any JSON value. */
function entryOf<Entry extends { type: string }>(list: Entry[] | null | undefined, type?: string): Entry | undefined {
  return Array.isArray(list) ? list.find(entry => entry?.type === type) : undefined
}

/** Accesses an entry in `localStorage`. If the storage is blocked or full, nothing is stored and nothing throws. */
function storedItem(name: string) {
  // The word "undefined" must stay: signed-in devices have their token and server connection under these keys.
  const key = `${buildSettings.makerDomain}.appundefined.${name}`
  return {
    read: () => attempt(() => localStorage.getItem(key)) ?? null,
    write: (text: string) => attempt(() => localStorage.setItem(key, text)),
    remove: () => attempt(() => localStorage.removeItem(key)),
  }
}

function attempt<Value>(work: () => Value): Value | undefined {
  try {
    return work()
  } catch {
    return undefined
  }
}
