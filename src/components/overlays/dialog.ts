/**
 * A dialog that a button opens. It replaces a part of the page until the user has answered. The rest of the page stays
 * usable.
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
import { findOpenPopover, isEscape, removeWindow } from './windows.ts'

export interface DialogOptions {
  /** The new id of the button. By default, it is generated. */
  id?: string
  header?: string
  /** The part of the page that the dialog replaces. */
  parentElementContainer: Elements
  /** The element whose scroll position is restored when the dialog closes. By default, the nearest one that scrolls. */
  scrollElementContainer?: Elements
  /** The dialog's content. It is removed with the dialog, so the caller fills it again after each opening. */
  contentElement?: Elements
  /** Called each time the dialog closes, and once when it is set up. */
  onClosed?(): void
}

interface State extends DialogOptions {
  containerId: string
  scrolledElements: HTMLElement[]
  scrollTop?: number | undefined
}

const { startLifetime, stateOf, hasState } = componentState<State>('dialog')

const containerOf = (button: Element) =>
  hasState(button) ? document.getElementById(stateOf(button).containerId) : null

/** This component's element is the button that opens the dialog. */
export const dialog = registerComponent(
  'dialog',
  {
    init(button, options: DialogOptions) {
      button.id = options.id || generateElementId()
      startLifetime(button, signal => {
        const state: State = { ...options, containerId: `${button.id}_dialogContainer`, scrolledElements: [] }
        button.addEventListener('click', () => open(button), { signal })
        // After the button's lifetime, nothing else could close an open dialog.
        signal.addEventListener('abort', () => {
          if (document.getElementById(state.containerId)) close(button, state)
        })
        return state
      })
      close(button, stateOf(button))
    },
    /** Opens or closes the dialog. Without a second argument, toggles it. */
    toggleOpen(button, shouldOpen?: boolean) {
      const isOpen = containerOf(button)?.hidden === false
      if (shouldOpen === true || (shouldOpen !== false && !isOpen)) open(button)
      else if (hasState(button)) close(button, stateOf(button))
    },
    header(button, value?: string) {
      const container = containerOf(button)
      if (container) newHeader3(container, value ? { value } : {})
    },
  },
  { getContainer: containerOf },
  { setUp: 'always', destroy: false },
)

function open(button: HTMLElement): void {
  const existingContainer = containerOf(button)
  if (existingContainer) {
    show(existingContainer)
    return
  }
  const state = stateOf(button)
  const replacedElements = elementsOf(state.parentElementContainer)
  const lastReplacedElement = replacedElements.at(-1)
  saveScrollPosition(state, lastReplacedElement)
  for (const element of replacedElements) element.hidden = true

  const container = newContainer(button, state)
  lastReplacedElement?.after(container)
  dialog(button, 'header', state.header ?? 'Default header')
  container.append(...elementsOf(state.contentElement))
  // The element that had the focus may be hidden now.
  container.focus()
}

function saveScrollPosition(state: State, replacedElement: HTMLElement | undefined): void {
  const nearestScrollable = replacedElement && findScrollableAncestor(replacedElement)
  state.scrolledElements = elementsOf(state.scrollElementContainer ?? nearestScrollable)
  state.scrollTop = state.scrolledElements[0]?.scrollTop
}

function newContainer(button: HTMLElement, state: State): HTMLElement {
  const container = newElementWithRole('dialogContainer', { id: state.containerId })
  container.tabIndex = -1
  container.append(newWindowButton('close', () => close(button, state)))
  container.addEventListener('keydown', event => {
    // An open popover closes first.
    if (!isEscape(event) || findOpenPopover()) return
    // The popup or modal around the dialog stays open.
    event.stopPropagation()
    close(button, state)
  })
  return container
}

function close(button: HTMLElement, state: State): void {
  const container = document.getElementById(state.containerId)
  const hadFocus = container?.contains(document.activeElement)
  // Before the dialog is removed: a field in it saves its text when it loses the focus.
  if (hadFocus) container!.focus({ preventScroll: true })
  elementsOf(state.parentElementContainer).forEach(show)
  if (container) removeWindow(container)
  runIfFunction(state.onClosed)
  // After `onClosed`: that function may show other parts of the page that were hidden, and the button with them.
  const { scrolledElements, scrollTop } = state
  if (scrollTop !== undefined) for (const element of scrolledElements) element.scrollTop = scrollTop
  if (hadFocus) button.focus({ preventScroll: true })
}
