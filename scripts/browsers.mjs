/**
 * `npm run browsers`: the main road through the app in Chromium, Firefox and WebKit, which every iPhone has. Their packages
 * are large, so `npm test` does without it.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { findChromium, findProgram } from './programs.mjs'
import { ensurePackages, run } from './setup.mjs'

ensurePackages()
const find = (name, debianPackage) =>
  findProgram([name], [debianPackage], `This needs ${name}: install it, as Debian does with ${debianPackage}.`)
// Dates are typed, and read again, as they are written there.
const env = { CHROMIUM: findChromium(), LANG: 'en_US.UTF-8', TZ: 'UTC' }
find('firefox-esr', 'firefox-esr')
find('WebKitWebDriver', 'webkit2gtk-driver')

// Firefox and WebKit draw floors only in a window: here is a screen for it, which tells its number when it is there.
const screen = spawn(find('Xvfb', 'xvfb'), ['-displayfd', '1', '-screen', '0', '1000x1000x24', '-nolisten', 'tcp'], {
  stdio: ['ignore', 'pipe', 'ignore'],
})
const [number] = await once(screen.stdout, 'data')
env.DISPLAY = `:${String(number).trim()}`
process.exitCode = run('vitest', ['run', '--config', 'test/browsers/vitest.config.ts'], env)
screen.kill()
