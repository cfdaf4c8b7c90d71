/** How fast a select offers 3,000 options and filters them, beside plain elements, on a simulated phone. */
import type { Browser } from 'playwright'
import { printTimes } from './report.ts'
import type { SelectTimes } from './selectPage.ts'

const runs = 5

export async function benchSelect(browser: Browser, sourceUrl: string): Promise<void> {
  const page = await browser.newPage({ viewport: { width: 412, height: 915 }, isMobile: true, hasTouch: true })
  await page.goto(`${sourceUrl}test/bench/select.html`)
  await page.waitForFunction(() => 'measureSelect' in window)
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })

  const ours: SelectTimes[] = []
  const plain: SelectTimes[] = []
  for (let run = 0; run < runs; run++) {
    ours.push(await page.evaluate(() => window.measureSelect.ours()))
    plain.push(await page.evaluate(() => window.measureSelect.plain()))
  }
  await page.close()

  console.log('Select of 3,000 options, on a four times slower processor (median, beside plain elements)')
  printTimes('open them: at most 200 ms', 'open', ours, plain)
  printTimes('filter them: at most 100 ms', 'filter', ours, plain)
}
