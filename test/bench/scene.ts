/** Measures the 3D scene of the demo's largest floor, with 2,000 workspaces and 3,000 components. */
import type { Browser, Page } from 'playwright'
import { fetchText, startServerWithLargeFloor } from './largeFloor.ts'
import { phoneScreen } from './phone.ts'
import { medianOf, printValue } from './report.ts'
import type { SceneTimes } from './scenePage.ts'

const runCount = 7

export async function benchScene(browser: Browser, pagesUrl: string): Promise<void> {
  const page = await browser.newPage({ ...phoneScreen, deviceScaleFactor: 2 })
  await serveModels(page)
  await page.goto(`${pagesUrl}/scene.html`)
  await page.waitForFunction(() => 'measureScene' in window)
  // The first run isn't counted, because it also loads scripts.
  await page.evaluate(() => window.measureScene.floor())
  const runs: SceneTimes[] = []
  for (let run = 0; run < runCount; run++) runs.push(await page.evaluate(() => window.measureScene.floor()))

  const memoryBefore = await getUsedMemory(page)
  await page.evaluate(() => window.measureScene.openFloors(25))
  const memoryAfter = await getUsedMemory(page)
  await page.close()
  printResults(runs, memoryAfter - memoryBefore)
}

/** Gives the page the graph models of the floor and its building, at the URLs that `scenePage.ts` requests. */
async function serveModels(page: Page): Promise<void> {
  const { dataUrl, token, buildingId, floorId, closeServer } = await startServerWithLargeFloor()
  const models = {
    building: await fetchText(dataUrl, token, `building/${buildingId}/gmodel`),
    floor: await fetchText(dataUrl, token, `floor/${floorId}/gmodel`),
  }
  await closeServer()
  for (const [name, model] of Object.entries(models)) {
    await page.route(`**/models/${name}`, route => route.fulfill({ body: model, contentType: 'application/json' }))
  }
}

/** Returns the bytes that are still in use after a garbage collection. */
async function getUsedMemory(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devTools.send('Runtime.getHeapUsage')
  return usedSize
}

function printResults(runs: readonly SceneTimes[], keptMemory: number): void {
  const median = (name: keyof SceneTimes) => medianOf(runs, name)
  console.log('Floor of 2,000 workspaces and 3,000 components, drawn without a graphics card (median)')
  const minimumNote = `(${median('parseAndUpload').toFixed(0)} ms to parse and upload it)`
  printValue('first picture', median('firstPicture'), 'ms', minimumNote)
  printValue('with all its furniture', median('wholeFloor'), 'ms')
  printValue('longest frame while turning', median('longestFrame'), 'ms')
  printValue('taps a second', median('tapsPerSecond'), '')
  printValue('draw calls', median('drawCalls'), '')
  printValue('memory kept after 25 floors', keptMemory / 1e6, 'MB')
}
