/**
 * Work that would be lost with the page. Whoever has some is asked when the page is hidden, which on a phone may be its
 * end, and when it is about to go: they save what they can, and answer whether anything is not stored yet. If so, the
 * browser asks the user before it takes the page away.
 */
const holders: (() => boolean)[] = []

export function holdPage(hasUnsavedWork: () => boolean): void {
  holders.push(hasUnsavedWork)
}

/** Every holder is asked, since each one saves. */
export function isWorkUnsaved(): boolean {
  return holders.filter(hasUnsavedWork => hasUnsavedWork()).length > 0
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
