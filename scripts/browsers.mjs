/**
 * `npm run browsers`: tests the app's main functions in Chromium, Firefox and WebKit, the engine of all browsers on
 * iPhones. `npm test` doesn't include these tests, because the browsers' packages are large.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { findChromium, findProgram } from './programs.mjs'
import { ensurePackages, run } from './setup.mjs'

ensurePackages()
const find = (name, debianPackage) =>
  findProgram([name], [debianPackage], `This needs ${name}: install it, as Debian does with ${debianPackage}.`)
// The tests type dates and read them in the format of this language.
const env = { CHROMIUM: findChromium(), LANG: 'en_US.UTF-8', TZ: 'UTC' }
find('firefox-esr', 'firefox-esr')
find('WebKitWebDriver', 'webkit2gtk-driver')

// Firefox and WebKit only draw floors in a visible window, so this starts a virtual screen. It prints its number when
// it is ready.
const screen = spawn(find('Xvfb', 'xvfb'), ['-displayfd', '1', '-screen', '0', '1000x1000x24', '-nolisten', 'tcp'], {
  stdio: ['ignore', 'pipe', 'ignore'],
})
const [screenNumber] = await once(screen.stdout, 'data')
env.DISPLAY = `:${String(screenNumber).trim()}`
process.exitCode = run('vitest', ['run', '--config', 'test/browsers/vitest.config.ts'], env)
screen.kill()
