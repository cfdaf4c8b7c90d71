/**
 * `npm test`: checks the types, the lint rules and the format, runs all tests, and checks the size of each page. `npm
 * test -- popup` runs only the test files whose path contains "popup".
 */
import { findChromium } from './programs.mjs'
import { ensurePackages, run } from './setup.mjs'

ensurePackages()
const env = { CHROMIUM: findChromium() }
const testFilter = process.argv.slice(2)

const steps = [
  ['tsc', ['--noEmit']],
  ['biome', ['check', '--error-on-warnings']],
  ['vitest', ['run', ...testFilter]],
  ['tsx', ['build/size.ts']],
]
for (const [command, args] of steps) {
  const status = run(command, args, env)
  if (status !== 0) process.exit(status)
}
