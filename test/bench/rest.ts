/** What a page costs that nobody touches, after a floor was seen: its picture stays in the page. */
import type { Browser } from 'playwright'
import { signInWithoutForm } from '../signInWithoutForm.ts'
import { startApp } from './app.ts'

const seconds = 5

export async function benchRest(browser: Browser): Promise<void> {
  const demo = await startApp('small')
  const page = await browser.newPage({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  await page.addInitScript(() => {
    const { requestAnimationFrame } = window
    window.requestedFrames = 0
    window.requestAnimationFrame = action => {
      window.requestedFrames++
      return requestAnimationFrame(action)
    }
  })
  await page.goto(await signInWithoutForm(page, demo, '2_6@example.org'))
  await page.locator('#location [data-role=gridViewItem]').first().waitFor()
  await page.evaluate('$.selectFloor(2, true)')
  await page.locator('[data-link=floor]').click()
  await page.locator('#floorGraphicsOutput canvas').waitFor()
  await page.locator('#graphicsLoadingScreen').waitFor({ state: 'hidden' })
  await page.locator('#informationNavBarItem').click()
  await page.waitForTimeout(3000)

  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Performance.enable')
  const measure = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    const work = metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
    return { work, frames: await page.evaluate(() => window.requestedFrames) }
  }
  const before = await measure()
  await page.waitForTimeout(seconds * 1000)
  const after = await measure()
  const eachSecond = (name: keyof typeof before) => ((after[name] - before[name]) / seconds).toFixed(1).padStart(7)
  console.log('Page of 2_6 at rest, after a floor was seen')
  console.log(`  frames a second                         ${eachSecond('frames')}`)
  console.log(`  work in each second                     ${eachSecond('work')} ms`)
  await page.close()
  await demo.close()
}

declare global {
  interface Window {
    requestedFrames: number
  }
}
