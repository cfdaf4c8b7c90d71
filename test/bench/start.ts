/** Measures the start of the app for a user who is already signed in. */
import type { Browser } from 'playwright'
import { startDemo } from '../../demo/start.ts'
import { deviceTimeout } from '../../src/platform/bridge.ts'
import { signInWithoutForm } from '../signInWithoutForm.ts'
import { phoneScreen, slowDownNetwork, slowDownProcessor } from './phone.ts'
import { printValue } from './report.ts'

export async function benchStart(browser: Browser, appFolder: string): Promise<void> {
  const demo = await startDemo({ port: 0, folder: appFolder })
  const page = await browser.newPage(phoneScreen)
  await signInWithoutForm(page, demo, '2_6@example.org')
  const loaded = await slowDownNetwork(page)
  await slowDownProcessor(page)

  const startTime = Date.now()
  await page.goto(`${demo.appUrl}/index.html`)
  // This checks the page in every frame. The `waitFor` of a locator would check it less often.
  await page.waitForFunction(() => document.querySelector('#location [data-role=gridViewItem]'))
  // In a browser, the launcher waits in vain for the device functions of a phone.
  const timeWithoutDeviceWait = Date.now() - startTime - deviceTimeout

  console.log('Start of 2_6 on a four times slower processor, 10 Mbit/s, 60 ms, first visit')
  const deviceNote = `after the wait of ${deviceTimeout} ms for a device`
  printValue('from the launcher to a usable map page', timeWithoutDeviceWait, 'ms', deviceNote)
  printValue('loaded until then', loaded.bytes / 1000, 'kB', `in ${loaded.requests} requests`)
  await page.close()
  await demo.close()
}
