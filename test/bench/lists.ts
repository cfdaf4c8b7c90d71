/** How fast lists and page changes are, beside the same work done with plain elements, on a simulated phone. */
import type { Browser } from 'playwright'
import type { Times } from './listsPage.ts'
import { printTimes } from './report.ts'

const runs = 5

export async function benchLists(browser: Browser, sourceUrl: string): Promise<void> {
  const page = await browser.newPage({ viewport: { width: 412, height: 915 }, isMobile: true, hasTouch: true })
  await page.goto(`${sourceUrl}test/bench/lists.html`)
  await page.waitForFunction(() => 'measure' in window)
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

  const ours: Times[] = []
  const plain: Times[] = []
  for (let run = 0; run < runs; run++) {
    ours.push(await page.evaluate(() => window.measure.components()))
    plain.push(await page.evaluate(() => window.measure.plain()))
  }
  await page.close()

  console.log('Lists and pages, on a four times slower processor (median, beside plain elements)')
  printTimes('fill a block with 2,000 items', 'fill', ours, plain)
  printTimes('open a block of 2,000 items', 'open', ours, plain)
  printTimes('longest frame of a page change', 'pageChange', ours, plain)
}
