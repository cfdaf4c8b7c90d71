/**
 * Covers the page while values are being saved. The cover waits until the user isn't typing or pressing a button.
 * Otherwise, a tap on a button that ends the editing of a field would hit the cover, and so would a tap on the next
 * field: a long text is saved as soon as the pointer leaves it.
 */

import { pageSignalLoading } from '../components/frame/activatePage.ts'
import { isCovered, isInUse } from '../components/userActivity.ts'
import { listen } from '../core/events.ts'

interface FieldSave {
  /**
   * The card or dialog of the field. It is checked instead of the row, because the card of a locked errand is inert:
   * its rows would seem to be covered by a window.
   */
  container: Element
}

const saves = new Set<FieldSave>()
let isCoverShown = false

function updateCover(): void {
  // If a window is open over the field, the user is working there, and the page stays free.
  const isSavingOnPage = [...saves].some(({ container }) => !isCovered(container))
  const shouldCover = isSavingOnPage && (isCoverShown || !isInUse(document.body))
  if (shouldCover !== isCoverShown) pageSignalLoading(shouldCover)
  isCoverShown = shouldCover
}

listen(document, 'workEnded', updateCover)

/** Returns a function that ends the save. The cover remains until all saves have ended. */
export function coverPage(container: Element): () => void {
  const save = { container }
  saves.add(save)
  // If the user leaves the field with the Tab key, the next field gets the focus after this call.
  setTimeout(updateCover)
  return () => {
    saves.delete(save)
    updateCover()
  }
}
