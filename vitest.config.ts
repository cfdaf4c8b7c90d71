import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { readBuildSettings } from './build/settings.ts'
import { typefaces } from './build/typeface.ts'
import { packagesOfPages, quietChromium } from './test/chromium.ts'

/** Copied for each project: Vitest empties the object that it is given. */
const define = { BUILD_SETTINGS: JSON.stringify(readBuildSettings('demo/settings.json')) }

/** Tests wait for states, however busy the machine is; the three kinds run one after the other. */
const patience = (groupOrder: number) => ({
  testTimeout: 120_000,
  expect: { poll: { timeout: 30_000 } },
  sequence: { groupOrder },
})

/**
 * Three kinds of tests. `x.test.ts` is pure code, in Node. `x.page.test.ts` touches the page, in a real browser.
 * `test/journeys/` drives the built app against the demo's servers.
 */
export default defineConfig({
  test: {
    projects: [
      {
        define: { ...define },
        plugins: [typefaces()],
        test: {
          name: 'node',
          ...patience(0),
          include: ['{src,demo,test,scripts,build}/**/*.test.ts'],
          exclude: ['**/*.page.test.ts', 'test/journeys/**'],
        },
      },
      {
        define: { ...define },
        plugins: [typefaces()],
        optimizeDeps: { include: packagesOfPages },
        test: {
          name: 'browser',
          ...patience(1),
          include: ['src/**/*.page.test.ts'],
          setupFiles: ['test/restedFinger.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: quietChromium() }),
            instances: [{ browser: 'chromium', viewport: { width: 412, height: 800 } }],
          },
        },
      },
      {
        test: {
          name: 'journeys',
          include: ['test/journeys/**/*.test.ts'],
          globalSetup: ['test/journeys/servers.ts'],
          hookTimeout: 60_000,
          ...patience(2),
        },
      },
    ],
  },
})
