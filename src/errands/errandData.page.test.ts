import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type FakeServer, startFakeServer } from '../../test/fakeServer.ts'
import { setFrameworkVersion } from '../../test/frameworkVersion.ts'
import { errandDataUtils } from './errandData.ts'

afterEach(() => void vi.restoreAllMocks())

let server: FakeServer
let card: HTMLElement

beforeEach(() => {
  server = startFakeServer()
  card = document.createElement('div')
  card.setAttribute('data-errandid', '17')
})

const info = { id: 17, typeId: 5, currentPhaseTypeId: 2 }

test('sends one request for simultaneous lookups of a card, and caches the response on the card', () => {
  const received = vi.fn()
  errandDataUtils.getErrandInfo(card).done(received)
  errandDataUtils.getErrandType(card).done(received)
  server.respond('/errand/17/datainfo', { ...info, id: undefined })
  server.respond('/errandtype/5', { id: 5 })
  errandDataUtils.getErrandInfo(card, true).done(received)
  expect(received.mock.calls.flat()).toEqual([info, { id: 5 }, info])
  expect(server.requests).toEqual(['/errand/17/datainfo?includeValueMap=', '/errandtype/5'])
})

test('caches a saved errand, and requests its data info again', () => {
  const received = vi.fn()
  errandDataUtils.getErrandInfo(card)
  server.respond('/errand/17/datainfo', info)
  errandDataUtils.saveErrand(card, { id: 17, readByUserInCurrentPhase: false })
  server.respond('/errand/17', { id: 17 })
  errandDataUtils.getErrand(card).done(received)
  errandDataUtils.getErrandInfo(card)
  expect([received.mock.calls, server.pendingRequests.length]).toEqual([[[{ id: 17 }]], 1])
})

test('reports a failure to all lookups that share the request, and sends a new request for the next one', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const failed = vi.fn()
  errandDataUtils.getErrandInfo(card).done(undefined, failed)
  errandDataUtils.getErrandType(card).done(undefined, failed)
  server.respond('/errand/17/datainfo', 500)
  errandDataUtils.getErrandInfo(card)
  expect([failed.mock.calls.map(([{ status }]) => status), server.pendingRequests.length]).toEqual([[500, 500], 1])
})

test.each(['1.35', '2.6'])(
  'in %s, returns the data info of an error report for the plain one as well, even in its own callback',
  version => {
    setFrameworkVersion(version)
    const received = vi.fn()
    errandDataUtils.getErrandErrorReportInfo(card, true).done(() => errandDataUtils.getErrandInfo(card).done(received))
    server.respond('/errand/17/errorreport/datainfo', info)
    errandDataUtils.getErrandInfo(card).done(received)
    expect([received.mock.calls, server.pendingRequests]).toEqual([[[info], [info]], []])
  },
)
