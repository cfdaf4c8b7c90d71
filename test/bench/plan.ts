/** Measures the drawing of a floor with 2,000 workspaces. */
import type { Browser, Page } from 'playwright'
import { startServerWithLargeFloor } from './largeFloor.ts'
import { phoneScreen, slowDownProcessor } from './phone.ts'
import { recordFrames } from './recordFrames.ts'
import { compare, printComparison } from './report.ts'

export async function benchPlan(browser: Browser, pagesUrl: string): Promise<void> {
  const { dataUrl, token, floorId, closeServer } = await startServerWithLargeFloor()
  const comparison = await compare(3, async kind => {
    const page = await browser.newPage({ ...phoneScreen, deviceScaleFactor: 2.625 })
    await page.goto(`${pagesUrl}/plan.html`)
    await page.waitForFunction(() => 'showPlan' in window)
    await page.evaluate(options => window.showPlan(options), { kind, dataUrl, token, floorId })
    await slowDownProcessor(page)
    await page.waitForTimeout(2000)
    await page.mouse.move(200, 400)
    const zoom = await measureLongestFrame(page, () => zoomInAndOut(page))
    await page.mouse.down()
    const pan = await measureLongestFrame(page, () => drag(page))
    await page.close()
    return { pan, zoom }
  })
  await closeServer()
  console.log('Floor of 2,000 workspaces, on a four times slower processor (median, compared with svg-pan-zoom)')
  printComparison('longest frame while panning', 'pan', comparison)
  printComparison('longest frame while zooming', 'zoom', comparison)
}

async function zoomInAndOut(page: Page): Promise<void> {
  for (let step = 0; step < 3; step++) await page.mouse.wheel(0, -100)
  for (let step = 0; step < 3; step++) await page.mouse.wheel(0, 100)
}

async function drag(page: Page): Promise<void> {
  await page.mouse.move(100, 300, { steps: 4 })
  await page.mouse.move(300, 500, { steps: 4 })
  await page.mouse.move(200, 400, { steps: 4 })
}

/** Returns the duration of the longest frame until half a second after the action. By then, the drawing is complete. */
async function measureLongestFrame(page: Page, action: () => Promise<void>): Promise<number> {
  const frameTimes = await recordFrames(page, async () => {
    await action()
    await page.waitForTimeout(500)
  })
  return Math.max(...frameTimes)
}
