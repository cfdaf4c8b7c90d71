/*
 * Settles deferred requests by hand under fake timers, to check when the next is sent and what the
 * combined result holds.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { type Deferred, deferred } from './deferred.ts'
import { sendInOrder } from './sendInOrder.ts'

afterEach(() => void vi.useRealTimers())

test("sends requests one after another, but doesn't wait long for a slow one, and calls back after the last", () => {
  vi.useFakeTimers()
  const sentRequests: Deferred<string>[] = []
  const onEnd = vi.fn()
  const sendRequest = () => {
    const request = deferred<string>()
    sentRequests.push(request)
    return request.result
  }
  sendInOrder([sendRequest, sendRequest, sendRequest, sendRequest]).done(onEnd)
  expect(sentRequests).toHaveLength(1)
  sentRequests[0]!.succeed('first')
  expect(sentRequests).toHaveLength(2)
  vi.advanceTimersByTime(3000)
  expect(sentRequests).toHaveLength(3)
  // The slow request's end doesn't start another request.
  sentRequests[1]!.succeed('slow')
  expect(sentRequests).toHaveLength(3)
  sentRequests[2]!.fail('no network')
  expect([sentRequests.length, onEnd.mock.calls.length]).toEqual([4, 0])
  sentRequests[3]!.succeed('last')
  // Values stand in the order of the functions, not of the ends. The failed third request leaves
  // undefined in its place and doesn't make the whole result fail.
  expect(onEnd).toHaveBeenCalledExactlyOnceWith(['first', 'slow', undefined, 'last'])
  expect(vi.getTimerCount()).toBe(0)

  // Without requests, the result has already succeeded when `done` is called.
  sendInOrder([]).done(onEnd)
  expect(onEnd).toHaveBeenCalledTimes(2)
})
