import { removeElement } from '../elements.ts'

/** A widget that is set up again brings its parts anew, in the place of the former ones. */
export function appendUntilLifeEnds(widget: Element, life: AbortSignal, ...parts: Element[]): void {
  widget.append(...parts)
  life.addEventListener('abort', () => {
    for (const part of parts) removeElement(part)
  })
}
