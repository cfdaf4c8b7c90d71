/** The popup that reports a failure to the user. */
import { locale } from '../../core/locale.ts'
import type { Content } from '../elements.ts'
import { runAfterTyping } from '../userActivity.ts'
import { newPopup, popup } from './popup.ts'

/**
 * Reports a failure, such as a change that the server has refused. A string is shown as text, not as markup. The
 * failure may come late, when the user is already typing elsewhere: then the popup opens only after they have finished.
 */
export function showErrorPopup(message: Content, headerLabel = locale.msgMobileCommon.errand.onSaveErrorHeader): void {
  runAfterTyping(() => {
    const element = newPopup({ type: 'ERROR', headerLabel, closeButton: true, height: '40%' })
    popup(element, 'content', typeof message === 'string' ? document.createTextNode(message) : message)
  })
}
