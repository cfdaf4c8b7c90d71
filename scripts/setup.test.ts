import { execFileSync } from 'node:child_process'
import { chmodSync, cpSync, mkdirSync, mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

/** A project with one package, completely installed, and an npm that only says what it is asked. */
function newProject() {
  const folder = mkdtempSync(join(tmpdir(), 'set up-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const write = (file: string, content: unknown) => writeFileSync(join(folder, file), JSON.stringify(content))
  const tool = { version: '1.0.0', bin: { tool: 'tool.js' } }
  const otherMachines = { version: '1.0.0', optional: true }
  for (const name of ['node_modules/.bin', 'node_modules/tool']) mkdirSync(join(folder, name), { recursive: true })
  write('package-lock.json', { packages: { '': {}, 'node_modules/tool': tool, 'node_modules/other': otherMachines } })
  write('node_modules/.package-lock.json', { packages: { 'node_modules/tool': tool } })
  write('node_modules/tool/package.json', {})
  write('node_modules/.bin/tool', '')
  writeFileSync(join(folder, 'npm'), '#!/bin/sh\necho "npm $1"')
  chmodSync(join(folder, 'npm'), 0o755)
  cpSync(import.meta.dirname, join(folder, 'scripts'), { recursive: true })
  return folder
}

test.each<[string, string, (folder: string) => void]>([
  ['complete', '', () => {}],
  ['missing', 'npm ci', folder => rmSync(join(folder, 'node_modules'), { recursive: true })],
  ['without a package', 'npm ci', folder => rmSync(join(folder, 'node_modules/tool'), { recursive: true })],
  ['without the commands', 'npm ci', folder => rmSync(join(folder, 'node_modules/.bin'), { recursive: true })],
  ['cut short', 'npm ci', folder => truncateSync(join(folder, 'node_modules/.package-lock.json'), 20)],
])('an installation that is %s leads to "%s"', (_, expected, spoil) => {
  const folder = newProject()
  spoil(folder)
  const script = "import('./scripts/setup.mjs').then(({ ensurePackages }) => ensurePackages())"
  const env = { ...process.env, PATH: `${folder}${delimiter}${process.env['PATH']}` }
  const output = execFileSync(process.execPath, ['-e', script], { cwd: folder, env, encoding: 'utf8' })
  expect(output.replace('Installing packages …', '').trim()).toBe(expected)
})
