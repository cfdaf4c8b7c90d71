/**
 * Shows on a floor's picture that the floor, or a part of it, couldn't be loaded. The message has a button to retry.
 */
import './pictureFailure.css'
import { childWithClass } from '../components/elements.ts'
import { setLoadFailure } from '../components/loadFailure.ts'

/**
 * Shows a message that something couldn't be loaded, with a button that calls `retry`. If the floor is already drawn,
 * the message is a small box over the picture. Otherwise, it takes the picture's place. Without `retry`, removes the
 * message.
 */
export function setPictureFailure(picture: Element, retry?: (() => void) | null, isFloorDrawn = false): void {
  setLoadFailure(picture, retry)
  childWithClass(picture, 'loadFailure')?.classList.add(isFloorDrawn ? 'overPicture' : 'noPicture')
}
