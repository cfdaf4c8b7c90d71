/**
 * An errand that has moved on has other buttons. Its new card waits while somebody works on the former one; the buttons
 * don't: until the card comes, they stand below the former one. What moves the errand on once more has to wait for the
 * card, which shows the fields that it is judged by.
 */
import { removeElement } from '../components/elements.ts'

/** The buttons that may offer what is done, by their errand. */
const outdated = new Map<number, HTMLElement>()

interface Ahead {
  container: HTMLElement
  /** Where the buttons belong: at its end. */
  home: HTMLElement
  tapped?: HTMLElement
}

/** By the card that they came ahead of. */
const ahead = new WeakMap<Element, Ahead>()

export function outdate(errandId: number, container: HTMLElement): void {
  container.inert = true
  outdated.set(errandId, container)
}

/** Puts the buttons of a card that is still outside the document in the place of those before. */
export function bringAhead(errandId: number, card: HTMLElement, container: HTMLElement, life: AbortSignal): void {
  const former = outdated.get(errandId)
  outdated.delete(errandId)
  const home = container.parentElement
  if (!home || home.isConnected || !former?.isConnected || former.closest('[hidden]')) return
  const buttons: Ahead = { container, home }
  former.replaceWith(container)
  removeElement(former)
  ahead.set(card, buttons)
  const hold = (event: Event) => {
    const tapped = (event.target as Element).closest<HTMLElement>('.flowButton:not(.quiet)')
    if (!tapped || !ahead.has(card)) return
    event.stopPropagation()
    buttons.tapped = tapped
    container.inert = true
  }
  container.addEventListener('click', hold, { capture: true })
  // The card could not be loaded: the next one has buttons of its own.
  life.addEventListener('abort', () => ahead.delete(card) && outdate(errandId, container))
}

/** Gives a card its buttons back, just before it comes. Answers the one whose tap has waited for that. */
export function bringHome(card: HTMLElement): HTMLElement | undefined {
  const buttons = ahead.get(card)
  if (!buttons) return
  ahead.delete(card)
  buttons.home.append(buttons.container)
  buttons.container.inert = false
  return buttons.tapped
}
