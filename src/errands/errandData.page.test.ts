import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type FakeServer, fakeServer } from '../../test/fakeServer.ts'
import { runOn } from '../../test/runOn.ts'
import { errandDataUtils } from './errandData.ts'

afterEach(() => void vi.restoreAllMocks())

let server: FakeServer
let card: HTMLElement

beforeEach(() => {
  server = fakeServer()
  card = document.createElement('div')
  card.setAttribute('data-errandid', '17')
})

const info = { id: 17, typeId: 5, currentPhaseTypeId: 2 }

test('lookups of one card share a request, and its answer stays on the card', () => {
  const received = vi.fn()
  errandDataUtils.getErrandInfo(card).done(received)
  errandDataUtils.getErrandType(card).done(received)
  server.answer('/errand/17/datainfo', { ...info, id: undefined })
  server.answer('/errandtype/5', { id: 5 })
  errandDataUtils.getErrandInfo(card, true).done(received)
  expect(received.mock.calls.flat()).toEqual([info, { id: 5 }, info])
  expect(server.asked).toEqual(['/errand/17/datainfo?includeValueMap=', '/errandtype/5'])
})

test('a saved errand is known, and its data info is asked for anew', () => {
  const received = vi.fn()
  errandDataUtils.getErrandInfo(card)
  server.answer('/errand/17/datainfo', info)
  errandDataUtils.saveErrand(card, { id: 17, readByUserInCurrentPhase: false })
  server.answer('/errand/17', { id: 17 })
  errandDataUtils.getErrand(card).done(received)
  errandDataUtils.getErrandInfo(card)
  expect([received.mock.calls, server.waiting.length]).toEqual([[[{ id: 17 }]], 1])
})

test('a failure is told to all who share it, and the next lookup asks again', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const failed = vi.fn()
  errandDataUtils.getErrandInfo(card).done(undefined, failed)
  errandDataUtils.getErrandType(card).done(undefined, failed)
  server.answer('/errand/17/datainfo', 500)
  errandDataUtils.getErrandInfo(card)
  expect([failed.mock.calls.map(([{ status }]) => status), server.waiting.length]).toEqual([[500, 500], 1])
})

test.each(['1.35', '2.6'])(
  'in %s, the info of an error report stands for the plain one, in its callback too',
  version => {
    runOn(version)
    const received = vi.fn()
    errandDataUtils.getErrandErrorReportInfo(card, true).done(() => errandDataUtils.getErrandInfo(card).done(received))
    server.answer('/errand/17/errorreport/datainfo', info)
    errandDataUtils.getErrandInfo(card).done(received)
    expect([received.mock.calls, server.waiting]).toEqual([[[info], [info]], []])
  },
)
