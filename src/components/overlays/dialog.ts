/**
 * Takes the place of a part of its page while the user answers what a button asks for. The rest of the page stays usable.
 */
import './dialog.css'
import { runIfFunction } from '../../core/callbacks.ts'
import { type Elements, elementsOf, registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { generateElementId } from '../../core/siblings.ts'
import { newElementWithRole, show } from '../elements.ts'
import { newHeader3 } from '../forms/header.ts'
import { findScrollableAncestor } from '../scrolling.ts'
import { findOpenPopover, isEscape, newWindowButton, removeWindow } from './windows.ts'

export interface DialogOptions {
  /** The button's id, in the place of the one that it had. */
  id?: string
  header?: string
  /** What the dialog takes the place of. */
  parentElementContainer: Elements
  /** Is scrolled back to where it was when the dialog closes: without one, the nearest that scrolls. */
  scrollElementContainer?: Elements
  /** Goes with the dialog, and all that lives in it ends: its owner fills it anew after each opening. */
  contentElement?: Elements
  /** After each closing, and once when the dialog is set up. */
  onClosed?(): void
}

interface State extends DialogOptions {
  containerId: string
  scrollers: HTMLElement[]
  scrollTop?: number | undefined
}

const { startLife, stateOf, hasState } = componentState<State>('dialog')

const containerOf = (button: Element) =>
  hasState(button) ? document.getElementById(stateOf(button).containerId) : null

/** The element is the button that opens the dialog. */
export const dialog = registerComponent(
  'dialog',
  {
    init(button, options: DialogOptions) {
      button.id = options.id || generateElementId()
      startLife(button, life => {
        const state: State = { ...options, containerId: `${button.id}_dialogContainer`, scrollers: [] }
        button.addEventListener('click', () => open(button), { signal: life })
        // Nobody could close it any more.
        life.addEventListener('abort', () => {
          if (document.getElementById(state.containerId)) close(button, state)
        })
        return state
      })
      close(button, stateOf(button))
    },
    /** Without a wish, the other way round. */
    toggleOpen(button, wish?: boolean) {
      const isOpen = containerOf(button)?.hidden === false
      if (wish === true || (wish !== false && !isOpen)) open(button)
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
  const state = stateOf(button)
  const {
    containerId,
    header = 'Default header',
    parentElementContainer,
    scrollElementContainer,
    contentElement,
  } = state
  const isOpen = containerOf(button)
  if (isOpen) {
    show(isOpen)
    return
  }
  const place = elementsOf(parentElementContainer).at(-1)
  state.scrollers = elementsOf(scrollElementContainer ?? (place && findScrollableAncestor(place)))
  state.scrollTop = state.scrollers[0]?.scrollTop
  for (const element of elementsOf(parentElementContainer)) element.hidden = true
  const container = newElementWithRole('dialogContainer', { id: containerId })
  container.tabIndex = -1
  container.append(newWindowButton('close', () => close(button, state)))
  container.addEventListener('keydown', event => {
    // What has opened over the dialog closes first, and a window around it stays.
    if (!isEscape(event) || findOpenPopover()) return
    event.stopPropagation()
    close(button, state)
  })
  place?.after(container)
  dialog(button, 'header', header)
  container.append(...elementsOf(contentElement))
  // What had the focus is hidden now.
  container.focus()
}

function close(button: HTMLElement, state: State): void {
  const { containerId, parentElementContainer, scrollers, scrollTop, onClosed } = state
  const container = document.getElementById(containerId)
  const hadFocus = container?.contains(document.activeElement)
  // Now, so that a field saves what was typed.
  if (hadFocus) container!.focus({ preventScroll: true })
  elementsOf(parentElementContainer).forEach(show)
  if (container) removeWindow(container)
  runIfFunction(onClosed)
  // Now, since the owner may have hidden the rest of the page too, and the button with it.
  if (scrollTop !== undefined) for (const element of scrollers) element.scrollTop = scrollTop
  if (hadFocus) button.focus({ preventScroll: true })
}
