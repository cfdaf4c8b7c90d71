/** Simulates the size, processor and network of a phone. */
import type { Page } from 'playwright'

/** Options for a page with the size of a phone's screen. */
export const phoneScreen = { viewport: { width: 412, height: 915 } }

export const phoneWithTouch = { ...phoneScreen, isMobile: true, hasTouch: true }

/** Makes the page's processor four times slower. */
export async function slowDownProcessor(page: Page): Promise<void> {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

interface LoadedData {
  bytes: number
  requests: number
}

/**
 * Gives the page 10 Mbit/s and a latency of 60 ms. Returns a record of what the page has loaded, which grows with each
 * response.
 */
export async function slowDownNetwork(page: Page): Promise<LoadedData> {
  const devTools = await page.context().newCDPSession(page)
  const loaded = { bytes: 0, requests: 0 }
  devTools.on('Network.loadingFinished', ({ encodedDataLength }) => {
    loaded.bytes += encodedDataLength
    loaded.requests++
  })
  // By default, the DevTools keep a copy of each response. Copying a large one blocks the page for seconds.
  await devTools.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 })
  const bytesPerSecond = 10_000_000 / 8
  await devTools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 60,
    downloadThroughput: bytesPerSecond,
    uploadThroughput: bytesPerSecond,
  })
  return loaded
}
