/**
 * The one object through which the app signs in, keeps its token and learns who the user is. It never moves the user
 * between pages: the launcher, the sign-in page and the app shell do that from its answers.
 */
import { after, deferred, type Result, succeeded } from '../core/deferred.ts'
import { built } from '../platform/built.ts'
import { isSuccess, longestSilence, withoutCache } from '../platform/http.ts'
import {
  forgetCredentials,
  rememberCredentials,
  rememberedCredentials,
  secureStorage,
  secureStorageKeys,
} from './secureStorage.ts'
import { parseTokenUser, type TokenUser } from './tokenUser.ts'

export type { TokenUser } from './tokenUser.ts'

/** What became of a request; the status is 0 when no answer came. */
export interface Answer {
  status: number
  statusText: string
  responseText: string
}

/** Where the organisation's own Vorhold server lives, as the central one tells; further fields are kept as they are. */
export interface ServerConnection {
  vorholdUrl: string
  [field: string]: unknown
}

const settings = {
  /** Relative to the launcher, as is the next one. */
  loginPageUrl: 'vorhold/login.html',
  applicationIndexUrl: 'v<APPVERSION>/index.html',
  serverConnectionLoginUrl: `${built.vorholdHost}/rest/vorhold/v1/serverconnection/login`,
  authenticationUrl: '/authenticate',
  validationUrl: '/token/validate',
  tokenUserUrl: '/token/user',
  revokeTokenUrl: '/token',
  applicationId: Number.parseInt(built.applicationId, 10),
  /** The app as the service names it, where it grants rights and tells the app's version. */
  applicationType: `${built.makerDomain}.roomvio`,
  authorisationSuccessRedirectUri: `${built.externalHost}/roomvio/index.html`,
  authorisationFailureRedirectUri: `${built.externalHost}/roomvio/vorhold/login.html?failedAttempt=true`,
  validApplicationVersions: ['1_5', '1_6', '1_7', '1_17', '1_18', '1_23', '1_26', '1_30', '2_6'],
}

const userInfoType = { APPLICATION_VERSION: 0, DATASOURCE_URI: 1 } as const

const storedServerConnection = storedItem('serverConnection')
const storedTokenId = storedItem('tokenId')

export const vorhold = {
  settings,
  userInfoType,

  /** The signed-in user, once a fetch has succeeded. */
  _currentUser: undefined as TokenUser | undefined,
  _currentUserDeferred: undefined as Result<TokenUser, Answer> | undefined,

  /** Signs in with the sign-in form's text and keeps the token. */
  authenticate(serializedCredentials: string, onSuccess?: (tokenId: string) => void, onFailure?: () => void): void {
    const stored = vorhold.getServerConnection()
    const onRefused = stored ? () => signInWhereMoved(stored, serializedCredentials, onSuccess, onFailure) : onFailure
    vorhold.requestServerConnection(
      serializedCredentials,
      connection => signInAt(connection, serializedCredentials, onSuccess, onRefused),
      onFailure,
    )
  },

  /** Answers the stored server record, or asks the central server for it and stores it. */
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

  /** The signed-in user: fetched once for each page, then answered from memory, a failure too. */
  currentUser(): Result<TokenUser, Answer> {
    if (vorhold._currentUserDeferred) return vorhold._currentUserDeferred
    const fetched = deferred<TokenUser, Answer>()
    vorhold._currentUserDeferred = fetched.result
    askAsUser('GET', settings.tokenUserUrl, answer => {
      // The user may have been forgotten while the request was on its way: a late answer must not bring them back.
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

  /** Succeeds when the server accepts the stored token; forgets nothing when it does not. */
  validateAuthentication(): Result<void, Answer> {
    const validation = deferred<void, Answer>()
    if (!vorhold.getServerConnection() || !vorhold.getCurrentTokenId()) {
      validation.fail({ status: 401, statusText: 'Nobody is signed in', responseText: '' })
    } else {
      askAsUser('GET', settings.validationUrl, answer =>
        isSuccess(answer.status) ? validation.succeed() : validation.fail(answer),
      )
    }
    return validation.result
  },

  /** Revokes the token and forgets the user; the remembered credentials go first, whatever the server answers. */
  revokeCurrentUserToken(): Result<void, Answer> {
    const revocation = deferred<void, Answer>()
    const tokenId = vorhold.getCurrentTokenId()
    const forget = () => {
      // Somebody else may have signed in before a late answer.
      if (vorhold.getCurrentTokenId() === tokenId) vorhold.onNotAuthorized()
    }
    const onRevoked = () => {
      forget()
      revocation.succeed()
    }
    forgetCredentials()
    // The user may have logged out in another tab.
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

  /** Forgets everything about the user. Where the user goes next is the caller's affair. */
  onNotAuthorized(): void {
    vorhold._currentUserDeferred = undefined
    vorhold._currentUser = undefined
    vorhold.removeCurrentTokenId()
    vorhold.removeServerConnection()
    secureStorage.remove(secureStorageKeys.SERIALIZED_CREDENTIALS)
  },

  /** Looks up the organisation's generation of the app, or the address of the data source that `infoOption` names. */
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
    // The pages to come find a token only where the browser keeps it.
    if (vorhold.getCurrentTokenId() !== tokenId) return onFailure?.()
    const keep = asksToBeRemembered(serializedCredentials) ? rememberCredentials : forgetOtherUser
    keep(serializedCredentials).done(() => onSuccess?.(tokenId))
  })
}

/**
 * A stored server record may be outdated, or another organisation's. After a refusal with it the central server is
 * asked once, and only another server than the stored one is worth a second try.
 */
function signInWhereMoved(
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

/** The launcher signs in whoever is remembered, so that may not be the person who was here before. */
function forgetOtherUser(serializedCredentials: string): Result<unknown> {
  return after(rememberedCredentials(), remembered => {
    const isOther = remembered !== null && emailOf(remembered) !== emailOf(serializedCredentials)
    return isOther ? forgetCredentials() : succeeded(null)
  })
}

const emailOf = (serializedCredentials: string) =>
  new URLSearchParams(serializedCredentials).get('vorhold_useremail')?.toLowerCase()

/** The servers read forms, in which a blank is a plus sign; the text that is remembered keeps its "%20". */
function formRequest(serializedCredentials: string): RequestInit {
  return {
    headers: { 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' },
    body: serializedCredentials.replaceAll('%20', '+'),
  }
}

/** Sends a request of the signed-in user to the organisation's Vorhold server. */
function askAsUser(method: 'GET' | 'DELETE', path: string, onEnd: (answer: Answer) => void): void {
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
  // The page may leave at once after a revocation, which has to reach the server all the same.
  else ask(method, url, { headers, keepalive: true }, onEnd)
}

const noAnswer: Answer = { status: 0, statusText: '', responseText: '' }

function ask(method: string, url: string, request: RequestInit, onEnd: (answer: Answer) => void): void {
  const signal = AbortSignal.timeout(longestSilence)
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

/** The organisation's settings are free text at the server, and a list in them may be anything. */
function entryOf<Entry extends { type: string }>(list: Entry[] | null | undefined, type?: string): Entry | undefined {
  return Array.isArray(list) ? list.find(entry => entry?.type === type) : undefined
}

/** An entry of the browser's storage. Where that is blocked or full, nothing is kept, and nothing fails. */
function storedItem(name: string) {
  // Every signed-in device holds its token and record under these names, the word "undefined" included.
  const key = `${built.makerDomain}.appundefined.${name}`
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
