/** How a map of 5,000 buildings does beside plain markers of the same library, on a simulated phone. */
import type { Browser, Page } from 'playwright'
import { printTimes } from './report.ts'

const runs = 3

interface Times {
  show: number
  pan: number
  zoom: number
}

export async function benchMap(browser: Browser, sourceUrl: string): Promise<void> {
  const ours: Times[] = []
  const plain: Times[] = []
  for (let run = 0; run < runs; run++) {
    ours.push(await measure(browser, sourceUrl, 'ours'))
    plain.push(await measure(browser, sourceUrl, 'plain'))
  }
  console.log('Map of 5,000 buildings, on a four times slower processor (median, beside plain markers)')
  printTimes('put them on the map', 'show', ours, plain)
  printTimes('longest frame while panning', 'pan', ours, plain)
  printTimes('frames over 50 ms in a short zoom', 'zoom', ours, plain, '')
}

async function measure(browser: Browser, sourceUrl: string, kind: 'ours' | 'plain'): Promise<Times> {
  const page = await browser.newPage({ viewport: { width: 412, height: 915 }, deviceScaleFactor: 2.625 })
  await page.goto(`${sourceUrl}test/bench/map.html`)
  await page.waitForFunction(() => 'measureMap' in window)
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const show = await page.evaluate(kind => window.measureMap.show(kind), kind)
  await page.waitForTimeout(1000)
  const pan = await longestFrameOfDrag(page)
  const zoom = await longFramesOfZoom(page)
  await page.close()
  return { show, pan, zoom }
}

/** Drags the map to all sides, farther than what is drawn beyond the view's edges. */
async function longestFrameOfDrag(page: Page): Promise<number> {
  await page.mouse.move(200, 300)
  await page.mouse.down()
  await page.evaluate(() => window.measureMap.watchFrames())
  for (const [x, y] of [
    [20, 300],
    [380, 40],
    [380, 550],
    [20, 550],
  ] as const)
    await page.mouse.move(x, y, { steps: 15 })
  const frames = await page.evaluate(() => window.measureMap.frames())
  await page.mouse.up()
  return Math.max(...frames)
}

/** Two levels closer and back, by the map's buttons. */
async function longFramesOfZoom(page: Page): Promise<number> {
  await page.waitForTimeout(1000)
  await page.evaluate(() => window.measureMap.watchFrames())
  for (const button of ['in', 'in', 'out', 'out']) {
    await page.locator(`.leaflet-control-zoom-${button}`).click()
    await page.waitForTimeout(400)
  }
  const frames = await page.evaluate(() => window.measureMap.frames())
  return frames.filter(time => time > 50).length
}
