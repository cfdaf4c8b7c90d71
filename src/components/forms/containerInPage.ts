/**
 * Opens the list of options of a select in framework 1.33 and earlier. The list replaces a part of the page until the
 * user closes it with "Ok". Later versions open the list in a popup.
 */
import { type Elements, elementsOf } from '../../core/component.ts'
import { newElementWithRole, removeElement } from '../elements.ts'

interface PageParts {
  /** The part of the page that the list replaces: by default, the select itself. */
  parentElementContainer?: Elements
  /** The element whose scroll position is restored, if `restoresScroll` is true. */
  scrollElementContainer?: Elements
}

/**
 * Hides a part of the page, and returns a new container in its place. When `signal` is aborted, the container is
 * removed, the part of the page is shown again, and the select gets the focus.
 */
export function openContainerInPage(
  select: HTMLElement,
  { parentElementContainer, scrollElementContainer }: PageParts,
  restoresScroll: boolean,
  signal: AbortSignal,
): HTMLElement {
  const replacedPart = elementsOf(parentElementContainer)[0] ?? select
  const scrolledElement = restoresScroll ? elementsOf(scrollElementContainer)[0] : undefined
  const savedScrollTop = scrolledElement?.scrollTop ?? 0
  const container = newElementWithRole('optionContainer')
  container.id = `optionContainer_${select.id}`
  container.tabIndex = -1
  replacedPart.hidden = true
  replacedPart.after(container)
  // The element that had the focus is hidden now.
  container.focus()
  signal.addEventListener('abort', () => {
    removeElement(container)
    replacedPart.hidden = false
    if (scrolledElement) scrolledElement.scrollTop = savedScrollTop
    select.focus({ preventScroll: true })
  })
  return container
}
