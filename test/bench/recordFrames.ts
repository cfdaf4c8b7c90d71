import type { Page } from 'playwright'

/** Returns the durations of the page's frames during `action`, in milliseconds. The page must import `frames.ts`. */
export async function recordFrames(page: Page, action: () => Promise<void>): Promise<number[]> {
  await page.evaluate(() => window.frameRecorder.start())
  await action()
  return page.evaluate(() => window.frameRecorder.getTimes())
}
