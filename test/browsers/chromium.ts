/** Starts Chromium for a test. */
import { chromium } from 'playwright'
import { onTestFinished } from 'vitest'
import { chromiumOptions } from '../chromium.ts'
import { type Driver, windowSize } from './driver.ts'

export async function startChromium(): Promise<Driver> {
  const browser = await chromium.launch(chromiumOptions())
  onTestFinished(() => browser.close())
  const page = await browser.newPage({ viewport: windowSize })
  return {
    open: url => page.goto(url),
    evaluate: expression => page.evaluate(expression),
    tap: (x, y) => page.mouse.click(x, y),
    async press(...keys) {
      for (const key of keys) await page.keyboard.press(key)
    },
    // Users choose the time in the browser's picker, which tests can't reach.
    enterTime: time => page.locator(':focus').fill(time),
    takeScreenshot: async () => (await page.screenshot()).toString('base64'),
  }
}
