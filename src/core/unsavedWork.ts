/**
 * Work that would be lost with the page. Whoever has some is asked when the page is hidden, which on a phone may be its
 * end, and when it is about to go: they save what they can, and answer whether anything is not stored yet. If so, the
 * browser asks the user before it takes the page away.
 */
import { componentState } from './componentState.ts'

const holders = new Set<() => boolean>()

export function holdPage(hasUnsavedWork: () => boolean): void {
  holders.add(hasUnsavedWork)
}

const { startLife } = componentState<void>('unsavedWork')

/** For what is entered in an element and waits for a button: it holds the page for as long as the element exists. */
export function holdPageFor(element: Element, isWaiting: () => boolean): void {
  startLife(element, life => {
    holders.add(isWaiting)
    life.addEventListener('abort', () => holders.delete(isWaiting))
  })
}

/** Every holder is asked, since each one saves. */
export function isWorkUnsaved(): boolean {
  return [...holders].filter(hasUnsavedWork => hasUnsavedWork()).length > 0
}

globalThis.document?.addEventListener('visibilitychange', () => {
  if (document.hidden) isWorkUnsaved()
})
globalThis.addEventListener?.('beforeunload', event => {
  if (!isWorkUnsaved()) return
  event.preventDefault()
  // The browsers of older phones ask for this alone.
  event.returnValue = true
})
