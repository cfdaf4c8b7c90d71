/**
 * Prevents the loss of unsaved work. A phone may close a hidden page at any time, so the text that the user is typing
 * is saved when the page is hidden. If there is still unsaved work when the user leaves the page, the browser asks for
 * confirmation.
 */
import { componentState } from './componentState.ts'

interface WorkTracker {
  hasUnsavedWork(): boolean
  saveTypedText?: (() => void) | undefined
}

const trackers = new Set<WorkTracker>()

/**
 * Adds a check for unsaved work. `saveTypedText` is for fields that save their text when they lose the focus: it saves
 * the text earlier, before the page is left.
 */
export function trackUnsavedWork(hasUnsavedWork: () => boolean, saveTypedText?: () => void): void {
  trackers.add({ hasUnsavedWork, saveTypedText })
}

const { initState } = componentState<void>('unsavedWork')

/** Adds a check for unsaved work in an element. The check is removed when the element is destroyed. */
export function trackUnsavedWorkIn(element: Element, hasUnsavedWork: () => boolean): void {
  const tracker = { hasUnsavedWork }
  initState(element, signal => {
    trackers.add(tracker)
    signal.addEventListener('abort', () => trackers.delete(tracker))
  })
}

/** Starts to save the text that the user is typing. `hasUnsavedWork` returns true until the text has been saved. */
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
  // On older phones, the browser only asks the user for confirmation if `returnValue` is set.
  event.returnValue = true
})
