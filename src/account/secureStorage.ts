/**
 * Keeps the user's remembered credentials in the device's secure store, the only place where the app keeps a password.
 * Every outcome is an answer: null stands for a store that is not secure, for a missing entry and for a failure alike.
 */
import { deferred, type Result, succeeded } from '../core/deferred.ts'
import { bridge, type SecureStore } from '../platform/bridge.ts'

type Answer = Result<string | null>

export interface SecureStorage {
  /** The device's store: null without a bridge, absent before the first set-up. */
  ss?: SecureStore | null
  /** The device has reported on the set-up, whatever the outcome. */
  initialized: boolean
  /** The device has reported a successful set-up. */
  isSecure: boolean
  /** Before the first set-up these three start it and answer a bare null: what they were asked for is not done. */
  get(key: string): Answer | null
  set(key: string, value: string): Answer | null
  remove(key: string): Answer | null
}

export const secureStorageKeys = { SERIALIZED_CREDENTIALS: 'serializedCredentials' } as const

/** The current wrapper; a set-up replaces it. */
export let secureStorage: SecureStorage = notSetUp()

/** Sets the store up. Without a bridge nothing reports, and `fnOnComplete` is never called. */
export function initSecureStorage(fnOnComplete?: (storage: SecureStorage) => void): void {
  if (secureStorage.ss && secureStorage.isSecure) {
    fnOnComplete?.(secureStorage)
    return
  }
  const report = (isSecure: boolean) => {
    // Another set-up may have replaced the wrapper since: the device's word holds for the one in use.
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

/** The remembered credentials, or null. Waits until the store is set up. */
export function rememberedCredentials(): Answer {
  return whenSetUp(storage => storage.get(secureStorageKeys.SERIALIZED_CREDENTIALS))
}

/** Hands the credentials to the store. Waits until it is set up, or the write would be lost, but not for its answer. */
export function rememberCredentials(credentials: string): Result<unknown> {
  return whenSetUp(storage => {
    storage.set(secureStorageKeys.SERIALIZED_CREDENTIALS, credentials)
    return succeeded(null)
  })
}

/** Deletes the remembered credentials. Waits until the store is set up, and for the deletion. */
export function forgetCredentials(): Answer {
  return whenSetUp(storage => storage.remove(secureStorageKeys.SERIALIZED_CREDENTIALS))
}

/** A device that never reports must not keep the user waiting. */
const patience = 3000

function whenSetUp(work: (storage: SecureStorage) => Answer | null): Answer {
  if (!bridge()) return succeeded(null)
  const answer = deferred<string | null>()
  setTimeout(() => answer.succeed(null), patience)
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
