import { afterEach, expect, test, vi } from 'vitest'
import { sendInOrder } from './sendInOrder.ts'

afterEach(() => void vi.useRealTimers())

test("sends requests one after another, but doesn't wait long for a slow one, and calls back after the last", () => {
  vi.useFakeTimers()
  const endRequest: (() => void)[] = []
  const onEnd = vi.fn()
  sendInOrder(
    [0, 1, 2, 3].map(index => onRequestEnd => {
      endRequest[index] = onRequestEnd
    }),
    onEnd,
  )
  expect(endRequest).toHaveLength(1)
  endRequest[0]!()
  expect(endRequest).toHaveLength(2)
  vi.advanceTimersByTime(3000)
  expect(endRequest).toHaveLength(3)
  // The slow request's end doesn't start another request.
  endRequest[1]!()
  expect(endRequest).toHaveLength(3)
  endRequest[2]!()
  expect([endRequest.length, onEnd.mock.calls.length]).toEqual([4, 0])
  endRequest[3]!()
  expect([onEnd.mock.calls.length, vi.getTimerCount()]).toEqual([1, 0])

  sendInOrder([], onEnd)
  expect(onEnd).toHaveBeenCalledTimes(2)
})
