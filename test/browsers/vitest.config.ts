/*
 * Makes Vitest run a single journey file, with the folder two levels up as the root for relative
 * paths.
 */
import { resolve } from 'node:path'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  root: resolve(import.meta.dirname, '../..'),
  test: {
    include: ['test/browsers/journey.ts'],
    globalSetup: ['test/journeys/buildApp.ts'],
    testTimeout: 300_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 30_000 } },
  },
})
