import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { readBuildSettings } from './settings.ts'

test('a build needs every setting: one that is empty or left out is named', () => {
  const folder = mkdtempSync(join(tmpdir(), 'settings-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const { vorholdHost: _, ...others } = readBuildSettings('demo/settings.json')
  const file = join(folder, 'settings.json')
  writeFileSync(file, JSON.stringify({ ...others, mapTiles: '' }))
  expect(() => readBuildSettings(file)).toThrow(`${file} gives no value for vorholdHost, mapTiles.`)
})
