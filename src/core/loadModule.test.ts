import { afterEach, expect, test, vi } from 'vitest'
import { responseTimeout } from '../platform/http.ts'
import { loadModule } from './loadModule.ts'

afterEach(() => void vi.useRealTimers())

test('loading a module fails after the timeout, and at once if the import fails', async () => {
  vi.useFakeTimers()
  const outcomes: string[] = []
  const load = (name: string, code: Promise<string>) =>
    loadModule(() => code).done(
      module => void outcomes.push(`${name} ${module}`),
      () => void outcomes.push(`${name} failed`),
    )
  load('silent', new Promise(() => {}))
  load('quick', Promise.resolve('code'))
  load('refused', Promise.reject(new Error()))
  await vi.advanceTimersByTimeAsync(responseTimeout - 1)
  expect(outcomes).toEqual(['quick code', 'refused failed'])
  await vi.advanceTimersByTimeAsync(1)
  expect(outcomes.slice(2)).toEqual(['silent failed'])
})
