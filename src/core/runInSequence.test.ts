/*
 * Ends each request by hand, through the callbacks collected in `ends`, to check when the next one
 * is sent.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { runInSequence } from './runInSequence.ts'

afterEach(() => void vi.useRealTimers())

test('requests follow one another, and pass one that takes long; the last to end tells the end', () => {
  vi.useFakeTimers()
  const ends: (() => void)[] = []
  const onEnd = vi.fn()
  runInSequence(
    [0, 1, 2, 3].map(index => end => {
      ends[index] = end
    }),
    onEnd,
  )
  expect(ends).toHaveLength(1)
  ends[0]!()
  expect(ends).toHaveLength(2)
  // Request 1 is still pending, so its timer of 3000 ms sends request 2. Its late end then only
  // lowers the pending count.
  vi.advanceTimersByTime(3000)
  expect(ends).toHaveLength(3)
  // The late one lets nobody pass a second time.
  ends[1]!()
  expect(ends).toHaveLength(3)
  ends[2]!()
  expect([ends.length, onEnd.mock.calls.length]).toEqual([4, 0])
  ends[3]!()
  expect([onEnd.mock.calls.length, vi.getTimerCount()]).toEqual([1, 0])

  runInSequence([], onEnd)
  expect(onEnd).toHaveBeenCalledTimes(2)
})
