/** Up to framework 1.33 a select's options take the place of a part of the page, until "Ok" brings it back. */
import { type Elements, elementsOf } from '../../core/component.ts'
import { newElementWithRole, removeElement } from '../elements.ts'

interface Places {
  parentElementContainer?: Elements
  scrollElementContainer?: Elements
}

/** Answers the container for the options. Without a part of the page to hide, the select itself gives way. */
export function openContainerInPage(
  select: HTMLElement,
  { parentElementContainer, scrollElementContainer }: Places,
  scrollsBack: boolean,
  life: AbortSignal,
): HTMLElement {
  const place = elementsOf(parentElementContainer)[0] ?? select
  const scroller = scrollsBack ? elementsOf(scrollElementContainer)[0] : undefined
  const scrollTop = scroller?.scrollTop ?? 0
  const container = newElementWithRole('optionContainer')
  container.id = `optionContainer_${select.id}`
  container.tabIndex = -1
  place.hidden = true
  place.after(container)
  // What had the focus is hidden now.
  container.focus()
  life.addEventListener('abort', () => {
    removeElement(container)
    place.hidden = false
    if (scroller) scroller.scrollTop = scrollTop
    select.focus({ preventScroll: true })
  })
  return container
}
