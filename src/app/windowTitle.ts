/**
 * Keeps the window's title up to date, for example "Search – Main building – Client". It distinguishes the app's pages
 * in browser tabs, in the browser's history and for screen readers.
 */
import { navBar } from '../components/frame/navBar.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { listen } from '../core/events.ts'
import { settings } from '../core/settings.ts'

export function followWindowTitle(container: HTMLElement): void {
  let pageName = ''
  const updateTitle = () => {
    document.title = createTitle(pageContainer(container, 'getPage', pageName))
  }
  // The names in the headers are requested from the server, so they change after the page.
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
  // Of a path, only the last item is used: the current place.
  const placeName = header?.querySelector('[data-role="locationPathItem"]:last-child') ?? header
  const texts = [navigationItem, placeName].map(element => element?.textContent?.trim())
  return [...texts, settings.commonMobile.application.clientName].filter(Boolean).join(' – ')
}
