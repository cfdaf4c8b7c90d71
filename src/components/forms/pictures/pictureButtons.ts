/** The two buttons that every form of the picture select has. */
import '../input.css'
import '../paddingBox.css'
import type { PictureRequest } from '../../../platform/bridge.ts'
import { div } from '../../elements.ts'
import { pictureForm } from './pictureForm.ts'

export function newPictureButton(id: string, label = '', onPress: () => void): HTMLInputElement {
  const button = document.createElement('input')
  button.type = 'button'
  button.id = id
  button.value = label
  button.className = 'quiet'
  button.setAttribute('data-role', 'input')
  button.addEventListener('click', onPress)
  return button
}

export function newButtonBox(
  id: string,
  labels: { camera?: string | undefined; library?: string | undefined },
  onPress: (source: PictureRequest['source']) => void,
): HTMLElement {
  const camera = newPictureButton(`${id}_cameraButton`, labels.camera, () => onPress('camera'))
  const library = newPictureButton(`${id}_pictureButton`, labels.library, () => onPress('library'))
  camera.classList.add('pictureSelectCameraButton', 'selectable')
  library.classList.add('pictureSelectPictureButton', 'selectable')
  const box = div('pictureSelectButtonContainer', camera, library)
  box.id = `${id}_buttonContainer`
  if (pictureForm().hasPaddingBox) box.setAttribute('data-role', 'paddingBox')
  return box
}
