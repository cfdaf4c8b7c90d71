/** One picture, to be looked at from near and turned. */
import { generateElementId } from '../../../core/siblings.ts'

const zoomStep = 0.1

/** Where the browser's turning leaves the picture, by the angle, to be brought back to the area's corner. */
const backToCorner: Record<number, string> = {
  0: '',
  90: ' translate(0, -100%)',
  180: ' translate(-100%, -100%)',
  270: ' translate(-100%, 0)',
}

interface Buttons {
  zoomIn: HTMLElement
  zoomOut: HTMLElement
  rotate: HTMLElement
}

/** Shows the picture in the area. The buttons act on it for as long as it lives. */
export function showPicture(
  area: HTMLElement,
  address: string,
  { zoomIn, zoomOut, rotate }: Buttons,
  life: AbortSignal,
) {
  const picture = document.createElement('img')
  picture.id = generateElementId('galleryImage_')
  picture.className = 'image'
  picture.src = address
  let steps = 0
  let angle = 0
  const change = (button: HTMLElement, make: () => void) => {
    const listener = () => {
      make()
      picture.style.transform = `scale(${1 + steps * zoomStep}) rotate(${angle}deg)${backToCorner[angle]}`
    }
    button.addEventListener('click', listener, { signal: life })
  }
  change(zoomIn, () => steps++)
  change(zoomOut, () => steps--)
  change(rotate, () => {
    angle = (angle + 90) % 360
  })
  area.append(picture)
  return picture
}
