/**
 * The picture select in framework 1.20. It shows a single large picture, which the user can remove, and uploads
 * nothing.
 */
import { componentState } from '../../../core/componentState.ts'
import { appendUntilAborted } from '../appendUntilAborted.ts'
import { newButtonBox, newPictureButton } from './pictureButtons.ts'
import { type NewPicture, takePicture } from './takePicture.ts'

interface SinglePicture {
  buttonBox: HTMLElement
  clearButton: HTMLElement
  picture: HTMLImageElement
}

const { initState, stateOf } = componentState<SinglePicture>('singlePicture')

export function setUpSinglePicture(element: HTMLElement): void {
  initState(element, signal => buildSinglePicture(element, signal))
  clearSinglePicture(element)
}

function buildSinglePicture(element: HTMLElement, signal: AbortSignal): SinglePicture {
  const { id } = element
  const picture = document.createElement('img')
  picture.id = `${id}_thumbnail`
  picture.className = 'pictureSelectThumbnail'
  const onPicture = ({ content }: NewPicture) => {
    if (!signal.aborted) setPicture(element, URL.createObjectURL(content))
  }
  const labels = { camera: 'Ta foto', library: 'Välj bild' }
  const buttonBox = newButtonBox(id, labels, source => takePicture(source, onPicture))
  const clearButton = newPictureButton(`${id}_clearPictureButton`, 'Ta bort bild', () => clearSinglePicture(element))
  appendUntilAborted(element, signal, buttonBox, clearButton, picture)
  signal.addEventListener('abort', () => URL.revokeObjectURL(picture.src))
  return { buttonBox, clearButton, picture }
}

export const clearSinglePicture = (element: HTMLElement) => setPicture(element, null)

function setPicture(element: HTMLElement, url: string | null): void {
  const { buttonBox, clearButton, picture } = stateOf(element)
  const hasPicture = url !== null
  URL.revokeObjectURL(picture.src)
  if (hasPicture) picture.src = url
  else picture.removeAttribute('src')
  picture.hidden = !hasPicture
  clearButton.hidden = !hasPicture
  buttonBox.hidden = hasPicture
}
