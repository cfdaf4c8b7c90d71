/**
 * Stores the user's remembered credentials in the device's secure store, the only place where the app stores a
 * password. Results never fail: they are null if the store isn't available, the entry doesn't exist or the device
 * reports an error.
 */
import { deferred, type Result, successfulResult } from '../core/deferred.ts'
import { bridge, type SecureStore } from '../platform/bridge.ts'

type Answer = Result<string | null>

export interface SecureStorage {
  /** The device's store. Undefined before the first `initSecureStorage`, null if there is no bridge. */
  ss?: SecureStore | null
  /** Whether the device has finished opening the store, successfully or not. */
  initialized: boolean
  /** Whether the device has opened the store successfully. */
  isSecure: boolean
  /** Before the first `initSecureStorage`, these three methods only call it, and return null instead of a result. */
  get(key: string): Answer | null
  set(key: string, value: string): Answer | null
  remove(key: string): Answer | null
}

export const secureStorageKeys = { SERIALIZED_CREDENTIALS: 'serializedCredentials' } as const

/** The current storage. `initSecureStorage` replaces this object, so don't keep a reference to it. */
export let secureStorage: SecureStorage = notSetUp()

/** Opens the device's secure store if it isn't open yet, then calls back. Without a bridge, it never calls back. */
export function initSecureStorage(fnOnComplete?: (storage: SecureStorage) => void): void {
  if (secureStorage.ss && secureStorage.isSecure) {
    fnOnComplete?.(secureStorage)
    return
  }
  const report = (isSecure: boolean) => {
    // Another call may have replaced `secureStorage` meanwhile. Update the object that is in use now.
    Object.assign(secureStorage, { initialized: true, isSecure })
    fnOnComplete?.(secureStorage)
  }
  const store = bridge()?.openSecureStore(
    'roomvio',
    () => {
      console.info('The secure store is ready.')
      report(true)
    },
    error => {
      console.warn('The secure store is not available.', error)
      report(false)
    },
  )
  secureStorage = setUp(store ?? null)
}

/** Reads the remembered credentials as soon as the store is open. */
export function readStoredCredentials(): Answer {
  return whenSetUp(storage => storage.get(secureStorageKeys.SERIALIZED_CREDENTIALS))
}

/**
 * Writes the credentials as soon as the store is open; an earlier write would be lost. The result doesn't wait for the
 * device to finish writing.
 */
export function storeCredentials(credentials: string): Result<unknown> {
  return whenSetUp(storage => {
    storage.set(secureStorageKeys.SERIALIZED_CREDENTIALS, credentials)
    return successfulResult(null)
  })
}

/** Deletes the remembered credentials as soon as the store is open. The result waits for the deletion. */
export function deleteStoredCredentials(): Answer {
  return whenSetUp(storage => storage.remove(secureStorageKeys.SERIALIZED_CREDENTIALS))
}

/** Milliseconds after which a result is null because the device hasn't responded. */
const deviceTimeout = 3000

function whenSetUp(work: (storage: SecureStorage) => Answer | null): Answer {
  if (!bridge()) return successfulResult(null)
  const answer = deferred<string | null>()
  setTimeout(() => answer.succeed(null), deviceTimeout)
  initSecureStorage(storage => work(storage)?.done(answer.succeed))
  return answer.result
}

function notSetUp(): SecureStorage {
  const startSetUp = () => {
    initSecureStorage()
    return null
  }
  return { initialized: false, isSecure: false, get: startSetUp, set: startSetUp, remove: startSetUp }
}

function setUp(store: SecureStore | null): SecureStorage {
  type Work = (store: SecureStore, onSuccess: (value: string) => void, onFailure: (error: unknown) => void) => void

  function ask(action: string, work: Work): Answer {
    const answer = deferred<string | null>()
    const fail = (error: unknown) => {
      console.warn(`The secure store could not ${action}.`, error)
      answer.succeed(null)
    }
    if (store && storage.isSecure) work(store, answer.succeed, fail)
    else answer.succeed(null)
    return answer.result
  }

  const storage: SecureStorage = {
    ss: store,
    initialized: false,
    isSecure: false,
    get: key => ask(`read ${key}`, (store, ...reports) => store.get(...reports, key)),
    set: (key, value) => ask(`write ${key}`, (store, ...reports) => store.set(...reports, key, value)),
    remove: key =>
      ask(`delete ${key}`, (store, ...reports) => store.remove(...reports, key)).done(deleted => {
        if (deleted !== null) console.info(`The secure store has deleted ${deleted}.`)
      }),
  }
  return storage
}
