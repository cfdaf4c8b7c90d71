import { defineConfig } from 'vite'
import { library } from './build/library.ts'
import { licenses } from './build/licenses.ts'
import { pages } from './build/pages.ts'
import { readBuildSettings } from './build/settings.ts'
import { sharedCode } from './build/sharedCode.ts'
import { typefaces } from './build/typeface.ts'

/**
 * `vite build` builds the app for an organisation, with the settings in `settings.json` or in the file that the
 * environment variable SETTINGS names. `--mode demo` builds it for the demo and the tests, with the workbench and the
 * simulated phone.
 */
export default defineConfig(({ mode }) => {
  const forDemo = mode === 'demo'
  const settingsFile = process.env['SETTINGS'] ?? (forDemo ? 'demo/settings.json' : 'settings.json')
  return {
    // With relative addresses, the package works in any folder of a web server.
    base: './',
    define: {
      BUILD_SETTINGS: JSON.stringify(readBuildSettings(settingsFile)),
    },
    // The examples of organisations' own pages are beside the demo's `index.html`, but not in the package.
    publicDir: forDemo && 'demo/ownPages',
    plugins: [pages({ forDemo }), library(), sharedCode(), typefaces(), licenses()],
    build: {
      outDir: forDemo ? 'dist/demo' : 'dist/app',
      emptyOutDir: true,
      // Update the README, too, if you change these versions.
      target: ['chrome111', 'firefox121', 'ios16.4', 'safari16.4'],
      // In kB. Only three.js is this large, and it is loaded late. `npm run size` checks the size of each page.
      chunkSizeWarningLimit: 600,
    },
  }
})
