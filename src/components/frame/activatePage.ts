/** Functions with which the app and organisations' scripts open pages, and cover the current page during loading. */
import { runIfFunction } from '../../core/callbacks.ts'
import { listen } from '../../core/events.ts'
import { newLoadingAnimation } from './loadingAnimation.ts'
import { pageContainer } from './pageContainer.ts'

/** The duration of a page change in milliseconds. It is a little longer than the animation of the change. */
const pageChangeDuration = 600

let isPageChanging = false

/**
 * Opens a page of the main page container. Pass true for `popFromViewStack` if the user goes back: the page then keeps
 * its attribute `prevpage`, which names the page from which it was opened. `data` isn't used.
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

/** Opens a page after the page change that is in progress, or in the next task if there is none. */
export function activatePageAsync(pageName: string, onComplete?: () => void): void {
  const delay = isPageChanging ? pageChangeDuration : 0
  setTimeout(() => {
    activatePage(pageName)
    runIfFunction(onComplete)
  }, delay)
}

/** Returns the current page in a list. During a page change, the list contains the old and the new page. */
export function activePage(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>('[data-role="page"][data-onTop="true"][data-active="true"]')]
}

/**
 * Covers the current page with a loading animation if `show` is true. Any other value removes all loading animations
 * from the document.
 */
export function pageSignalLoading(show: boolean): void {
  for (const animation of document.querySelectorAll('.loadingAnimation')) animation.remove()
  if (show !== true) return
  for (const page of activePage()) newLoadingAnimation(page)
}
