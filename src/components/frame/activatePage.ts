/** Changes the shown page from anywhere in the app, and covers the shown page while something is saved. */
import { runIfFunction } from '../../core/callbacks.ts'
import { listen } from '../../core/events.ts'
import { newLoadingAnimation } from './loadingAnimation.ts'
import { pageContainer } from './pageContainer.ts'

/** How long a page change takes in milliseconds: its animation and a margin. */
const pageChangeDuration = 600

let isPageChanging = false

/**
 * Shows a page of the main page container. With `popFromViewStack`, the user goes back to a page that was shown before:
 * its attribute `prevpage` then still names the page from which it was first opened. `data` isn't used.
 */
export function activatePage(pageName: string, data?: unknown, popFromViewStack?: boolean): void {
  const containers = document.querySelectorAll('body > div[data-role="pageContainer"]')
  pageContainer(containers, 'activatePage', pageName, data, popFromViewStack)
  isPageChanging = true
  setTimeout(() => {
    isPageChanging = false
  }, pageChangeDuration)
}

listen(document, 'pageLinkChosen', ({ detail }) => activatePage(detail.pageName))

/** Shows a page after the current page change, or in the next task if no page is changing. */
export function activatePageAsync(pageName: string, onComplete?: () => void): void {
  const delay = isPageChanging ? pageChangeDuration : 0
  setTimeout(() => {
    activatePage(pageName)
    runIfFunction(onComplete)
  }, delay)
}

/** Returns the shown page. During a page change, the old and the new page are returned. */
export function activePage(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>('[data-role="page"][data-onTop="true"][data-active="true"]')]
}

/**
 * Covers the shown page with a loading animation if `show` is true. Any other value removes all loading animations of
 * the document.
 */
export function pageSignalLoading(show: boolean): void {
  for (const animation of document.querySelectorAll('.loadingAnimation')) animation.remove()
  if (show !== true) return
  for (const page of activePage()) newLoadingAnimation(page)
}
