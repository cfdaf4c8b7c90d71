import { onTestFinished, vi } from 'vitest'
import { framework, frameworkOf } from '../src/core/framework.ts'

/** Makes the code under test behave as in the given framework version, until the test ends. */
export function runOn(version: string): void {
  const spy = vi.spyOn(framework, 'atLeast').mockImplementation(frameworkOf(version).atLeast)
  onTestFinished(() => void spy.mockRestore())
}
