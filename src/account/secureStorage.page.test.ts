import { afterEach, expect, test, vi } from 'vitest'
import type { Bridge } from '../platform/bridge.ts'
import {
  deleteStoredCredentials,
  initSecureStorage,
  readStoredCredentials,
  secureStorage,
  storeCredentials,
} from './secureStorage.ts'

const key = 'serializedCredentials'

/** Simulates a device that has stored one password. Its callbacks wait until the test calls `runCallbacks`. */
function connectDevice({ hasScreenLock = true } = {}) {
  const entries = new Map([[key, 'the password']])
  const pendingCallbacks: (() => void)[] = []
  const openSecureStore = vi.fn<Bridge['openSecureStore']>((_service, onSuccess, onFailure) => {
    pendingCallbacks.push(() => (hasScreenLock ? onSuccess() : onFailure('no screen lock')))
    return {
      get: (onValue, onMissing, name) => pendingCallbacks.push(() => callBack(entries.get(name), onValue, onMissing)),
      set: (onWritten, _onFailure, name, value) =>
        pendingCallbacks.push(() => onWritten(entries.set(name, value) && name)),
      remove: (onDeleted, onMissing, name) =>
        pendingCallbacks.push(() => callBack(entries.delete(name) ? name : undefined, onDeleted, onMissing)),
    }
  })
  window.bridge = { openSecureStore } as Partial<Bridge> as Bridge
  const runCallbacks = () => {
    while (pendingCallbacks.length > 0) pendingCallbacks.shift()!()
  }
  return { entries, openSecureStore, runCallbacks }
}

function callBack(value: string | undefined, onValue: (value: string) => void, onMissing: (error: unknown) => void) {
  if (value === undefined) onMissing('no such entry')
  else onValue(value)
}

function callbackOf(result: ReturnType<typeof readStoredCredentials> | null) {
  const callback = vi.fn()
  result?.done(callback)
  return callback
}

afterEach(() => {
  delete window.bridge
  vi.useRealTimers()
})

// `secureStorage` keeps its state until the page is closed, so each of these tests depends on those before it.

test('a deletion before the store is open only opens it, and a read finds nothing until it is open', () => {
  const device = connectDevice()
  expect(secureStorage.remove(key)).toBeNull()
  expect(callbackOf(secureStorage.get(key))).toHaveBeenCalledWith(null)
  expect([secureStorage.initialized, device.entries.size]).toEqual([false, 1])
})

test('without a screen lock, each initialisation tries to open the store again, and a read finds nothing', () => {
  const device = connectDevice({ hasScreenLock: false })
  const onComplete = vi.fn()
  initSecureStorage(onComplete)
  device.runCallbacks()
  initSecureStorage(onComplete)
  device.runCallbacks()
  expect(device.openSecureStore).toHaveBeenCalledTimes(2)
  expect(onComplete.mock.lastCall).toMatchObject([{ initialized: true, isSecure: false }])
  expect(callbackOf(secureStorage.get(key))).toHaveBeenCalledWith(null)
})

test('reading the credentials ends after a timeout if the device never responds', () => {
  vi.useFakeTimers()
  connectDevice()
  const onRead = callbackOf(readStoredCredentials())
  expect(onRead).not.toHaveBeenCalled()
  vi.runAllTimers()
  expect(onRead).toHaveBeenCalledExactlyOnceWith(null)
})

test('credentials can be written, read and deleted before the device is ready', () => {
  const device = connectDevice()
  const onStored = vi.fn()
  storeCredentials('the new password').done(onStored)
  const [onRead, onDeleted] = [callbackOf(readStoredCredentials()), callbackOf(deleteStoredCredentials())]
  expect([onStored.mock.lastCall, onRead.mock.lastCall]).toEqual([undefined, undefined])
  device.runCallbacks()
  expect(onStored).toHaveBeenCalledOnce()
  expect([onRead.mock.lastCall, onDeleted.mock.lastCall]).toEqual([['the new password'], [key]])
  expect(device.entries.size).toBe(0)
  const openCount = device.openSecureStore.mock.calls.length
  const onComplete = vi.fn()
  initSecureStorage(onComplete)
  expect(onComplete).toHaveBeenCalledWith(secureStorage)
  expect(device.openSecureStore).toHaveBeenCalledTimes(openCount)
})
