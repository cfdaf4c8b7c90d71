/** What a start costs on a simulated phone: from the launcher, signed in already, to the list of the map page. */
import type { Browser } from 'playwright'
import { deviceTimeout } from '../../src/platform/bridge.ts'
import { signInWithoutForm } from '../signInWithoutForm.ts'
import { simulatePhone, startApp } from './app.ts'

export async function benchStart(browser: Browser): Promise<void> {
  const demo = await startApp('small')
  const page = await browser.newPage({ viewport: { width: 412, height: 915 } })
  await signInWithoutForm(page, demo, '2_6@example.org')
  const loaded = await simulatePhone(page)

  const start = Date.now()
  await page.goto(`${demo.appUrl}/index.html`)
  // Looks at every frame; a locator would look twice a second.
  await page.waitForFunction(() => document.querySelector('#location [data-role=gridViewItem]'))
  // The launcher waits for a device that doesn't come.
  const time = Date.now() - start - deviceTimeout

  console.log('Start of 2_6 on a four times slower processor, 10 Mbit/s, 60 ms, first visit')
  console.log(
    `  from the launcher to a usable map page    ${String(time).padStart(5)} ms  after the wait of ${deviceTimeout} ms for a device`,
  )
  console.log(
    `  loaded until then                         ${String(Math.round(loaded.bytes / 1000)).padStart(5)} kB  in ${loaded.requests} requests`,
  )
  await page.close()
  await demo.close()
}
