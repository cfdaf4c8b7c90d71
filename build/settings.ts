/** Reads and checks the settings that are compiled into the app. */
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { BuildSettings } from '../src/platform/buildSettings.ts'

const projectFolder = resolve(import.meta.dirname, '..')

function readSettings(file: string): BuildSettings {
  return JSON.parse(readFileSync(resolve(projectFolder, file), 'utf8'))
}

/** Reads a settings file, whose path is relative to the project's folder. Throws if a setting is missing or empty. */
export function readBuildSettings(file: string): BuildSettings {
  const settings = readSettings(file)
  // The demo's file contains all settings that exist.
  const names = Object.keys(readSettings('demo/settings.json')) as (keyof BuildSettings)[]
  const missingNames = names.filter(name => !settings[name])
  if (missingNames.length > 0) throw new Error(`${file} has no value for ${missingNames.join(', ')}.`)
  return settings
}
