/** For content that a component replaces when it is set up again. */
import { removeElement } from '../elements.ts'

/** Appends the elements to the container, and removes them when the component's life ends. */
export function appendUntilLifeEnds(container: Element, life: AbortSignal, ...elements: Element[]): void {
  container.append(...elements)
  life.addEventListener('abort', () => {
    for (const element of elements) removeElement(element)
  })
}
