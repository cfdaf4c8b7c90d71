/** Measures how much an idle page still works after the user has opened a floor, whose picture remains in the page. */
import type { Browser, CDPSession, Page } from 'playwright'
import { startDemo } from '../../demo/start.ts'
import { signInWithoutForm } from '../signInWithoutForm.ts'
import { phoneScreen } from './phone.ts'

const measuredSeconds = 5

export async function benchIdlePage(browser: Browser, appFolder: string): Promise<void> {
  const demo = await startDemo({ port: 0, folder: appFolder })
  const page = await browser.newPage({ ...phoneScreen, reducedMotion: 'reduce' })
  await page.addInitScript(countRequestedFrames)
  await page.goto(await signInWithoutForm(page, demo, '2_6@example.org'))
  await openFloorAndLeave(page)
  await page.waitForTimeout(3000)

  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Performance.enable')
  const costBefore = await getCost(page, devTools)
  await page.waitForTimeout(measuredSeconds * 1000)
  const costAfter = await getCost(page, devTools)
  const formatPerSecond = (name: keyof typeof costBefore) =>
    ((costAfter[name] - costBefore[name]) / measuredSeconds).toFixed(1).padStart(7)
  console.log('Idle page of 2_6, after a floor was opened')
  console.log(`  frames a second                         ${formatPerSecond('frames')}`)
  console.log(`  work in each second                     ${formatPerSecond('workTime')} ms`)
  await page.close()
  await demo.close()
}

/** Runs in the page, before the app's scripts. Counts the frames that they request. */
function countRequestedFrames(): void {
  const { requestAnimationFrame } = window
  window.requestedFrames = 0
  window.requestAnimationFrame = callback => {
    window.requestedFrames++
    return requestAnimationFrame(callback)
  }
}

async function openFloorAndLeave(page: Page): Promise<void> {
  await page.locator('#location [data-role=gridViewItem]').first().waitFor()
  await page.evaluate('$.selectFloor(2, true)')
  await page.locator('[data-link=floor]').click()
  await page.locator('#floorGraphicsOutput canvas').waitFor()
  await page.locator('#graphicsLoadingScreen').waitFor({ state: 'hidden' })
  await page.locator('#informationNavBarItem').click()
}

/** Returns how long the page has worked so far, in milliseconds, and how many frames it has requested. */
async function getCost(page: Page, devTools: CDPSession): Promise<{ workTime: number; frames: number }> {
  const { metrics } = await devTools.send('Performance.getMetrics')
  const secondsOfWork = metrics.find(({ name }) => name === 'TaskDuration')!.value
  return { workTime: secondsOfWork * 1000, frames: await page.evaluate(() => window.requestedFrames) }
}

declare global {
  interface Window {
    requestedFrames: number
  }
}
