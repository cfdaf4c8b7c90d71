/** Sets the framework version of a test. */
import { onTestFinished, vi } from 'vitest'
import { framework, frameworkOf } from '../src/core/framework.ts'

/** Makes the code under test behave as in this framework version, until the test has finished. */
export function setFrameworkVersion(version: string): void {
  const spy = vi.spyOn(framework, 'atLeast').mockImplementation(frameworkOf(version).atLeast)
  onTestFinished(() => spy.mockRestore())
}
