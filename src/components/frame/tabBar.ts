/** The bar in a page's content that switches between the page's views. The page moves the mark itself. */
import './bars.css'
import { registerComponent } from '../../core/component.ts'
import { raise } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { childrenWithRole } from '../elements.ts'
import { newIcon } from '../icons.ts'
import { makePressable } from '../pressable.ts'
import { activatedItems, activeLink, isActivated, moveActivation, spreadEvenly } from './barItems.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** A tap on a tab, raised on its bar with the tab's link; breadcrumb items raise it on themselves, without fields. */
    itemClick: { link: string | null } | null
  }
}

export const tabBar = registerComponent(
  'tabBar',
  {
    init(bar) {
      const items = childrenWithRole(bar, 'tabBarItem')
      tabBarItem(items)
      spreadEvenly(items)
      bar.addEventListener('click', event => {
        const tab = (event.target as Element).closest('[data-role="tabBarItem"]')
        if (tab) raise(bar, 'itemClick', { link: tab.getAttribute('data-link') })
      })
    },
  },
  {
    getActiveItem: bar => activatedItems(bar, 'tabBarItem'),
    getActiveItemLink: bar => activeLink(bar, 'tabBarItem'),
  },
)

export const tabBarItem = registerComponent(
  'tabBarItem',
  {
    init(item) {
      item.append(newIcon(item.getAttribute('data-icon')))
      makePressable(item)
      const label = item.getAttribute('data-label')
      // Before 1.22 it is only heard.
      item.ariaLabel = label
      if (!label || !framework.atLeast('1.22')) return
      const text = document.createElement('span')
      text.className = 'tabLabel'
      text.textContent = label
      item.append(text)
    },
    activate(item) {
      moveActivation(item)
    },
  },
  { isActive: isActivated },
)
