/** The bar in the footer that switches between the app's main pages. */
import './bars.css'
import { registerComponent } from '../../core/component.ts'
import { raise } from '../../core/events.ts'
import { childrenWithRole } from '../elements.ts'
import { newIcon } from '../icons.ts'
import { makePressable } from '../pressable.ts'
import { activatedItems, activeLink, isActivated, moveActivation, spreadEvenly } from './barItems.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** A navigation item has become the active one of its bar. */
    activated: null
    /** The user has tapped the item that is active already: whatever it leads to may have to be asked for again. */
    activeItemTapped: null
  }
}

export const navBar = registerComponent(
  'navBar',
  {
    init(bar) {
      bar.role = 'navigation'
      const items = childrenWithRole(bar, 'navBarItem')
      navBarItem(items)
      spreadEvenly(items)
    },
  },
  {
    getActiveItem: bar => activatedItems(bar, 'navBarItem'),
    getActiveItemLink: bar => activeLink(bar, 'navBarItem'),
  },
)

function activate(item: HTMLElement, dontTriggerActivatedEvent = false): void {
  if (moveActivation(item) && !dontTriggerActivatedEvent) raise(item, 'activated')
}

function tap(item: HTMLElement): void {
  if (isActivated(item)) raise(item, 'activeItemTapped')
  else activate(item)
}

export const navBarItem = registerComponent(
  'navBarItem',
  {
    init(item) {
      item.append(newIcon(item.getAttribute('data-icon')), document.createElement('br'))
      item.append(item.getAttribute('data-label') ?? '')
      makePressable(item)
      if (item.getAttribute('data-activateable') !== 'false') item.addEventListener('click', () => tap(item))
    },
    activate,
  },
  { isActive: isActivated },
)
