/**
 * Stores the user's remembered credentials in the device's secure store, the only place where the app stores a
 * password. Results never fail: they are null if the store isn't available, the entry doesn't exist or the device
 * reports an error.
 */
import { deferred, type Result, successfulResult } from '../core/deferred.ts'
import { bridge, type SecureStore } from '../platform/bridge.ts'

type StorageResult = Result<string | null, never>

export interface SecureStorage {
  /** The device's store. Undefined before the first `initSecureStorage`, null if there is no bridge. */
  ss?: SecureStore | null
  /** Whether the device has finished opening the store, successfully or not. */
  initialized: boolean
  /** Whether the device has opened the store successfully. */
  isSecure: boolean
  /**
   * Before the first `initSecureStorage`, `get`, `set` and `remove` only call that function, and return null instead of
   * a result.
   */
  get(key: string): StorageResult | null
  set(key: string, value: string): StorageResult | null
  remove(key: string): StorageResult | null
}

const secureStorageKeys = { SERIALIZED_CREDENTIALS: 'serializedCredentials' } as const

/** The current storage. `initSecureStorage` replaces this object, so don't keep a reference to it. */
export let secureStorage: SecureStorage = createUnopenedStorage()

/** Opens the device's secure store if it isn't open yet, then calls back. Without a bridge, it never calls back. */
export function initSecureStorage(onComplete?: (storage: SecureStorage) => void): void {
  if (getOpenDeviceStore(secureStorage)) {
    onComplete?.(secureStorage)
    return
  }
  const newStorage = createStorage()
  secureStorage = newStorage
  const newDeviceStore = openDeviceStore(isSecure => {
    // Another call may have replaced `secureStorage` meanwhile, so this updates the current object.
    Object.assign(secureStorage, { initialized: true, isSecure })
    onComplete?.(secureStorage)
  })
  newStorage.ss = newDeviceStore
}

/** Returns the device's store if the device has opened it successfully. */
function getOpenDeviceStore(storage: SecureStorage): SecureStore | null | undefined {
  return storage.isSecure ? storage.ss : undefined
}

/** Opens the device's store, and calls back when that has succeeded or failed. Returns null if there is no bridge. */
function openDeviceStore(onEnd: (isOpen: boolean) => void): SecureStore | null {
  const onOpened = () => {
    console.info('The secure store is ready.')
    onEnd(true)
  }
  const onFailure = (error: unknown) => {
    console.warn('The secure store is not available.', error)
    onEnd(false)
  }
  return bridge()?.openSecureStore('roomvio', onOpened, onFailure) ?? null
}

/** Reads the remembered credentials as soon as the store is open. */
export function readStoredCredentials(): StorageResult {
  return whenOpen(storage => storage.get(secureStorageKeys.SERIALIZED_CREDENTIALS))
}

/** Writes the credentials as soon as the store is open. The result doesn't wait for the device to finish writing. */
export function storeCredentials(credentials: string): Result<unknown> {
  return whenOpen(storage => {
    storage.set(secureStorageKeys.SERIALIZED_CREDENTIALS, credentials)
    return successfulResult(null)
  })
}

/** The latest deletion of the remembered credentials. It has already settled if the device isn't deleting them. */
export let credentialsDeletion: StorageResult = successfulResult(null)

/** Deletes the remembered credentials as soon as the store is open. The result waits for the deletion. */
export function deleteStoredCredentials(): StorageResult {
  credentialsDeletion = whenOpen(storage => storage.remove(secureStorageKeys.SERIALIZED_CREDENTIALS))
  return credentialsDeletion
}

/** If the device hasn't responded after this many milliseconds, the result is null. */
const deviceTimeout = 3000

/** Opens the store if necessary, then calls `accessStorage` and returns its result. */
function whenOpen(accessStorage: (storage: SecureStorage) => StorageResult | null): StorageResult {
  if (!bridge()) return successfulResult(null)
  const { result, succeed } = deferred<string | null, never>()
  setTimeout(() => succeed(null), deviceTimeout)
  initSecureStorage(storage => accessStorage(storage)?.done(succeed))
  return result
}

/** Creates the storage that is used before the first `initSecureStorage`. Its methods only open the device's store. */
function createUnopenedStorage(): SecureStorage {
  const openStorage = () => {
    initSecureStorage()
    return null
  }
  return { initialized: false, isSecure: false, get: openStorage, set: openStorage, remove: openStorage }
}

type DeviceCall = (store: SecureStore, onSuccess: (value: string) => void, onFailure: (error: unknown) => void) => void

/** Creates a storage that reads and writes the device's store. While `isSecure` is false, all its results are null. */
function createStorage(): SecureStorage {
  const storage: SecureStorage = {
    initialized: false,
    isSecure: false,
    get(key) {
      const read: DeviceCall = (store, onSuccess, onFailure) => store.get(onSuccess, onFailure, key)
      return callDeviceStore(storage, read, `read ${key}`)
    },
    set(key, value) {
      const write: DeviceCall = (store, onSuccess, onFailure) => store.set(onSuccess, onFailure, key, value)
      return callDeviceStore(storage, write, `write ${key}`)
    },
    remove(key) {
      const remove: DeviceCall = (store, onSuccess, onFailure) => store.remove(onSuccess, onFailure, key)
      return callDeviceStore(storage, remove, `delete ${key}`).done(deletedKey => {
        if (deletedKey !== null) console.info(`The secure store has deleted ${deletedKey}.`)
      })
    },
  }
  return storage
}

/** `description` says what the call does. If the call fails, the console shows it. */
function callDeviceStore(storage: SecureStorage, call: DeviceCall, description: string): StorageResult {
  const deviceStore = getOpenDeviceStore(storage)
  if (!deviceStore) return successfulResult(null)
  const { result, succeed } = deferred<string | null, never>()
  const onFailure = (error: unknown) => {
    console.warn(`The secure store could not ${description}.`, error)
    succeed(null)
  }
  call(deviceStore, succeed, onFailure)
  return result
}
