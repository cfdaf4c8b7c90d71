/** `npm run bench`: measures how fast the app is, and prints the results. All benchmarks use the same browser. */
import { chromium } from 'playwright'
import { createServer } from 'vite'
import { chromiumOptions, packagesToPrebundle } from '../chromium.ts'
import { withBuiltApp } from './builtApp.ts'
import { benchIdlePage } from './idlePage.ts'
import { benchLargeOrganisation } from './largeOrganisation.ts'
import { benchLists } from './lists.ts'
import { benchMap } from './map.ts'
import { benchPlan } from './plan.ts'
import { benchScene } from './scene.ts'
import { benchSelect } from './select.ts'
import { benchStart } from './start.ts'

/** Serves the pages in this folder, and compiles them with the app's sources. */
const pageServer = await createServer({
  mode: 'demo',
  logLevel: 'error',
  server: { host: '127.0.0.1', port: 0, hmr: false, watch: null },
  optimizeDeps: { include: [...packagesToPrebundle, 'svg-pan-zoom'] },
})
await pageServer.listen()
const pagesUrl = `${pageServer.resolvedUrls!.local[0]}test/bench`
const browser = await chromium.launch(chromiumOptions())
try {
  await benchLists(browser, pagesUrl)
  await benchSelect(browser, pagesUrl)
  await benchMap(browser, pagesUrl)
  await benchPlan(browser, pagesUrl)
  await benchScene(browser, pagesUrl)
  await withBuiltApp(async appFolder => {
    await benchIdlePage(browser, appFolder)
    await benchStart(browser, appFolder)
    await benchLargeOrganisation(browser, appFolder)
  })
} finally {
  await browser.close()
  await pageServer.close()
}
