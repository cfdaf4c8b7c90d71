/**
 * Keeps users from losing work with the page. When the page is hidden, which on a phone may be its end, the text that
 * the user is typing is saved. If some work is still unsaved when the user leaves, the browser asks for confirmation.
 */
import { componentState } from './componentState.ts'

interface WorkTracker {
  hasUnsavedWork(): boolean
  saveTypedText?: (() => void) | undefined
}

const trackers = new Set<WorkTracker>()

/** Adds a check for unsaved work and, for fields that save when they lose the focus, a function that saves earlier. */
export function trackUnsavedWork(hasUnsavedWork: () => boolean, saveTypedText?: () => void): void {
  trackers.add({ hasUnsavedWork, saveTypedText })
}

const { startLifetime } = componentState<void>('unsavedWork')

/** Adds a check for unsaved work in an element. The check is removed with the element. */
export function trackUnsavedWorkIn(element: Element, hasUnsavedWork: () => boolean): void {
  const tracker = { hasUnsavedWork }
  startLifetime(element, signal => {
    trackers.add(tracker)
    signal.addEventListener('abort', () => trackers.delete(tracker))
  })
}

/** Starts to save the text that the user is typing. Until the server has it, `hasUnsavedWork` returns true. */
export function saveTypedText(): void {
  for (const tracker of trackers) tracker.saveTypedText?.()
}

export function hasUnsavedWork(): boolean {
  return [...trackers].some(tracker => tracker.hasUnsavedWork())
}

globalThis.document?.addEventListener('visibilitychange', () => {
  if (document.hidden) saveTypedText()
})

globalThis.addEventListener?.('beforeunload', event => {
  saveTypedText()
  if (!hasUnsavedWork()) return
  event.preventDefault()
  // The browsers of older phones only ask if `returnValue` is set.
  event.returnValue = true
})
