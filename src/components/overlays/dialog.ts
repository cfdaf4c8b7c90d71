/**
 * A dialog that is opened by a button. While the dialog is open, it replaces a part of the page, and the rest of the
 * page stays usable.
 */
import './dialog.css'
import { runIfFunction } from '../../core/callbacks.ts'
import { type Elements, elementsOf, registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { generateElementId } from '../../core/siblings.ts'
import { newElementWithRole, show } from '../elements.ts'
import { newHeader3 } from '../forms/header.ts'
import { findScrollableAncestor } from '../scrolling.ts'
import { newWindowButton } from './windowParts.ts'
import { findOpenPopover, focusWithoutScrolling, isEscape, removeWindow, saveFocusedField } from './windows.ts'

export interface DialogOptions {
  /** The id that the button gets. By default, an id is generated. */
  id?: string
  header?: string
  /** The part of the page that the dialog replaces. */
  parentElementContainer: Elements
  /**
   * The element whose scroll position is restored when the dialog closes. By default, the nearest scrollable ancestor.
   */
  scrollElementContainer?: Elements
  /**
   * The dialog's content. The components in it stop working when the dialog closes. The caller therefore has to fill it
   * again after each opening.
   */
  contentElement?: Elements
  /** Called each time the dialog closes, and once when it is set up. */
  onClosed?(): void
}

interface State extends DialogOptions {
  containerId: string
  /** The elements whose scroll position is restored when the dialog closes. */
  scrolledElements: HTMLElement[]
  savedScrollTop?: number | undefined
}

const { initState, stateOf, hasState } = componentState<State>('dialog')

const replacedElementsOf = (state: State) => elementsOf(state.parentElementContainer)
const containerOf = (opener: Element) =>
  hasState(opener) ? document.getElementById(stateOf(opener).containerId) : null

/** This component's element is the button that opens the dialog. */
export const dialog = registerComponent(
  'dialog',
  {
    init(opener, options: DialogOptions) {
      opener.id = options.id || generateElementId()
      initState(opener, signal => {
        const state: State = { ...options, containerId: `${opener.id}_dialogContainer`, scrolledElements: [] }
        opener.addEventListener('click', () => open(opener), { signal })
        // When the button is removed, an open dialog closes, because nothing else could close it later.
        signal.addEventListener('abort', () => {
          if (document.getElementById(state.containerId)) close(opener, state)
        })
        return state
      })
      close(opener, stateOf(opener))
    },
    /** Opens or closes the dialog. Without a second argument, toggles it. */
    toggleOpen(opener, shouldOpen?: boolean) {
      const isOpen = containerOf(opener)?.hidden === false
      if (shouldOpen === true || (shouldOpen !== false && !isOpen)) open(opener)
      else if (hasState(opener)) close(opener, stateOf(opener))
    },
    header(opener, value?: string) {
      const container = containerOf(opener)
      if (container) appendHeader(container, value)
    },
  },
  { getContainer: containerOf },
  { runInit: 'always', destroy: false },
)

function open(opener: HTMLElement): void {
  const existingContainer = containerOf(opener)
  if (existingContainer) {
    show(existingContainer)
    return
  }
  const state = stateOf(opener)
  const replacedElements = replacedElementsOf(state)
  const lastReplacedElement = replacedElements.at(-1)
  saveScrollPosition(state, lastReplacedElement)
  for (const element of replacedElements) element.hidden = true

  const container = newContainer(opener, state)
  lastReplacedElement?.after(container)
  appendHeader(container, state.header ?? 'Default header')
  container.append(...elementsOf(state.contentElement))
  // The element that had the focus, such as the button, may be hidden now.
  container.focus()
}

function appendHeader(container: HTMLElement, value: string | undefined): void {
  newHeader3(container, value ? { value } : {})
}

function saveScrollPosition(state: State, replacedElement: HTMLElement | undefined): void {
  const nearestScrollable = replacedElement && findScrollableAncestor(replacedElement)
  state.scrolledElements = elementsOf(state.scrollElementContainer ?? nearestScrollable)
  state.savedScrollTop = state.scrolledElements[0]?.scrollTop
}

function restoreScrollPosition({ scrolledElements, savedScrollTop }: State): void {
  if (savedScrollTop === undefined) return
  for (const element of scrolledElements) element.scrollTop = savedScrollTop
}

function newContainer(opener: HTMLElement, state: State): HTMLElement {
  const container = newElementWithRole('dialogContainer', { id: state.containerId })
  container.tabIndex = -1
  container.append(newWindowButton('close', () => close(opener, state)))
  container.addEventListener('keydown', event => {
    // If a popover is open, Escape closes only the popover.
    if (!isEscape(event) || findOpenPopover()) return
    // Without this, Escape would also close the popup or modal that contains the dialog.
    event.stopPropagation()
    close(opener, state)
  })
  return container
}

function close(opener: HTMLElement, state: State): void {
  const container = document.getElementById(state.containerId)
  const hadFocus = container?.contains(document.activeElement) === true
  if (container) saveFocusedField(container)
  for (const element of replacedElementsOf(state)) show(element)
  if (container) removeWindow(container)
  runIfFunction(state.onClosed)
  // `onClosed` runs before this, because it may have to show the part of the page that contains the button. Hidden
  // elements can neither be scrolled nor get the focus.
  restoreScrollPosition(state)
  if (hadFocus) focusWithoutScrolling(opener)
}
