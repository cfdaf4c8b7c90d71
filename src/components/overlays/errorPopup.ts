/** The popup for error messages. It doesn't open while the user is typing. */
import { locale } from '../../core/locale.ts'
import type { Content } from '../elements.ts'
import { runAfterTyping } from '../userActivity.ts'
import { newPopup, popup } from './popup.ts'

/**
 * Reports a failure, such as a change that the server has refused. A string is shown as text, not as markup. If the
 * user is typing, the popup opens when they have finished.
 */
export function showErrorPopup(message: Content, headerLabel = locale.msgMobileCommon.errand.onSaveErrorHeader): void {
  runAfterTyping(() => {
    const element = newPopup({ type: 'ERROR', headerLabel, closeButton: true, height: '40%' })
    popup(element, 'content', typeof message === 'string' ? document.createTextNode(message) : message)
  })
}
