/**
 * The window's title names the page and what it shows, so that tabs, the browser's history and screen readers tell one
 * from another.
 */
import { navBar } from '../components/frame/navBar.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { listen } from '../core/events.ts'
import { settings } from '../core/settings.ts'

export function followWindowTitle(container: HTMLElement): void {
  let pageName = ''
  const tell = () => {
    const page = pageContainer(container, 'getPage', pageName)
    const header = page?.querySelector(':scope > [data-role="pageHeader"]')
    const [item] = navBar(page?.querySelector('[data-role="navBar"]'), 'getActiveItem') ?? []
    // Of a path the last item counts: it is where the user stands.
    const name = header?.querySelector('[data-role="locationPathItem"]:last-child') ?? header
    const parts = [item, name].map(part => part?.textContent?.trim())
    document.title = [...parts, settings.commonMobile.application.clientName].filter(Boolean).join(' – ')
  }
  // The names in the headers come when the server has told them.
  const changes = new MutationObserver(tell)
  for (const header of Object.values(pageContainer(container, 'getStoredPageHeaders') ?? {})) {
    changes.observe(header, { childList: true, characterData: true, subtree: true })
  }
  listen(container, 'pageActivated', ({ detail }) => {
    pageName = detail.pageName
    tell()
  })
}
