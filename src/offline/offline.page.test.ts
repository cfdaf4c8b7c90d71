import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startFakeServer } from '../../test/fakeServer.ts'
import { networkStatusHeader } from '../components/frame/networkStatusHeader.ts'
import { hooks } from '../core/hooks.ts'
import { offline } from './offline.ts'

let waitingChanges: object
const handler = {
  sync: vi.fn(),
  updateCacheByLightSync: vi.fn((_onEnd: () => void) => {}),
  checkUpdateQueue: vi.fn((onEnd?: () => void) => onEnd?.()),
  getSyncObject: (onResponse: (changes: object) => void) => onResponse(waitingChanges),
  updateDataByCBID: vi.fn(),
  getDataByCBID: vi.fn(),
}

beforeEach(() => {
  waitingChanges = {}
  hooks.offlineDataHandler = handler
  offline.reset()
  document.body.innerHTML = '<div data-role="pageHeader"><span>Floor</span></div>'
  networkStatusHeader(document.querySelector('[data-role=pageHeader]'))
})

afterEach(() => {
  delete hooks.offlineDataHandler
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Returns the classes of both icons in the page header. The classes show the states. */
const iconClasses = () =>
  [...document.querySelectorAll('.networkStatusHolders, .syncStatusHolders')].map(icon => icon.className)

test('after a failed ping the page is offline, and the icons show it at the next check', () => {
  const server = startFakeServer()
  offline.checkNetworkStatus()
  server.respond('/ping', 500)
  expect(offline.isOnline()).toBe(false)
  expect(iconClasses().join()).toContain('networkStatusOnline')
  waitingChanges = { 3: 'a change' }
  offline.checkNetworkStatus()
  expect(iconClasses().join()).toMatch(/networkStatusOffline/)
  expect(iconClasses().join()).toMatch(/syncOffline/)
  server.respond('/ping', undefined)
  expect(offline.isOnline()).toBe(true)
})

test('a ping fails after ten seconds without a response, and results of older pings are ignored', () => {
  vi.useFakeTimers()
  const server = startFakeServer()
  offline.checkNetworkStatus()
  vi.advanceTimersByTime(10_000)
  expect(offline.isOnline()).toBe(false)
  offline.checkNetworkStatus()
  const [older, newer] = server.pendingRequests
  newer!.respond(undefined)
  expect(offline.isOnline()).toBe(true)
  older!.respond(500)
  expect(offline.isOnline()).toBe(true)
})

test('the background tasks run repeatedly, and a second init starts none', () => {
  vi.useFakeTimers()
  startFakeServer({ '/ping': {} })
  delete hooks.offlineDataHandler
  expect(() => offline.init()).toThrow('needs an offlineDataHandler')
  hooks.offlineDataHandler = handler
  offline.init()
  offline.init()
  vi.advanceTimersByTime(10_000)
  expect(handler.sync).toHaveBeenCalledTimes(2)
  expect(handler.checkUpdateQueue).toHaveBeenCalledTimes(50)
  expect(handler.updateCacheByLightSync).toHaveBeenCalledTimes(1)
  expect(iconClasses().join()).toMatch(/syncActive/)
  handler.updateCacheByLightSync.mock.calls[0]![0]()
  expect(iconClasses().join()).toMatch(/syncInactive/)
  vi.advanceTimersByTime(10_000)
  expect(handler.updateCacheByLightSync).toHaveBeenCalledTimes(2)

  const onComplete = vi.fn()
  window.dispatchEvent(new Event('offline'))
  offline.forceDownloadLightSync!(onComplete)
  expect(onComplete).toHaveBeenCalledOnce()
  expect(handler.updateCacheByLightSync).toHaveBeenCalledTimes(2)
  window.dispatchEvent(new Event('online'))
  expect(offline.isOnline()).toBe(true)
})
