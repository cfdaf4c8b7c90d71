import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { deferred, failedResult, successfulResult } from './deferred.ts'
import type { FailedResponse } from './failedResponse.ts'
import { checkRecordIfFailed, retryIfLost, slowServerTime } from './lostResponses.ts'

const lost = { status: 0, statusText: 'error', responseText: '' }
/** The form in which frameworks 2.2 to 2.4 report a lost response. */
const lostWithError = { status: 400, statusText: 'Bad Request', responseText: new TypeError() } as never
const refused = { ...lost, status: 400 }
const serverError = { ...lost, status: 500 }

/** The requests that have been sent: "change" or "read". */
let requests: string[]
/** Whether the server has made the change. */
let isChanged: boolean
/** Called when the result succeeds or fails. */
const onSettled = vi.fn()

interface ChangeOutcome {
  isMade?: boolean
  failure?: FailedResponse
}

/** Creates a function that sends a change. Each call has the next outcome; the last one is repeated. */
function changeWithOutcomes(...outcomes: ChangeOutcome[]) {
  return () => {
    requests.push('change')
    const outcome = outcomes.length > 1 ? outcomes.shift()! : outcomes[0]!
    isChanged ||= outcome.isMade === true
    return outcome.failure ? failedResult(outcome.failure) : successfulResult('response')
  }
}

function read() {
  requests.push('read')
  return navigator.onLine ? successfulResult(isChanged) : failedResult(lost)
}

const isChangeFound = (current: boolean) => current

beforeEach(() => {
  vi.useFakeTimers()
  requests = []
  isChanged = false
  onSettled.mockReset()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each<[string, ChangeOutcome[], string, unknown]>([
  ['succeeds if only its response was lost', [{ isMade: true, failure: lost }], 'change read', undefined],
  ['is sent again if it was lost', [{ failure: lost }, { isMade: true }], 'change read change', 'response'],
  ['is sent again if it was lost', [{ failure: lostWithError }, { isMade: true }], 'change read change', 'response'],
  [
    'succeeds if only the response to the second request was lost',
    [{ failure: lost }, { isMade: true, failure: lost }],
    'change read change read',
    undefined,
  ],
  ['fails if it was lost twice', [{ failure: lost }], 'change read change read', lost],
  ['fails at once if the server refuses it', [{ failure: refused }], 'change', refused],
  ['is not sent again after a server error', [{ failure: serverError }], 'change read', serverError],
])('a change %s', async (_case, outcomes, expectedRequests, expectedResult) => {
  retryIfLost(changeWithOutcomes(...outcomes), read, isChangeFound).done(onSettled, onSettled)
  await vi.runAllTimersAsync()
  expect([requests.join(' '), onSettled.mock.calls]).toEqual([expectedRequests, [[expectedResult]]])
})

const reads = (count: number) => Array(count).fill('read').join(' ')

test.each([
  ['can’t be repeated', undefined, `change ${reads(5)}`],
  ['must not be made twice', slowServerTime, `change ${reads(5)} change ${reads(5)}`],
])(
  'reads the record for several seconds if a lost change %s, since a slow server may still make it',
  async (_case, maxReadTime, expectedRequests) => {
    const sendLostChange = () => {
      requests = []
      onSettled.mockReset()
      const change = changeWithOutcomes({ failure: lost })
      const result =
        maxReadTime === undefined
          ? checkRecordIfFailed(change(), read, isChangeFound)
          : retryIfLost(change, read, isChangeFound, maxReadTime)
      result.done(onSettled, onSettled)
    }
    sendLostChange()
    await vi.runAllTimersAsync()
    expect([requests.join(' '), onSettled.mock.calls]).toEqual([expectedRequests, [[lost]]])
    sendLostChange()
    setTimeout(() => (isChanged = true), 2500)
    await vi.runAllTimersAsync()
    expect([requests.join(' '), onSettled.mock.calls]).toEqual([`change ${reads(3)}`, [[undefined]]])
  },
)

test.each([
  ['reads the record again if that response is lost, too', lost, undefined],
  ['does not read the record again if the server responds with an error', serverError, lost],
])('%s', async (_case, readFailure, expectedResult) => {
  const readFailingOnce = vi.fn().mockReturnValueOnce(failedResult(readFailure)).mockImplementation(read)
  const change = changeWithOutcomes({ isMade: true, failure: lost })
  retryIfLost(change, readFailingOnce, isChangeFound).done(onSettled, onSettled)
  await vi.runAllTimersAsync()
  expect(onSettled.mock.calls).toEqual([[expectedResult]])
})

test.each([
  ['and sends the change again if it returns in time', 8000, 'change read change', 'response'],
  ['but not longer than ten seconds', 15_000, 'change read', lost],
])('waits for the network, %s', async (_case, offlineTime, expectedRequests, expectedResult) => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  setTimeout(() => {
    isOnline.mockReturnValue(true)
    dispatchEvent(new Event('online'))
  }, offlineTime)
  const change = changeWithOutcomes({ failure: lost }, { isMade: true })
  retryIfLost(change, read, isChangeFound).done(onSettled, onSettled)
  await vi.advanceTimersByTimeAsync(11_000)
  expect([requests.join(' '), onSettled.mock.calls]).toEqual([expectedRequests, [[expectedResult]]])
  await vi.runAllTimersAsync()
  expect(requests.join(' ')).toBe(expectedRequests)
})

test('after a timeout, waits only ten seconds for the record, and does not send the change again', async () => {
  const change = deferred<string, FailedResponse>()
  setTimeout(() => change.fail(lost), 60_500)
  const record = deferred<boolean, FailedResponse>()
  const sendChange = vi.fn(() => change.result)
  retryIfLost(sendChange, () => record.result, isChangeFound).done(onSettled, onSettled)
  await vi.advanceTimersByTimeAsync(72_000)
  expect(onSettled.mock.calls).toEqual([[lost]])
  expect(sendChange).toHaveBeenCalledOnce()
})
