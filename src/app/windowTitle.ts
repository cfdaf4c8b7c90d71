/**
 * Keeps the window's title up to date, for example "Search – Main building – Client". It distinguishes the app's pages
 * in browser tabs, in the browser's history and for screen readers.
 */
import { navBar } from '../components/frame/navBar.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { listen } from '../core/events.ts'
import { settings } from '../core/settings.ts'

/** Updates the title when another page is shown or the header of the current page changes. */
export function keepWindowTitleUpToDate(container: HTMLElement): void {
  let pageName = ''
  const updateTitle = () => {
    document.title = createTitle(pageContainer(container, 'getPage', pageName))
  }
  // The names in a header arrive from the server after its page is shown.
  const headerObserver = new MutationObserver(updateTitle)
  for (const header of Object.values(pageContainer(container, 'getStoredPageHeaders') ?? {})) {
    headerObserver.observe(header, { childList: true, characterData: true, subtree: true })
  }
  listen(container, 'pageActivated', ({ detail }) => {
    pageName = detail.pageName
    updateTitle()
  })
}

function createTitle(page: Element | null | undefined): string {
  const [navigationItem] = navBar(page?.querySelector('[data-role="navBar"]'), 'getActiveItem') ?? []
  const header = page?.querySelector(':scope > [data-role="pageHeader"]')
  // If the header contains a path, such as "Main building > Floor 2", the title only contains its last item.
  const placeName = header?.querySelector('[data-role="locationPathItem"]:last-child') ?? header
  const names = [navigationItem, placeName].map(element => element?.textContent?.trim())
  return [...names, settings.commonMobile.application.clientName].filter(Boolean).join(' – ')
}
