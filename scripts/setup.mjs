/**
 * Installs the project's packages if necessary, and runs their commands. Uses only Node's own modules, because it must
 * work before anything is installed.
 */
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const readPackages = lockFile => JSON.parse(readFileSync(`${root}${lockFile}`, 'utf8')).packages

function areAllPackagesInstalled() {
  let installedPackages
  try {
    // npm writes this file at the end of an installation, so it is missing or damaged if npm was interrupted.
    installedPackages = readPackages('node_modules/.package-lock.json')
  } catch {
    return false
  }
  const requiredPackages = Object.entries(readPackages('package-lock.json')).filter(([path]) => path !== '')
  return requiredPackages.every(([path, requiredPackage]) => {
    const installedPackage = installedPackages[path]
    // npm doesn't install the optional packages that are for other operating systems.
    if (!installedPackage) return requiredPackage.optional
    return installedPackage.version === requiredPackage.version && areFilesPresent(path, requiredPackage)
  })
}

/** Whether a package's folder and its commands in `.bin` exist. */
function areFilesPresent(path, { bin = {} }) {
  const commands = Object.keys(bin).map(name => path.replace(/(.*node_modules\/).*/, `$1.bin/${name}`))
  return [`${path}/package.json`, ...commands].every(file => existsSync(`${root}${file}`))
}

export function ensurePackages() {
  if (areAllPackagesInstalled()) return
  console.log('Installing packages …')
  for (let attempt = 1; attempt <= 2; attempt++) {
    // npm often fails if there is a partial installation.
    rmSync(`${root}node_modules`, { recursive: true, force: true })
    const { status } = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
      cwd: root,
      stdio: 'inherit',
    })
    if (status === 0) return
  }
  console.error('The packages could not be installed: see the messages of npm above.')
  process.exit(1)
}

/** Runs a command of an installed package and shows its output. Returns the exit code. */
export function run(command, args = [], env = {}) {
  const { status, error } = spawnSync(`${root}node_modules/.bin/${command}`, args, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  })
  if (error) console.error(error.message)
  return status ?? 1
}
