/** Measures a map with 5,000 buildings. */
import type { Browser, Page } from 'playwright'
import { phoneScreen, slowDownProcessor } from './phone.ts'
import { recordFrames } from './recordFrames.ts'
import { compare, printComparison } from './report.ts'

export async function benchMap(browser: Browser, pagesUrl: string): Promise<void> {
  const comparison = await compare(3, async kind => {
    const page = await browser.newPage({ ...phoneScreen, deviceScaleFactor: 2.625 })
    await page.goto(`${pagesUrl}/map.html`)
    await page.waitForFunction(() => 'showBuildingsOn' in window)
    await slowDownProcessor(page)
    const show = await page.evaluate(kind => window.showBuildingsOn[kind](), kind)
    await page.waitForTimeout(1000)
    const pan = await measureLongestFrameOfDrag(page)
    await page.waitForTimeout(1000)
    const zoom = await countLongFramesOfZoom(page)
    await page.close()
    return { show, pan, zoom }
  })
  console.log('Map of 5,000 buildings, on a four times slower processor (median, compared with plain markers)')
  printComparison('put them on the map', 'show', comparison)
  printComparison('longest frame while panning', 'pan', comparison)
  printComparison('frames over 50 ms in a short zoom', 'zoom', comparison, '')
}

/** Drags the map to all sides, so far that new markers become visible. */
async function measureLongestFrameOfDrag(page: Page): Promise<number> {
  await page.mouse.move(200, 300)
  await page.mouse.down()
  const frameTimes = await recordFrames(page, async () => {
    await page.mouse.move(20, 300, { steps: 15 })
    await page.mouse.move(380, 40, { steps: 15 })
    await page.mouse.move(380, 550, { steps: 15 })
    await page.mouse.move(20, 550, { steps: 15 })
  })
  await page.mouse.up()
  return Math.max(...frameTimes)
}

/** Zooms in by two levels and out again, with the map's buttons. */
async function countLongFramesOfZoom(page: Page): Promise<number> {
  const frameTimes = await recordFrames(page, async () => {
    for (const direction of ['in', 'in', 'out', 'out']) {
      await page.locator(`.leaflet-control-zoom-${direction}`).click()
      await page.waitForTimeout(400)
    }
  })
  return frameTimes.filter(time => time > 50).length
}
