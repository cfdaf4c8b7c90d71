import { afterEach, expect, test, vi } from 'vitest'
import type { Bridge } from '../platform/bridge.ts'
import {
  forgetCredentials,
  initSecureStorage,
  rememberCredentials,
  rememberedCredentials,
  secureStorage,
} from './secureStorage.ts'

const key = 'serializedCredentials'

/** A device that holds one password, and whose reports wait until the test lets them out. */
function connectDevice({ hasScreenLock = true } = {}) {
  const entries = new Map([[key, 'the password']])
  const waiting: (() => void)[] = []
  const openSecureStore = vi.fn<Bridge['openSecureStore']>((_service, onSuccess, onFailure) => {
    waiting.push(() => (hasScreenLock ? onSuccess() : onFailure('no screen lock')))
    return {
      get: (onValue, onMissing, name) => waiting.push(() => report(entries.get(name), onValue, onMissing)),
      set: (onWritten, _onFailure, name, value) => waiting.push(() => onWritten(entries.set(name, value) && name)),
      remove: (onDeleted, onMissing, name) =>
        waiting.push(() => report(entries.delete(name) ? name : undefined, onDeleted, onMissing)),
    }
  })
  window.bridge = { openSecureStore } as Partial<Bridge> as Bridge
  const letReportsOut = () => {
    while (waiting.length > 0) waiting.shift()!()
  }
  return { entries, openSecureStore, letReportsOut }
}

function report(value: string | undefined, onValue: (value: string) => void, onMissing: (error: unknown) => void) {
  if (value === undefined) onMissing('no such entry')
  else onValue(value)
}

function answerOf(answer: ReturnType<typeof rememberedCredentials> | null) {
  const heard = vi.fn()
  answer?.done(heard)
  return heard
}

afterEach(() => {
  delete window.bridge
  vi.useRealTimers()
})

// The wrapper lives as long as the page does, so the tests below go through its life in order.

test('before the set-up a deletion is dropped and only starts it; a read too early finds nothing', () => {
  const device = connectDevice()
  expect(secureStorage.remove(key)).toBeNull()
  expect(answerOf(secureStorage.get(key))).toHaveBeenCalledWith(null)
  expect([secureStorage.initialized, device.entries.size]).toEqual([false, 1])
})

test('a device without a screen lock is asked again at every set-up, and holds nothing', () => {
  const device = connectDevice({ hasScreenLock: false })
  const onComplete = vi.fn()
  initSecureStorage(onComplete)
  device.letReportsOut()
  initSecureStorage(onComplete)
  device.letReportsOut()
  expect(device.openSecureStore).toHaveBeenCalledTimes(2)
  expect(onComplete.mock.lastCall).toMatchObject([{ initialized: true, isSecure: false }])
  expect(answerOf(secureStorage.get(key))).toHaveBeenCalledWith(null)
})

test('a device that never reports does not keep the user waiting', () => {
  vi.useFakeTimers()
  connectDevice()
  const answer = answerOf(rememberedCredentials())
  expect(answer).not.toHaveBeenCalled()
  vi.runAllTimers()
  expect(answer).toHaveBeenCalledExactlyOnceWith(null)
})

test('credentials are remembered, read and deleted once the device is ready, however early they come', () => {
  const device = connectDevice()
  const mayLeave = vi.fn()
  rememberCredentials('the new password').done(mayLeave)
  const [read, deleted] = [answerOf(rememberedCredentials()), answerOf(forgetCredentials())]
  expect([mayLeave.mock.lastCall, read.mock.lastCall]).toEqual([undefined, undefined])
  device.letReportsOut()
  expect(mayLeave).toHaveBeenCalledOnce()
  expect([read.mock.lastCall, deleted.mock.lastCall]).toEqual([['the new password'], [key]])
  expect(device.entries.size).toBe(0)
  const opened = device.openSecureStore.mock.calls.length
  const onComplete = vi.fn()
  initSecureStorage(onComplete)
  expect(onComplete).toHaveBeenCalledWith(secureStorage)
  expect(device.openSecureStore).toHaveBeenCalledTimes(opened)
})
