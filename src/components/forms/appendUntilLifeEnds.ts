/** How components add content that their next set-up replaces. */
import { removeElement } from '../elements.ts'

/** Appends the elements to the container, and removes them when the component's life ends. */
export function appendUntilLifeEnds(container: Element, life: AbortSignal, ...elements: Element[]): void {
  container.append(...elements)
  life.addEventListener('abort', () => {
    for (const element of elements) removeElement(element)
  })
}
