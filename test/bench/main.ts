/** `npm run bench`: prints how fast the app is. Every bench drives the same browser. */
import { chromium } from 'playwright'
import { createServer } from 'vite'
import { chromiumOptions, packagesToPrebundle } from '../chromium.ts'
import { benchLargest } from './largest.ts'
import { benchLists } from './lists.ts'
import { benchMap } from './map.ts'
import { benchPlan } from './plan.ts'
import { benchRest } from './rest.ts'
import { benchScene } from './scene.ts'
import { benchSelect } from './select.ts'
import { benchStart } from './start.ts'

const sources = await createServer({
  mode: 'demo',
  logLevel: 'error',
  server: { host: '127.0.0.1', port: 0, hmr: false, watch: null },
  optimizeDeps: { include: [...packagesToPrebundle, 'svg-pan-zoom'] },
})
await sources.listen()
const browser = await chromium.launch(chromiumOptions())
try {
  await benchLists(browser, sources.resolvedUrls!.local[0]!)
  await benchSelect(browser, sources.resolvedUrls!.local[0]!)
  await benchMap(browser, sources.resolvedUrls!.local[0]!)
  await benchPlan(browser, sources.resolvedUrls!.local[0]!)
  await benchScene(browser, sources.resolvedUrls!.local[0]!)
  await benchRest(browser)
  await benchStart(browser)
  await benchLargest(browser)
} finally {
  await browser.close()
  await sources.close()
}
