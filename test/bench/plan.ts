/** How the plan of a floor with 2,001 workspaces moves, beside the same drawing under a library, on a simulated phone. */
import type { Browser, Page } from 'playwright'
import { createDataManager } from '../../demo/dataManager/dataManager.ts'
import { generateOrganisation } from '../../demo/organisation/organisation.ts'
import { accounts } from '../../demo/vorhold/accounts.ts'
import { Sessions } from '../../demo/vorhold/sessions.ts'
import { printTimes } from './report.ts'

const runs = 3

interface Times {
  pan: number
  zoom: number
}

type Kind = 'ours' | 'plain'

export async function benchPlan(browser: Browser, sourceUrl: string): Promise<void> {
  const sessions = new Sessions()
  const organisation = generateOrganisation('large')
  const server = createDataManager(sessions, organisation)
  const storage = organisation.buildings.find(({ name }) => name === 'Central Storage')!
  const floor = organisation.floors.find(({ buildingId }) => buildingId === storage.id)!
  const address = [await server.listen({ host: '127.0.0.1', port: 0 }), sessions.open(accounts[0]!), floor.id] as const

  const times: Record<Kind, Times[]> = { ours: [], plain: [] }
  for (let run = 0; run < runs; run++) {
    for (const kind of ['ours', 'plain'] as const) times[kind].push(await measure(browser, sourceUrl, kind, address))
  }
  await server.close()
  console.log('Floor of 2,001 workspaces, on a four times slower processor (median, beside svg-pan-zoom)')
  printTimes('longest frame while panning', 'pan', times.ours, times.plain)
  printTimes('longest frame while zooming', 'zoom', times.ours, times.plain)
}

async function measure(
  browser: Browser,
  sourceUrl: string,
  kind: Kind,
  address: readonly [string, string, number],
): Promise<Times> {
  const page = await browser.newPage({ viewport: { width: 412, height: 915 }, deviceScaleFactor: 2.625 })
  await page.goto(`${sourceUrl}test/bench/plan.html`)
  await page.waitForFunction(() => 'measurePlan' in window)
  await page.evaluate(([kind, ...address]) => window.measurePlan.show(kind, ...address), [kind, ...address] as const)
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  await page.waitForTimeout(2000)
  await page.mouse.move(200, 400)
  const zoom = await longestFrame(page, async () => {
    for (const way of [-100, 100]) for (let step = 0; step < 3; step++) await page.mouse.wheel(0, way)
  })
  await page.mouse.down()
  const pan = await longestFrame(page, async () => {
    for (const [x, y] of [
      [100, 300],
      [300, 500],
      [200, 400],
    ] as const)
      await page.mouse.move(x, y, { steps: 4 })
  })
  await page.close()
  return { pan, zoom }
}

async function longestFrame(page: Page, act: () => Promise<void>): Promise<number> {
  await page.evaluate(() => window.measurePlan.watchFrames())
  await act()
  await page.waitForTimeout(500)
  return page.evaluate(() => window.measurePlan.longestFrame())
}
