/**
 * Opens the options of a select up to framework 1.33: they replace a part of the page until the user closes them with
 * "Ok". Later versions open a popup.
 */
import { type Elements, elementsOf } from '../../core/component.ts'
import { newElementWithRole, removeElement } from '../elements.ts'

interface PageParts {
  /** The part of the page that the options replace: by default, the select itself. */
  parentElementContainer?: Elements
  /** The element whose scroll position is restored, if `restoresScroll` is true. */
  scrollElementContainer?: Elements
}

/**
 * Hides a part of the page, and returns a new container in its place. When `signal` is aborted, the
 * part of the page replaces the container again, and the select gets the focus.
 */
export function openContainerInPage(
  select: HTMLElement,
  { parentElementContainer, scrollElementContainer }: PageParts,
  restoresScroll: boolean,
  signal: AbortSignal,
): HTMLElement {
  const replacedPart = elementsOf(parentElementContainer)[0] ?? select
  const scroller = restoresScroll ? elementsOf(scrollElementContainer)[0] : undefined
  const scrollTop = scroller?.scrollTop ?? 0
  const container = newElementWithRole('optionContainer')
  container.id = `optionContainer_${select.id}`
  container.tabIndex = -1
  replacedPart.hidden = true
  replacedPart.after(container)
  container.focus()
  signal.addEventListener('abort', () => {
    removeElement(container)
    replacedPart.hidden = false
    if (scroller) scroller.scrollTop = scrollTop
    select.focus({ preventScroll: true })
  })
  return container
}
