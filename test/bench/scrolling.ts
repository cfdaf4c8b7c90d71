/** Measures how smoothly a long list of the app scrolls, compared with a page that only has the same rows. */
import type { Page } from 'playwright'
import { compare, printComparison } from './report.ts'

export async function benchScrolling(appPage: Page, listSelector: string, emptyPage: Page): Promise<void> {
  await emptyPage.goto(new URL('/nothing-here', appPage.url()).href)
  await emptyPage.setContent(await appPage.evaluate(getMarkupOfRows, listSelector))
  const comparison = await compare(5, async kind => {
    const page = kind === 'app' ? appPage : emptyPage
    await page.bringToFront()
    return page.evaluate(measureScrolling, kind === 'app' ? listSelector : 'body')
  })
  await appPage.bringToFront()
  printComparison('  its mean frame (compared with its rows)', 'meanFrame', comparison)
  printComparison('  its longest frame', 'longestFrame', comparison)
}

/** Runs in the page. Returns the markup of a page with the rows of the list and the app's styles. */
function getMarkupOfRows(listSelector: string): string {
  const styleSheets = [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')]
  const links = styleSheets.map(({ href }) => `<link rel="stylesheet" href="${href}">`)
  const viewport = '<meta name="viewport" content="width=device-width, initial-scale=1">'
  const rows = document.querySelector(listSelector)!.innerHTML
  return `<!doctype html>${viewport}${links.join('')}<body>${rows}`
}

/**
 * Runs in the page. Scrolls by 8,000 pixels a second, as after a quick swipe, and measures the frames. Contains no
 * named functions, because tsx adds calls to them that fail in the page.
 */
async function measureScrolling(listSelector: string): Promise<{ meanFrame: number; longestFrame: number }> {
  const scrollDuration = 4000
  const pixelsPerMillisecond = 8

  // The list itself may be inside the element that scrolls. Only that element keeps a scroll position.
  let scroller = document.querySelector(listSelector)!
  while (scroller.scrollTop === 0 && scroller.parentElement) {
    scroller = scroller.parentElement
    scroller.scrollTop = 1
  }
  scroller.scrollTop = 0
  await new Promise(resolve => setTimeout(resolve, 500))

  const startTime = await new Promise<number>(requestAnimationFrame)
  let previousTime = startTime
  let frameCount = 0
  let longestFrame = 0
  while (previousTime < startTime + scrollDuration) {
    const time = await new Promise<number>(requestAnimationFrame)
    scroller.scrollTop = (time - startTime) * pixelsPerMillisecond
    longestFrame = Math.max(longestFrame, time - previousTime)
    previousTime = time
    frameCount++
  }
  if (scroller.scrollTop < 30_000) throw new Error('The list did not scroll.')
  return { meanFrame: (previousTime - startTime) / frameCount, longestFrame }
}
