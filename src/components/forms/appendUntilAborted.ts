/** Adds elements to a component. They are removed when the component is set up again, and then replaced by new ones. */
import { removeElement } from '../elements.ts'

export function appendUntilAborted(container: Element, signal: AbortSignal, ...elements: Element[]): void {
  container.append(...elements)
  signal.addEventListener('abort', () => {
    for (const element of elements) removeElement(element)
  })
}
