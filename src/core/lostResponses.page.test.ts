import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { deferred, failedResult, successfulResult } from './deferred.ts'
import type { FailedResponse } from './failedResponse.ts'
import { recheckIfFailed, retryIfLost, slowServerTime } from './lostResponses.ts'

const lost = { status: 0, statusText: 'error', responseText: '' }
/** Frameworks 2.2 to 2.4 hand on an error instead. */
const lostWithError = { status: 400, statusText: 'Bad Request', responseText: new TypeError() } as never
const refused = { ...lost, status: 400 }
const broken = { ...lost, status: 500 }

let requests: string[]
let isMade: boolean
const ends = vi.fn()

/** What becomes of each request: the last one goes on for all that follow. */
type Fate = { isMade?: boolean; failure?: FailedResponse }
const change =
  (...fates: Fate[]) =>
  () => {
    requests.push('change')
    const fate = fates.length > 1 ? fates.shift()! : fates[0]!
    isMade ||= fate.isMade === true
    return fate.failure ? failedResult(fate.failure) : successfulResult('answer')
  }
const look = () => {
  requests.push('look')
  return navigator.onLine ? successfulResult(isMade) : failedResult(lost)
}
const asFound = (found: boolean) => found

beforeEach(() => {
  vi.useFakeTimers()
  requests = []
  isMade = false
  ends.mockReset()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each<[string, Fate[], string, unknown]>([
  ['was made, and only its answer lost, counts', [{ isMade: true, failure: lost }], 'change look', undefined],
  ['never arrived is made again', [{ failure: lost }, { isMade: true }], 'change look change', 'answer'],
  ['never arrived is made again', [{ failure: lostWithError }, { isMade: true }], 'change look change', 'answer'],
  [
    'is made by the second request counts',
    [{ failure: lost }, { isMade: true, failure: lost }],
    'change look change look',
    undefined,
  ],
  ['is lost twice has failed', [{ failure: lost }], 'change look change look', lost],
  ['the server refuses has failed', [{ failure: refused }], 'change', refused],
  ['the server stumbles over is not sent again', [{ failure: broken }], 'change look', broken],
])('a change that %s', async (_outcome, fates, sent, end) => {
  retryIfLost(change(...fates), look, asFound).done(ends, ends)
  await vi.runAllTimersAsync()
  expect([requests.join(' '), ends.mock.calls]).toEqual([sent, [[end]]])
})

const looks = (times: number) => Array(times).fill('look').join(' ')

test.each([
  ['can’t be made again', undefined, `change ${looks(5)}`],
  ['would be there twice', slowServerTime, `change ${looks(5)} change ${looks(5)}`],
])(
  'a change that %s is looked for during five seconds, since a slow server may still be at it',
  async (_kind, time, all) => {
    const begin = () => {
      requests = []
      ends.mockReset()
      const lose = change({ failure: lost })
      const result =
        time === undefined ? recheckIfFailed(lose(), look, asFound) : retryIfLost(lose, look, asFound, time)
      result.done(ends, ends)
    }
    begin()
    await vi.runAllTimersAsync()
    expect([requests.join(' '), ends.mock.calls]).toEqual([all, [[lost]]])
    begin()
    setTimeout(() => (isMade = true), 2500)
    await vi.runAllTimersAsync()
    expect([requests.join(' '), ends.mock.calls]).toEqual([`change ${looks(3)}`, [[undefined]]])
  },
)

test.each([
  ['gets no answer, as while the phone changes its network, is made again', lost, undefined],
  ['is refused is the last one', broken, lost],
])('a look that %s', async (_outcome, failure, end) => {
  const read = vi.fn().mockReturnValueOnce(failedResult(failure)).mockImplementation(look)
  retryIfLost(change({ isMade: true, failure: lost }), read, asFound).done(ends, ends)
  await vi.runAllTimersAsync()
  expect(ends.mock.calls).toEqual([[end]])
})

test.each([
  ['is back within ten seconds', 8000, 'change look change', 'answer'],
  ['stays away', 15_000, 'change look', lost],
])('the look waits for a network that %s', async (_when, absence, sent, end) => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  setTimeout(() => {
    isOnline.mockReturnValue(true)
    dispatchEvent(new Event('online'))
  }, absence)
  retryIfLost(change({ failure: lost }, { isMade: true }), look, asFound).done(ends, ends)
  await vi.advanceTimersByTimeAsync(11_000)
  expect([requests.join(' '), ends.mock.calls]).toEqual([sent, [[end]]])
  await vi.runAllTimersAsync()
  expect(requests.join(' ')).toBe(sent)
})

test('a server that was silent for a minute is not asked for the change again, and not waited for as long', async () => {
  const silent = deferred<string, FailedResponse>()
  setTimeout(() => silent.fail(lost), 60_500)
  const looked = deferred<boolean, FailedResponse>()
  retryIfLost(
    () => silent.result,
    () => looked.result,
    asFound,
  ).done(ends, ends)
  await vi.advanceTimersByTimeAsync(72_000)
  expect(ends.mock.calls).toEqual([[lost]])
})
