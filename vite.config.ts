import { defineConfig } from 'vite'
import { library } from './build/library.ts'
import { licenses } from './build/licenses.ts'
import { pages } from './build/pages.ts'
import { readBuildSettings } from './build/settings.ts'
import { sharedCode } from './build/sharedCode.ts'
import { typefaces } from './build/typeface.ts'

/**
 * `vite build` makes the app for an organisation's own servers, with the values of `settings.json` or of the file that
 * the environment names in SETTINGS. `--mode demo` makes the one that the demo serves and the journeys test, with the
 * workbench and the simulated phone in it.
 */
export default defineConfig(({ mode }) => {
  const forDemo = mode === 'demo'
  const settingsFile = process.env['SETTINGS'] ?? (forDemo ? 'demo/settings.json' : 'settings.json')
  return {
    // Every address is relative, so that the package runs from any folder of a web host.
    base: './',
    define: {
      BUILD_SETTINGS: JSON.stringify(readBuildSettings(settingsFile)),
    },
    plugins: [pages({ withWorkbench: forDemo }), library(), sharedCode(), typefaces(), licenses()],
    build: {
      outDir: forDemo ? 'dist/demo' : 'dist/app',
      emptyOutDir: true,
      // The README names them.
      target: ['chrome111', 'firefox121', 'ios16.4', 'safari16.4'],
      // In kB. The library that draws in three dimensions is fetched late; `npm run size` weighs what people wait for.
      chunkSizeWarningLimit: 600,
    },
  }
})
