/**
 * Tells the user that something has failed: a refused save must not look like a stored one. It may fail late, when the user
 * types elsewhere: the popup, which would take the letters, waits for the end of that.
 */
import { locale } from '../../core/locale.ts'
import type { Content } from '../elements.ts'
import { runAfterTyping } from '../userActivity.ts'
import { newPopup, popup } from './popup.ts'

export function showErrorPopup(message: Content, headerLabel = locale.msgMobileCommon.errand.onSaveErrorHeader): void {
  runAfterTyping(() => {
    const element = newPopup({ type: 'ERROR', headerLabel, closeButton: true, height: '40%' })
    // A text of the user or the server stays a text.
    popup(element, 'content', typeof message === 'string' ? document.createTextNode(message) : message)
  })
}
