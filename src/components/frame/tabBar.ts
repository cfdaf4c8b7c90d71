/**
 * A bar with tabs, which switch between the views of a page. A tap on a tab only raises `itemClick`. The page then has
 * to show the view, and to mark the tab as active.
 */
import './bars.css'
import { registerComponent } from '../../core/component.ts'
import { raise } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { childrenWithRole } from '../elements.ts'
import { newIcon } from '../icons.ts'
import { makePressable } from '../pressable.ts'
import { activeItemsOf, activeLinkOf, isActiveItem, setActiveItem, setEqualWidths } from './barItems.ts'

declare module '../../core/events.ts' {
  interface Events {
    /**
     * The user has tapped a tab or a breadcrumb. A tab bar raises the event on itself, with the `data-link` of the tab.
     * A breadcrumb raises it on itself, without `detail`.
     */
    itemClick: { link: string | null } | null
  }
}

export const tabBar = registerComponent(
  'tabBar',
  {
    init(bar) {
      const items = childrenWithRole(bar, 'tabBarItem')
      tabBarItem(items, 'init')
      setEqualWidths(items)
      bar.addEventListener('click', event => {
        const tab = (event.target as Element).closest('[data-role="tabBarItem"]')
        if (tab) raise(bar, 'itemClick', { link: tab.getAttribute('data-link') })
      })
    },
  },
  {
    getActiveItem: bar => activeItemsOf(bar, 'tabBarItem'),
    getActiveItemLink: bar => activeLinkOf(bar, 'tabBarItem'),
  },
)

export const tabBarItem = registerComponent(
  'tabBarItem',
  {
    init(item) {
      const label = item.getAttribute('data-label')
      const showsLabel = framework.atLeast('1.22')
      item.append(newIcon(item.getAttribute('data-icon')))
      makePressable(item)
      item.ariaLabel = label
      if (label && showsLabel) item.append(newTabLabel(label))
    },
    activate(item) {
      setActiveItem(item)
    },
  },
  { isActive: isActiveItem },
)

function newTabLabel(text: string): HTMLElement {
  const label = document.createElement('span')
  label.className = 'tabLabel'
  label.textContent = text
  return label
}
