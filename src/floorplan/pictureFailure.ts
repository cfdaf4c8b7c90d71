/** The message in a floor's picture that something couldn't be loaded, with a button to retry. */
import './pictureFailure.css'
import { childWithClass } from '../components/elements.ts'
import { setLoadFailure } from '../components/loadFailure.ts'

/**
 * Shows the message over the whole picture, or only in a small box if the floor itself is drawn. Without `retry`,
 * removes the message.
 */
export function setPictureFailure(picture: Element, retry?: (() => void) | null, isFloorDrawn = false): void {
  setLoadFailure(picture, retry)
  childWithClass(picture, 'loadFailure')?.classList.add(isFloorDrawn ? 'overPicture' : 'noPicture')
}
