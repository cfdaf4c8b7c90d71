/**
 * `npm test`: types, lint and format, then the tests in Node, in a real browser and as journeys through the built app;
 * last, the weight of each page.
 * `npm test -- popup` runs only the test files whose path holds "popup".
 */
import { findChromium } from './programs.mjs'
import { ensurePackages, run } from './setup.mjs'

ensurePackages()
const env = { CHROMIUM: findChromium() }
const filter = process.argv.slice(2)

const steps = [
  ['tsc', ['--noEmit']],
  ['biome', ['check', '--error-on-warnings']],
  ['vitest', ['run', ...filter]],
  ['tsx', ['build/size.ts']],
]
for (const [command, args] of steps) {
  const status = run(command, args, env)
  if (status !== 0) process.exit(status)
}
