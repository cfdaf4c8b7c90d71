/**
 * Covers the page with a loading animation while values are being saved. The cover appears only when the user isn't
 * typing or pressing anything. Otherwise, the tap that ends the editing of a field would hit the cover instead of the
 * next field or a button.
 */

import { pageSignalLoading } from '../components/frame/activatePage.ts'
import { isCovered, isInUse } from '../components/userActivity.ts'
import { listen } from '../core/events.ts'

/**
 * For each pending save, the card or dialog that contains the saved field. The field's row can't be used to find out
 * whether a window covers the field: the card of a locked errand is inert, so its rows would seem to be covered.
 */
const containersOfPendingSaves: Element[] = []
let isPageCovered = false

function updatePageCover(): void {
  // No loading animation is shown while a window is open over the saved field: the user is working in that window.
  const isSavingOnPage = containersOfPendingSaves.some(container => !isCovered(container))
  const shouldCoverPage = isSavingOnPage && (isPageCovered || !isInUse(document.body))
  if (shouldCoverPage !== isPageCovered) pageSignalLoading(shouldCoverPage)
  isPageCovered = shouldCoverPage
}

listen(document, 'workEnded', updatePageCover)

/** Covers the page with a loading animation. Call the returned function when the save has ended. */
export function coverPageDuringSave(container: Element): () => void {
  containersOfPendingSaves.push(container)
  // The page isn't covered while the user is typing. If the user has pressed the Tab key, the next field gets the focus
  // only after this call, so the check has to wait.
  setTimeout(updatePageCover)
  return function uncoverPage() {
    const index = containersOfPendingSaves.indexOf(container)
    containersOfPendingSaves.splice(index, 1)
    updatePageCover()
  }
}
