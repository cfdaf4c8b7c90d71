/** The large picture in the picture viewer. The user can zoom and rotate the picture. */
import { generateElementId } from '../../../core/siblings.ts'

const zoomStep = 0.1

/**
 * The translation for each angle. Pictures are rotated around their top left corner, which moves them out of the
 * visible area, and the translation moves them back.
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

/** Adds a picture to the container. The buttons zoom and rotate the picture until `signal` is aborted. */
export function addZoomablePicture(
  container: HTMLElement,
  url: string,
  buttons: PictureButtons,
  signal: AbortSignal,
): HTMLImageElement {
  const picture = document.createElement('img')
  picture.id = generateElementId('galleryImage_')
  picture.className = 'image'
  picture.src = url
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
