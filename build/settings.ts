/** Reads the settings that a build puts into the app, and refuses a build that lacks one. */
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { BuildSettings } from '../src/platform/buildSettings.ts'

const root = resolve(import.meta.dirname, '..')

function read(file: string): BuildSettings {
  return JSON.parse(readFileSync(resolve(root, file), 'utf8'))
}

/** The file is named from the project's folder. */
export function readBuildSettings(file: string): BuildSettings {
  const settings = read(file)
  // The demo's file names every setting there is.
  const names = Object.keys(read('demo/settings.json')) as (keyof BuildSettings)[]
  const missing = names.filter(name => !settings[name])
  if (missing.length > 0) throw new Error(`${file} gives no value for ${missing.join(', ')}.`)
  return settings
}
