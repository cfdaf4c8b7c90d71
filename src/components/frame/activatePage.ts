/** Page changes from anywhere in the app, and the loading signal on the page that is shown. */
import { runIfFunction } from '../../core/callbacks.ts'
import { listen } from '../../core/events.ts'
import { newLoadingAnimation } from './loadingAnimation.ts'
import { pageContainer } from './pageContainer.ts'

/** The animation of a page change, and a margin. */
const navigationWindow = 600

let isPageNavigationOngoing = false

/** Shows a page of the main container; `popFromViewStack` when the user goes back to where they came from. */
export function activatePage(pageName: string, data?: unknown, popFromViewStack?: boolean): void {
  const containers = document.querySelectorAll('body > div[data-role="pageContainer"]')
  pageContainer(containers, 'activatePage', pageName, data, popFromViewStack)
  isPageNavigationOngoing = true
  setTimeout(() => {
    isPageNavigationOngoing = false
  }, navigationWindow)
}

listen(document, 'pageLinkChosen', ({ detail }) => activatePage(detail.pageName))

/** Shows a page later in any case, and once a running page change is over. */
export function activatePageAsync(pageName: string, onComplete?: () => void): void {
  setTimeout(
    () => {
      activatePage(pageName)
      runIfFunction(onComplete)
    },
    isPageNavigationOngoing ? navigationWindow : 0,
  )
}

/** The shown page; two while pages change. */
export function activePage(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>('[data-role="page"][data-onTop="true"][data-active="true"]')]
}

/** Covers the shown page while something is being saved; anything but true takes every such cover away. */
export function pageSignalLoading(show: boolean): void {
  const covered = activePage()
  for (const animation of document.querySelectorAll('.loadingAnimation')) animation.remove()
  if (show === true) for (const page of covered) newLoadingAnimation(page)
}
