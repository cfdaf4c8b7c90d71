/** The header of pages, with buttons and breadcrumbs, and their footer, with the navigation bar. */
import './versionClasses.ts'
import './pageHeader.css'
import { registerComponent } from '../../core/component.ts'
import { raise } from '../../core/events.ts'
import { locale } from '../../core/locale.ts'
import { childrenWithRole, setUpComponents } from '../elements.ts'
import { newIcon } from '../icons.ts'
import { makePressable } from '../pressable.ts'
import { navBar } from './navBar.ts'
import { observeBarHeight } from './page.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The user has tapped a header button that opens a page. */
    pageLinkChosen: { pageName: string }
  }
}

/**
 * `pageContainer` runs `init` on a header before detaching it. The same element then moves between
 * the pages that share it, so the setup here isn't tied to one page.
 */
export const pageHeader = registerComponent('pageHeader', {
  init(header, enableNetworkStatusHeader?: boolean) {
    header.role = 'banner'
    observeBarHeight(header)
    pageHeaderButton(childrenWithRole(header, 'pageHeaderButton'), 'init')
    const breadcrumbs = childrenWithRole(header, 'locationPath')
    if (breadcrumbs.length > 0) setUpComponents('locationPath', breadcrumbs)
    // Needs exactly true: `pageContainer` passes it only if the header asks for the status and the
    // framework version supports it.
    if (enableNetworkStatusHeader === true) setUpComponents('networkStatusHeader', header)
  },
})

export const pageHeaderButton = registerComponent('pageHeaderButton', {
  init(button) {
    const iconName = button.getAttribute('data-icon')
    // Checked before the icon is appended, because `textContent` would include text inside the
    // SVG.
    const hasText = button.textContent.trim() !== ''
    // A label that the markup already sets is kept.
    if (!hasText) button.ariaLabel ??= labelOfIcon(iconName)
    button.append(newIcon(iconName))
    makePressable(button)
    button.addEventListener('click', () => {
      // Read at each tap, so a later change of `data-link` takes effect. Without a link, no event
      // is raised.
      const pageName = button.getAttribute('data-link')
      if (pageName) raise(button, 'pageLinkChosen', { pageName })
    })
  },
  activate: button => button.classList.add('active'),
  deactivate: button => button.classList.remove('active'),
  // `toggle` would flip the class if its second argument were undefined, so `Boolean` turns that
  // into false.
  setActivation: (button, active: boolean) => button.classList.toggle('active', Boolean(active)),
})

function labelOfIcon(iconName: string | null): string | null {
  const labels: Record<string, string> = locale.msgMobileCommon.screenReader
  return labels[iconName ?? ''] ?? null
}

export const pageFooter = registerComponent('pageFooter', {
  init(footer) {
    observeBarHeight(footer)
    navBar(childrenWithRole(footer, 'navBar'), 'init')
  },
})
