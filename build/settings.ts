/** Reads the settings that a build puts into the app, and refuses a build that lacks one. */
import { readFileSync } from 'node:fs'
import type { BuiltSettings } from '../src/platform/built.ts'

export function builtSettings(file: string): BuiltSettings {
  const settings = JSON.parse(readFileSync(new URL(`../${file}`, import.meta.url), 'utf8')) as BuiltSettings
  const missing = Object.entries(settings).filter(([, value]) => value === '')
  if (missing.length > 0) {
    throw new Error(`${file} gives no value for ${missing.map(([name]) => name).join(', ')}.`)
  }
  return settings
}
