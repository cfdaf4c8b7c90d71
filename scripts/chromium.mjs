/** Finds the Chromium that the tests drive: the setting CHROMIUM, the PATH, or Debian's package where we may install it. */
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'chrome']

function onPath() {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) {
      const file = join(folder, name)
      try {
        accessSync(file, constants.X_OK)
        return file
      } catch {
        // not here: look on
      }
    }
  }
  return undefined
}

function installDebianPackage() {
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) return
  console.log("Installing Debian's chromium …")
  const options = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  spawnSync('apt-get', ['update', '-qq'], options)
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-dejavu-core'], options)
}

export function findChromium() {
  const set = process.env.CHROMIUM
  if (set) return set
  let found = onPath()
  if (!found) {
    installDebianPackage()
    found = onPath()
  }
  if (!found) {
    console.error('The tests need a Chromium: install one, or name its program in the setting CHROMIUM.')
    process.exit(1)
  }
  return found
}
