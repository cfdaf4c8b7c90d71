/**
 * Makes the packages ready before any other command runs. Plain Node on purpose: it has to work when nothing is
 * installed yet, and when an earlier installation was cut short.
 */
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const packagesOf = lockFile => JSON.parse(readFileSync(`${root}${lockFile}`, 'utf8')).packages

/** npm writes its own list of what it installed last of all: it tells an installation that ran to its end. */
function isComplete() {
  let installed
  try {
    installed = packagesOf('node_modules/.package-lock.json')
  } catch {
    return false
  }
  const wanted = Object.entries(packagesOf('package-lock.json')).filter(([path]) => path !== '')
  return wanted.every(([path, { optional, version, bin = {} }]) => {
    // What another kind of machine needs is optional, and not installed here.
    if (!installed[path]) return optional
    const commands = Object.keys(bin).map(name => path.replace(/(.*node_modules\/).*/, `$1.bin/${name}`))
    const files = [`${path}/package.json`, ...commands]
    return installed[path].version === version && files.every(file => existsSync(`${root}${file}`))
  })
}

export function ensurePackages() {
  if (isComplete()) return
  console.log('Installing packages …')
  // npm stumbles over a half-installed tree, so every attempt starts from none.
  for (let attempt = 1; attempt <= 2; attempt++) {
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

/** Runs a package's command and hands its output through; answers its exit code. */
export function run(command, args = [], env = {}) {
  const { status, error } = spawnSync(`${root}node_modules/.bin/${command}`, args, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  })
  if (error) console.error(error.message)
  return status ?? 1
}
