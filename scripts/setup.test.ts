import { execFileSync } from 'node:child_process'
import { chmodSync, cpSync, mkdirSync, mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

/** Creates a project with one installed package, and a fake npm that only prints its first argument. */
function createProject() {
  const folder = mkdtempSync(join(tmpdir(), 'set up-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const writeJson = (file: string, content: unknown) => writeFileSync(join(folder, file), JSON.stringify(content))
  const tool = { version: '1.0.0', bin: { tool: 'tool.js' } }
  const forOtherSystems = { version: '1.0.0', optional: true }
  for (const name of ['node_modules/.bin', 'node_modules/tool']) mkdirSync(join(folder, name), { recursive: true })
  writeJson('package-lock.json', {
    packages: { '': {}, 'node_modules/tool': tool, 'node_modules/other': forOtherSystems },
  })
  writeJson('node_modules/.package-lock.json', { packages: { 'node_modules/tool': tool } })
  writeJson('node_modules/tool/package.json', {})
  writeJson('node_modules/.bin/tool', '')
  writeFileSync(join(folder, 'npm'), '#!/bin/sh\necho "npm $1"')
  chmodSync(join(folder, 'npm'), 0o755)
  cpSync(import.meta.dirname, join(folder, 'scripts'), { recursive: true })
  return folder
}

test.each<[string, string, (folder: string) => void]>([
  ['is complete', '', () => {}],
  ['is missing', 'npm ci', folder => rmSync(join(folder, 'node_modules'), { recursive: true })],
  ['lacks a package', 'npm ci', folder => rmSync(join(folder, 'node_modules/tool'), { recursive: true })],
  ['lacks the commands', 'npm ci', folder => rmSync(join(folder, 'node_modules/.bin'), { recursive: true })],
  ['was interrupted', 'npm ci', folder => truncateSync(join(folder, 'node_modules/.package-lock.json'), 20)],
])('for an installation that %s, the setup runs "%s"', (_, expectedCommand, damage) => {
  const folder = createProject()
  damage(folder)
  const script = "import('./scripts/setup.mjs').then(({ ensurePackages }) => ensurePackages())"
  const env = { ...process.env, PATH: `${folder}${delimiter}${process.env['PATH']}` }
  const output = execFileSync(process.execPath, ['-e', script], { cwd: folder, env, encoding: 'utf8' })
  expect(output.replace('Installing packages …', '').trim()).toBe(expectedCommand)
})
