import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { readBuildSettings } from './settings.ts'

test('a build fails and names the settings that are empty or missing', () => {
  const folder = mkdtempSync(join(tmpdir(), 'settings-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const { vorholdHost: _, ...otherSettings } = readBuildSettings('demo/settings.json')
  const file = join(folder, 'settings.json')
  writeFileSync(file, JSON.stringify({ ...otherSettings, mapTiles: '' }))
  expect(() => readBuildSettings(file)).toThrow(`${file} has no value for vorholdHost, mapTiles.`)
})
