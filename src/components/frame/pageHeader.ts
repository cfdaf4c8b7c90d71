/** The bars that pages share: the header with its buttons and breadcrumb, and the footer with the navigation bar. */
import './versionClasses.ts'
import './pageHeader.css'
import { registerComponent } from '../../core/component.ts'
import { raise } from '../../core/events.ts'
import { locale } from '../../core/locale.ts'
import { childrenWithRole, setUpComponents } from '../elements.ts'
import { newIcon } from '../icons.ts'
import { makePressable } from '../pressable.ts'
import { navBar } from './navBar.ts'
import { followSize } from './page.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** A header button leads to a page. */
    pageLinkChosen: { pageName: string }
  }
}

export const pageHeader = registerComponent('pageHeader', {
  init(header, enableNetworkStatusHeader?: boolean) {
    header.role = 'banner'
    followSize(header)
    pageHeaderButton(childrenWithRole(header, 'pageHeaderButton'))
    const paths = childrenWithRole(header, 'locationPath')
    if (paths.length > 0) setUpComponents('locationPath', paths)
    if (enableNetworkStatusHeader === true) setUpComponents('networkStatusHeader', header)
  },
})

export const pageHeaderButton = registerComponent('pageHeaderButton', {
  init(button) {
    const iconName = button.getAttribute('data-icon')
    const names: Record<string, string> = locale.msgMobileCommon.screenReader
    if (!button.textContent.trim()) button.ariaLabel ??= names[iconName ?? ''] ?? null
    button.append(newIcon(iconName))
    makePressable(button)
    button.addEventListener('click', () => {
      const link = button.getAttribute('data-link')
      if (link) raise(button, 'pageLinkChosen', { pageName: link })
    })
  },
  activate: button => button.classList.add('active'),
  deactivate: button => button.classList.remove('active'),
  setActivation: (button, active: boolean) => button.classList.toggle('active', Boolean(active)),
})

export const pageFooter = registerComponent('pageFooter', {
  init(footer) {
    followSize(footer)
    navBar(childrenWithRole(footer, 'navBar'))
  },
})
