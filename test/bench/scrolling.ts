/** How a long list of the app runs by, beside a bare page with the same rows. */
import type { Page } from 'playwright-core'
import { printTimes } from './report.ts'

const runs = 5

/** The lengths of frames, in milliseconds. */
interface Frames {
  mean: number
  longest: number
}

export async function benchScrolling(page: Page, list: string, bare: Page): Promise<void> {
  await bare.goto(new URL('/nothing-here', page.url()).href)
  await bare.setContent(await page.evaluate(rowsAlone, list))
  const ours: Frames[] = []
  const plain: Frames[] = []
  for (let run = 0; run < runs; run++) {
    await page.bringToFront()
    ours.push(await page.evaluate(scroll, list))
    await bare.bringToFront()
    plain.push(await bare.evaluate(scroll, 'body'))
  }
  await page.bringToFront()
  printTimes('  its mean frame (beside a bare page)', 'mean', ours, plain)
  printTimes('  its longest frame', 'longest', ours, plain)
}

/** Runs in the page: the markup of one that has the list's rows and the app's styles, and nothing else. */
function rowsAlone(list: string): string {
  const styles = [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')]
  const links = styles.map(({ href }) => `<link rel="stylesheet" href="${href}">`)
  const viewport = '<meta name="viewport" content="width=device-width, initial-scale=1">'
  return `<!doctype html>${viewport}${links.join('')}<body>${document.querySelector(list)!.innerHTML}`
}

/** Runs in the page: 8,000 pixels a second, as after a fling. */
async function scroll(list: string): Promise<Frames> {
  let scroller = document.querySelector(list)!
  while (scroller.scrollTop === 0 && scroller.parentElement) {
    scroller = scroller.parentElement
    scroller.scrollTop = 1
  }
  scroller.scrollTop = 0
  // The way back is no fling.
  await new Promise(resolve => setTimeout(resolve, 500))
  const start = await new Promise<number>(requestAnimationFrame)
  let [last, count, longest] = [start, 0, 0]
  while (last < start + 4000) {
    const now = await new Promise<number>(requestAnimationFrame)
    scroller.scrollTop = (now - start) * 8
    longest = Math.max(longest, now - last)
    last = now
    count++
  }
  if (scroller.scrollTop < 30_000) throw new Error('The list did not scroll.')
  return { mean: (last - start) / count, longest }
}
