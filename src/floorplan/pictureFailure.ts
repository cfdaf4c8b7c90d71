/**
 * Says in a floor's picture that something could not be read, and asks for it again with one tap: in the place of the
 * floor, or over what does stand.
 */
import './pictureFailure.css'
import { childWithClass } from '../components/elements.ts'
import { setLoadFailure } from '../components/loadFailure.ts'

/** Without a way to load, nothing is missing any more. */
export function setPictureFailure(picture: Element, load?: (() => void) | null, isDrawn = false): void {
  setLoadFailure(picture, load)
  childWithClass(picture, 'loadFailure')?.classList.add(isDrawn ? 'overPicture' : 'noPicture')
}
