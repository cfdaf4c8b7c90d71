/**
 * Adds elements to a component, and removes them when `signal` is aborted. Without the removal, a component that is set
 * up again would contain these elements twice.
 */
import { removeElement } from '../elements.ts'

export function appendUntilAborted(container: Element, signal: AbortSignal, ...elements: Element[]): void {
  container.append(...elements)
  signal.addEventListener('abort', () => {
    for (const element of elements) removeElement(element)
  })
}
