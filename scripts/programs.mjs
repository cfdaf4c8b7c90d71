/** Finds the programs that tests drive: on the PATH, or in Debian's packages where we may install them. */
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

function onPath(names) {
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

function installDebianPackages(packages) {
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) return
  console.log(`Installing Debian's ${packages[0]} …`)
  const options = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  spawnSync('apt-get', ['update', '-qq'], options)
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], options)
}

/** The first of the names that is there. Without any, `missing` tells what to do, and the tests end. */
export function findProgram(names, packages, missing) {
  let found = onPath(names)
  if (!found) {
    installDebianPackages(packages)
    found = onPath(names)
  }
  if (!found) {
    console.error(missing)
    process.exit(1)
  }
  return found
}

/** The setting CHROMIUM goes before any other. */
export function findChromium() {
  return (
    process.env.CHROMIUM ||
    findProgram(
      ['chromium', 'chromium-browser', 'google-chrome', 'chrome'],
      ['chromium', 'fonts-dejavu-core'],
      'The tests need a Chromium: install one, or name its program in the setting CHROMIUM.',
    )
  )
}
