/** The bar in the footer that switches between the app's main pages. */
import './bars.css'
import { registerComponent } from '../../core/component.ts'
import { raise } from '../../core/events.ts'
import { childrenWithRole } from '../elements.ts'
import { newIcon } from '../icons.ts'
import { makePressable } from '../pressable.ts'
import { activeItemsOf, activeLinkOf, isActiveItem, setActiveItem, setEqualWidths } from './barItems.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** Raised on an item of the navigation bar when that item has become the active one. */
    activated: null
    /** Raised on the active item when the user taps it again, for example to load its page once more. */
    activeItemTapped: null
  }
}

export const navBar = registerComponent(
  'navBar',
  {
    init(bar) {
      bar.role = 'navigation'
      const items = childrenWithRole(bar, 'navBarItem')
      navBarItem(items, 'init')
      setEqualWidths(items)
    },
  },
  {
    getActiveItem: bar => activeItemsOf(bar, 'navBarItem'),
    getActiveItemLink: bar => activeLinkOf(bar, 'navBarItem'),
  },
)

function activate(item: HTMLElement, dontTriggerActivatedEvent = false): void {
  if (isActiveItem(item)) return
  setActiveItem(item)
  if (!dontTriggerActivatedEvent) raise(item, 'activated')
}

function onItemTap(item: HTMLElement): void {
  if (isActiveItem(item)) raise(item, 'activeItemTapped')
  else activate(item)
}

export const navBarItem = registerComponent(
  'navBarItem',
  {
    init(item) {
      item.append(newIcon(item.getAttribute('data-icon')), document.createElement('br'))
      item.append(item.getAttribute('data-label') ?? '')
      makePressable(item)
      const isActivatable = item.getAttribute('data-activateable') !== 'false'
      if (isActivatable) item.addEventListener('click', () => onItemTap(item))
    },
    activate,
  },
  { isActive: isActiveItem },
)
