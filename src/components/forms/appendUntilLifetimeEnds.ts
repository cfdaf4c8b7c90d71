/** For content that a component replaces when it is set up again. */
import { removeElement } from '../elements.ts'

/** Appends the elements to the container, and removes them when the component's lifetime ends. */
export function appendUntilLifetimeEnds(container: Element, signal: AbortSignal, ...elements: Element[]): void {
  container.append(...elements)
  signal.addEventListener('abort', () => {
    for (const element of elements) removeElement(element)
  })
}
