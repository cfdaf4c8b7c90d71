/** The built app with a demo organisation behind it, for the benches that use it as people do. */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { Page } from 'playwright'
import { type Demo, startDemo } from '../../demo/start.ts'

let folder: string | undefined

export function startApp(size: 'small' | 'large'): Promise<Demo> {
  folder ??= buildApp()
  return startDemo({ port: 0, folder, size })
}

function buildApp(): string {
  const built = mkdtempSync(join(tmpdir(), 'roomvio-'))
  process.once('exit', () => rmSync(built, { recursive: true }))
  const build = ['build', '--mode', 'demo', '--outDir', built, '--emptyOutDir', '--logLevel', 'warn']
  execFileSync(resolve(import.meta.dirname, '../../node_modules/.bin/vite'), build)
  return built
}

export async function simulatePhone(page: Page): Promise<{ bytes: number; requests: number }> {
  const devtools = await page.context().newCDPSession(page)
  const loaded = { bytes: 0, requests: 0 }
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => {
    loaded.bytes += encodedDataLength
    loaded.requests++
  })
  // Users' browsers keep no copies of the answers, which would make frames of seconds out of large ones.
  await devtools.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 })
  const speed = 10_000_000 / 8
  const network = { offline: false, latency: 60, downloadThroughput: speed, uploadThroughput: speed }
  await devtools.send('Network.emulateNetworkConditions', network)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return loaded
}
