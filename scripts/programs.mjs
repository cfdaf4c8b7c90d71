/** Finds the browsers and other programs that the tests need. On Debian, installs them if they are missing. */
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** Returns the path of the first program that exists, or undefined. */
function findOnPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const candidates = folders.flatMap(folder => names.map(name => join(folder, name)))
  return candidates.find(isExecutable)
}

function isExecutable(file) {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

function installDebianPackages(packages) {
  const isRoot = process.getuid?.() === 0
  if (!isRoot || !existsSync('/etc/debian_version')) return
  console.log(`Installing Debian's ${packages[0]} …`)
  const options = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  spawnSync('apt-get', ['update', '-qq'], options)
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], options)
}

/**
 * Returns the path of the first program that exists, and installs the Debian packages if there is none. If that fails,
 * too, prints the message and ends the process.
 */
export function findProgram(names, debianPackages, notFoundMessage) {
  let program = findOnPath(names)
  if (!program) {
    installDebianPackages(debianPackages)
    program = findOnPath(names)
  }
  if (!program) {
    console.error(notFoundMessage)
    process.exit(1)
  }
  return program
}

/** Returns the path in the environment variable CHROMIUM, or else that of an installed Chromium or Chrome. */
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
