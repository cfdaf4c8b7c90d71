/** The message over a floor's picture that something couldn't be loaded. It has a button to retry. */
import './pictureFailure.css'
import { childWithClass } from '../components/elements.ts'
import { setLoadFailure } from '../components/loadFailure.ts'

/**
 * Shows the message in place of the picture or, if the floor is drawn, in a small box over it. Without `retry`, removes
 * the message.
 */
export function setPictureFailure(picture: Element, retry?: (() => void) | null, isFloorDrawn = false): void {
  setLoadFailure(picture, retry)
  childWithClass(picture, 'loadFailure')?.classList.add(isFloorDrawn ? 'overPicture' : 'noPicture')
}
