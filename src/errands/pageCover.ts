/**
 * Covers the page with a loading animation while values are being saved. The cover appears only when the user isn't
 * typing or pressing anything. Otherwise, the tap that ends the editing of a field would hit the cover instead of the
 * next field or a button.
 */

import { pageSignalLoading } from '../components/frame/activatePage.ts'
import { isCovered, isInUse } from '../components/userActivity.ts'
import { listen } from '../core/events.ts'

interface CoveredSave {
  /**
   * The card or dialog that contains the field. The field's row can't be used to find out whether a window covers the
   * field: the card of a locked errand is inert, so its rows would seem to be covered.
   */
  container: Element
}

const pendingSaves = new Set<CoveredSave>()
let isCoverShown = false

function updateCover(): void {
  // If a window is open over the field, the user is working in that window, and the page isn't covered.
  const isSavingOnPage = [...pendingSaves].some(({ container }) => !isCovered(container))
  const shouldCover = isSavingOnPage && (isCoverShown || !isInUse(document.body))
  if (shouldCover !== isCoverShown) pageSignalLoading(shouldCover)
  isCoverShown = shouldCover
}

listen(document, 'workEnded', updateCover)

/** Covers the page during a save. Call the returned function when the save has ended. */
export function coverPage(container: Element): () => void {
  const save = { container }
  pendingSaves.add(save)
  // If the user leaves the field with the Tab key, the next field gets the focus after this call.
  setTimeout(updateCover)
  return function uncoverPage() {
    pendingSaves.delete(save)
    updateCover()
  }
}
