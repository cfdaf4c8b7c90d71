import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { readBuildSettings } from './build/settings.ts'
import { typefaces } from './build/typeface.ts'
import { chromiumOptions, packagesToPrebundle } from './test/chromium.ts'

/** Use a copy in each project, because Vitest removes the entries. */
const define = { BUILD_SETTINGS: JSON.stringify(readBuildSettings('demo/settings.json')) }

/** The timeouts are long because the machine may be busy. The three kinds of tests run one after another. */
const timeoutsAndOrder = (groupOrder: number) => ({
  testTimeout: 120_000,
  expect: { poll: { timeout: 30_000 } },
  sequence: { groupOrder },
})

/**
 * There are three kinds of tests. `x.test.ts` tests code that doesn't need a page, in Node. `x.page.test.ts` runs in a
 * real browser. The tests in `test/journeys/` use the built app with the demo's servers.
 */
export default defineConfig({
  test: {
    projects: [
      {
        define: { ...define },
        plugins: [typefaces()],
        test: {
          name: 'node',
          ...timeoutsAndOrder(0),
          include: ['{src,demo,test,scripts,build}/**/*.test.ts'],
          exclude: ['**/*.page.test.ts', 'test/journeys/**'],
        },
      },
      {
        define: { ...define },
        plugins: [typefaces()],
        optimizeDeps: { include: packagesToPrebundle },
        test: {
          name: 'browser',
          ...timeoutsAndOrder(1),
          include: ['src/**/*.page.test.ts'],
          setupFiles: ['test/separateTaps.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: chromiumOptions() }),
            instances: [{ browser: 'chromium', viewport: { width: 412, height: 800 } }],
          },
        },
      },
      {
        test: {
          name: 'journeys',
          include: ['test/journeys/**/*.test.ts'],
          globalSetup: ['test/journeys/buildApp.ts'],
          hookTimeout: 60_000,
          ...timeoutsAndOrder(2),
        },
      },
    ],
  },
})
