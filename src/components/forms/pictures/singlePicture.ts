/** The picture select of framework 1.20: one picture, large, until the user clears it. Nobody uploads it. */
import { componentState } from '../../../core/componentState.ts'
import { appendUntilLifeEnds } from '../appendUntilLifeEnds.ts'
import { newButtonBox, newPictureButton } from './pictureButtons.ts'
import { takePicture } from './takePicture.ts'

interface SinglePicture {
  buttonBox: HTMLElement
  clearButton: HTMLElement
  picture: HTMLImageElement
}

const { startLife, stateOf } = componentState<SinglePicture>('singlePicture')

export function startSinglePicture(element: HTMLElement): void {
  startLife(element, life => {
    const { id } = element
    const picture = document.createElement('img')
    picture.id = `${id}_thumbnail`
    picture.className = 'pictureSelectThumbnail'
    const choose = (content: Blob) => {
      if (!life.aborted) show(element, URL.createObjectURL(content))
    }
    const parts = {
      buttonBox: newButtonBox(id, { camera: 'Ta foto', library: 'Välj bild' }, source =>
        takePicture(source, ({ content }) => choose(content)),
      ),
      clearButton: newPictureButton(`${id}_clearPictureButton`, 'Ta bort bild', () => clearSinglePicture(element)),
      picture,
    }
    appendUntilLifeEnds(element, life, ...Object.values(parts))
    life.addEventListener('abort', () => URL.revokeObjectURL(picture.src))
    return parts
  })
  show(element, null)
}

export const clearSinglePicture = (element: HTMLElement) => show(element, null)

function show(element: HTMLElement, address: string | null): void {
  const { buttonBox, clearButton, picture } = stateOf(element)
  URL.revokeObjectURL(picture.src)
  if (address) picture.src = address
  else picture.removeAttribute('src')
  buttonBox.hidden = address !== null
  clearButton.hidden = picture.hidden = address === null
}
