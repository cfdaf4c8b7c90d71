/** How the demo's largest floor does in three dimensions: 2,000 workspaces and 3,000 components. */
import type { Browser, Page } from 'playwright'
import { startDemo } from '../../demo/start.ts'
import { medianOf } from './report.ts'
import type { SceneTimes } from './scenePage.ts'

const storage = 5
const runs = 7

export async function benchScene(browser: Browser, sourceUrl: string): Promise<void> {
  const page = await browser.newPage({ viewport: { width: 412, height: 915 }, deviceScaleFactor: 2 })
  for (const [name, model] of Object.entries(await largestFloor())) {
    await page.route(`**/models/${name}`, route => route.fulfill({ body: model, contentType: 'application/json' }))
  }
  await page.goto(`${sourceUrl}test/bench/scene.html`)
  await page.waitForFunction(() => 'measureScene' in window)
  // The first time also reads the scripts.
  await page.evaluate(() => window.measureScene.floor())
  const times: SceneTimes[] = []
  for (let run = 0; run < runs; run++) times.push(await page.evaluate(() => window.measureScene.floor()))
  const before = await memory(page)
  await page.evaluate(() => window.measureScene.openFloors(25))
  const after = await memory(page)
  await page.close()
  print(times, after - before)
}

async function largestFloor(): Promise<{ building: string; floor: string }> {
  const demo = await startDemo({ port: 0, size: 'large' })
  const body = new URLSearchParams({ vorhold_useremail: '2_6@example.org', vorhold_userpassword: 'demo' })
  const signIn = await fetch(`${demo.vorholdUrl}/vorhold/rest/vorhold/v1/authenticate`, { method: 'POST', body })
  const headers = { tdTokenId: await signIn.text(), tdAppId: '3' }
  const read = async (path: string) => (await fetch(`${demo.dataUrl}/rest/v1/${path}`, { headers })).text()
  const [floor] = JSON.parse(await read(`building/${storage}/floor`))
  const models = { building: await read(`building/${storage}/gmodel`), floor: await read(`floor/${floor.id}/gmodel`) }
  await demo.close()
  return models
}

/** What is left in use after all that can be given up has been. */
async function memory(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  return usedSize
}

function print(times: readonly SceneTimes[], kept: number): void {
  const median = (name: keyof SceneTimes) => medianOf(times, name)
  const line = (text: string, value: number, unit: string, note = '') =>
    console.log(`  ${text.padEnd(42)}${value.toFixed(0).padStart(5)} ${unit}  ${note}`.trimEnd())
  console.log('Floor of 2,000 workspaces and 3,000 components, drawn without a graphics card (median)')
  line(
    'first picture',
    median('firstPicture'),
    'ms',
    `(${median('readAndUpload').toFixed(0)} ms to read and upload it)`,
  )
  line('with all its furniture', median('wholeFloor'), 'ms')
  line('longest frame while turning', median('longestFrame'), 'ms')
  line('taps a second', median('tapsPerSecond'), '')
  line('draw calls', median('drawCalls'), '')
  line('memory kept after 25 floors', kept / 1e6, 'MB')
}
