/** What a start costs on a simulated phone: from the launcher, signed in already, to the list of the map page. */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { startDemo } from '../../demo/start.ts'
import { deviceWait } from '../../src/platform/bridge.ts'
import { signInByHand } from '../signInByHand.ts'

export async function benchStart(browser: Browser): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'roomvio-'))
  const build = ['build', '--mode', 'demo', '--outDir', folder, '--emptyOutDir', '--logLevel', 'warn']
  execFileSync(resolve(import.meta.dirname, '../../node_modules/.bin/vite'), build)
  const demo = await startDemo({ port: 0, folder })
  const page = await browser.newPage({ viewport: { width: 412, height: 915 } })
  await signInByHand(page, demo, '2_6@example.org')
  const loaded = await simulatePhone(page)

  const start = Date.now()
  await page.goto(`${demo.appUrl}/index.html`)
  // Looks at every frame; a locator would look twice a second.
  await page.waitForFunction(() => document.querySelector('#location [data-role=gridViewItem]'))
  // The launcher waits for a device that doesn't come.
  const time = Date.now() - start - deviceWait

  console.log('Start of 2_6 on a four times slower processor, 10 Mbit/s, 60 ms, first visit')
  console.log(
    `  from the launcher to a usable map page    ${String(time).padStart(5)} ms  after the wait of ${deviceWait} ms for a device`,
  )
  console.log(
    `  loaded until then                         ${String(Math.round(loaded.bytes / 1000)).padStart(5)} kB  in ${loaded.requests} requests`,
  )
  await page.close()
  await demo.close()
  rmSync(folder, { recursive: true })
}

async function simulatePhone(page: Page): Promise<{ bytes: number; requests: number }> {
  const devtools = await page.context().newCDPSession(page)
  const loaded = { bytes: 0, requests: 0 }
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => {
    loaded.bytes += encodedDataLength
    loaded.requests++
  })
  await devtools.send('Network.enable')
  const speed = 10_000_000 / 8
  const network = { offline: false, latency: 60, downloadThroughput: speed, uploadThroughput: speed }
  await devtools.send('Network.emulateNetworkConditions', network)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return loaded
}
