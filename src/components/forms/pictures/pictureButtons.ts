/** The buttons of the picture select, which open the camera and the picture library. */
import '../input.css'
import '../paddingBox.css'
import type { PictureRequest } from '../../../platform/bridge.ts'
import { div } from '../../elements.ts'
import { pictureBehaviour } from './pictureBehaviour.ts'

export function newPictureButton(id: string, label = '', onClick: () => void): HTMLInputElement {
  const button = document.createElement('input')
  button.type = 'button'
  button.id = id
  button.value = label
  button.className = 'quiet'
  button.setAttribute('data-role', 'input')
  button.addEventListener('click', onClick)
  return button
}

/** Creates a box with a button for the camera and a button for the picture library. */
export function newButtonBox(
  id: string,
  labels: { camera?: string | undefined; library?: string | undefined },
  onClick: (source: PictureRequest['source']) => void,
): HTMLElement {
  const cameraButton = newPictureButton(`${id}_cameraButton`, labels.camera, () => onClick('camera'))
  const libraryButton = newPictureButton(`${id}_pictureButton`, labels.library, () => onClick('library'))
  cameraButton.classList.add('pictureSelectCameraButton', 'selectable')
  libraryButton.classList.add('pictureSelectPictureButton', 'selectable')
  const buttonBox = div('pictureSelectButtonContainer', cameraButton, libraryButton)
  buttonBox.id = `${id}_buttonContainer`
  if (pictureBehaviour().usesPaddingBox) buttonBox.setAttribute('data-role', 'paddingBox')
  return buttonBox
}
