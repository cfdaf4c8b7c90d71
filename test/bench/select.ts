/** Measures a select with 3,000 options. */
import type { Browser } from 'playwright'
import { phoneWithTouch, slowDownProcessor } from './phone.ts'
import { compare, printComparison } from './report.ts'

/**
 * The page gets the slower processor only once it is ready, so its loading isn't slowed down.
 */
export async function benchSelect(browser: Browser, pagesUrl: string): Promise<void> {
  const page = await browser.newPage(phoneWithTouch)
  await page.goto(`${pagesUrl}/select.html`)
  // `selectPage.ts` sets this property in its last statement, so by then the select and its
  // options exist.
  await page.waitForFunction(() => 'measureSelect' in window)
  await slowDownProcessor(page)
  // Playwright runs the inner function in the page, where it can't see variables from here, so
  // `kind` is passed as an argument.
  const comparison = await compare(5, kind => page.evaluate(kind => window.measureSelect[kind](), kind))
  await page.close()

  console.log('Select with 3,000 options, on a four times slower processor (median, compared with plain elements)')
  printComparison('open it: at most 200 ms', 'open', comparison)
  printComparison('filter it: at most 100 ms', 'filter', comparison)
}
