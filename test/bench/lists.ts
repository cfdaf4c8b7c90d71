/** Measures lists and page changes. */
import type { Browser } from 'playwright'
import { phoneWithTouch, slowDownProcessor } from './phone.ts'
import { compare, printComparison } from './report.ts'

export async function benchLists(browser: Browser, pagesUrl: string): Promise<void> {
  const page = await browser.newPage(phoneWithTouch)
  await page.goto(`${pagesUrl}/lists.html`)
  await page.waitForFunction(() => 'measureLists' in window)
  await slowDownProcessor(page)
  const comparison = await compare(5, kind => page.evaluate(kind => window.measureLists(kind), kind))
  await page.close()

  console.log('Lists and pages, on a four times slower processor (median, compared with plain elements)')
  printComparison('fill a block with 2,000 items', 'fill', comparison)
  printComparison('open a block of 2,000 items', 'open', comparison)
  printComparison('longest frame of a page change', 'pageChange', comparison)
}
