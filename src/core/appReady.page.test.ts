import { expect, test, vi } from 'vitest'

test('raises the event after ten seconds if a script never ends', async () => {
  const onReady = vi.fn()
  document.addEventListener('appReady', onReady)
  vi.useFakeTimers()
  const { delayAppReady } = await import('./appReady.ts')
  const endFirstDelay = delayAppReady()
  delayAppReady()
  endFirstDelay()
  vi.advanceTimersByTime(9_000)
  expect(onReady).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1_000)
  expect(onReady).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
