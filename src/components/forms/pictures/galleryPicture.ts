/** The large picture of the viewer, which can be zoomed and rotated. */
import { generateElementId } from '../../../core/siblings.ts'

const zoomStep = 0.1

/**
 * Pictures are rotated around their top left corner, which moves them out of the visible area. These translations, by
 * angle, move them back.
 */
const translations: Record<number, string> = {
  0: '',
  90: ' translate(0, -100%)',
  180: ' translate(-100%, -100%)',
  270: ' translate(-100%, 0)',
}

interface PictureButtons {
  zoomIn: HTMLElement
  zoomOut: HTMLElement
  rotate: HTMLElement
}

/** Shows a picture, and connects the buttons to it until `signal` is aborted. */
export function showPicture(
  container: HTMLElement,
  address: string,
  buttons: PictureButtons,
  signal: AbortSignal,
): HTMLImageElement {
  const picture = document.createElement('img')
  picture.id = generateElementId('galleryImage_')
  picture.className = 'image'
  picture.src = address
  let zoomLevel = 0
  let angle = 0
  const updateTransform = () => {
    picture.style.transform = `scale(${1 + zoomLevel * zoomStep}) rotate(${angle}deg)${translations[angle]}`
  }
  const zoomBy = (change: number) => {
    zoomLevel += change
    updateTransform()
  }
  const rotate = () => {
    angle = (angle + 90) % 360
    updateTransform()
  }
  buttons.zoomIn.addEventListener('click', () => zoomBy(1), { signal })
  buttons.zoomOut.addEventListener('click', () => zoomBy(-1), { signal })
  buttons.rotate.addEventListener('click', rotate, { signal })
  container.append(picture)
  return picture
}
