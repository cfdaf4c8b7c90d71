/**
 * Makes the packages ready before any other command runs. Plain Node on purpose: it has to work when nothing is
 * installed yet, and when an earlier installation was cut short.
 */
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'

export const root = new URL('..', import.meta.url).pathname
const lockFile = `${root}package-lock.json`
const marker = `${root}node_modules/.complete`

function lockHash() {
  return createHash('sha256').update(readFileSync(lockFile)).digest('hex')
}

/** True when the last installation ran to its end for this very lock file and nothing of it was deleted since. */
function isComplete() {
  if (!existsSync(marker) || readFileSync(marker, 'utf8') !== lockHash()) return false
  const { packages } = JSON.parse(readFileSync(lockFile, 'utf8'))
  return Object.entries(packages).every(
    ([path, entry]) => path === '' || entry.optional || entry.peer || existsSync(`${root}${path}/package.json`),
  )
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
    if (status === 0) {
      writeFileSync(marker, lockHash())
      return
    }
  }
  console.error('The packages could not be installed: see the messages of npm above.')
  process.exit(1)
}

/** Runs a package's command and hands its output through; answers its exit code. */
export function run(command, args = [], env = {}) {
  const { status } = spawnSync(`${root}node_modules/.bin/${command}`, args, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  })
  return status ?? 1
}
