import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakeServer } from '../../test/fakeServer.ts'
import { networkStatusHeader } from '../components/overlays/networkStatusHeader.ts'
import { hooks } from '../core/hooks.ts'
import { offline } from './offline.ts'

let waiting: object
const handler = {
  sync: vi.fn(),
  updateCacheByLightSync: vi.fn((_onEnd: () => void) => {}),
  checkUpdateQueue: vi.fn(),
  getSyncObject: (onAnswer: (waiting: object) => void) => onAnswer(waiting),
  updateDataByCBID: vi.fn(),
  getDataByCBID: vi.fn(),
}

beforeEach(() => {
  waiting = {}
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

const icons = () =>
  [...document.querySelectorAll('.networkStatusHolders, .syncStatusHolders')].map(icon => icon.className)

test('a failed ping takes the page off the network, and the icons follow at the next check', () => {
  const server = fakeServer()
  offline.checkNetworkStatus()
  server.answer('/ping', 500)
  expect(offline.isOnline()).toBe(false)
  expect(icons().join()).toContain('networkStatusOnline')
  waiting = { 3: 'a change' }
  offline.checkNetworkStatus()
  expect(icons().join()).toMatch(/networkStatusOffline/)
  expect(icons().join()).toMatch(/syncOffline/)
  server.answer('/ping', undefined)
  expect(offline.isOnline()).toBe(true)
})

test('a silent server is out of reach after ten seconds, and an older answer changes nothing any more', () => {
  vi.useFakeTimers()
  const server = fakeServer()
  offline.checkNetworkStatus()
  vi.advanceTimersByTime(10_000)
  expect(offline.isOnline()).toBe(false)
  offline.checkNetworkStatus()
  const [older, newer] = server.waiting
  newer!.end(undefined)
  expect(offline.isOnline()).toBe(true)
  older!.end(500)
  expect(offline.isOnline()).toBe(true)
})

test('the background work comes again and again, and a second start adds nothing', () => {
  vi.useFakeTimers()
  fakeServer()
  delete hooks.offlineDataHandler
  expect(() => offline.init()).toThrow('needs an offlineDataHandler')
  hooks.offlineDataHandler = handler
  offline.init()
  offline.init()
  vi.advanceTimersByTime(10_000)
  expect(handler.sync).toHaveBeenCalledTimes(2)
  expect(handler.checkUpdateQueue).toHaveBeenCalledTimes(50)
  expect(handler.updateCacheByLightSync).toHaveBeenCalledTimes(1)
  expect(icons().join()).toMatch(/syncActive/)
  handler.updateCacheByLightSync.mock.calls[0]![0]()
  expect(icons().join()).toMatch(/syncInactive/)

  const onComplete = vi.fn()
  window.dispatchEvent(new Event('offline'))
  offline.forceDownloadLightSync!(onComplete)
  expect(onComplete).toHaveBeenCalledOnce()
  expect(handler.updateCacheByLightSync).toHaveBeenCalledTimes(1)
  window.dispatchEvent(new Event('online'))
  expect(offline.isOnline()).toBe(true)
})
