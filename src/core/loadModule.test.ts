import { afterEach, expect, test, vi } from 'vitest'
import { responseTimeout } from '../platform/http.ts'
import { loadModule } from './loadModule.ts'

afterEach(() => void vi.useRealTimers())

test('code that a silent server keeps back is given up after a minute, and other code has come by then', async () => {
  vi.useFakeTimers()
  const told: string[] = []
  const follow = (name: string, code: Promise<string>) =>
    loadModule(() => code).done(
      come => void told.push(`${name} ${come}`),
      () => void told.push(`${name} failed`),
    )
  follow('silent', new Promise(() => {}))
  follow('quick', Promise.resolve('code'))
  follow('refused', Promise.reject(new Error()))
  await vi.advanceTimersByTimeAsync(responseTimeout - 1)
  expect(told).toEqual(['quick code', 'refused failed'])
  await vi.advanceTimersByTimeAsync(1)
  expect(told.slice(2)).toEqual(['silent failed'])
})
