import { expect, test, vi } from 'vitest'

test('a script that never ends holds the event back for ten seconds', async () => {
  const heard = vi.fn()
  document.addEventListener('appReady', heard)
  vi.useFakeTimers()
  const { delayAppReady } = await import('./appReady.ts')
  const endFirst = delayAppReady()
  delayAppReady()
  endFirst()
  vi.advanceTimersByTime(9_000)
  expect(heard).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1_000)
  expect(heard).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
