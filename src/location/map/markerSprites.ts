/**
 * Renders the images of marker icons once for each size in which they are needed, so that drawing a marker only copies
 * pixels.
 */
import { iconScales } from './markerSizes.ts'

export interface MarkerIcon {
  /** The address of a square image. Its centre is drawn at the marker's position. */
  url: string
  /** The full width and height in CSS pixels. Crowded markers are drawn smaller. */
  size: number
}

export interface SpriteCache {
  /** Returns the icon in one of the `iconScales`, or undefined until its image has loaded. */
  get(icon: MarkerIcon, iconScale: number): HTMLCanvasElement | undefined
  /** Sets the number of device pixels in a CSS pixel. If it has changed, all icons are rendered again. */
  setPixelRatio(pixelRatio: number): void
}

/** `onLoad` is called each time the image of an icon has loaded, and `get` returns a new sprite. */
export function createSpriteCache(onLoad: () => void): SpriteCache {
  /** For each icon, its sprites by their scale, or undefined until its image has loaded. */
  const spritesByIcon = new Map<MarkerIcon, Map<number, HTMLCanvasElement> | undefined>()
  let currentPixelRatio = 1

  function loadIcon(icon: MarkerIcon): void {
    spritesByIcon.set(icon, undefined)
    const image = new Image()
    image.addEventListener('load', () => {
      spritesByIcon.set(icon, renderSprites(image, icon.size * currentPixelRatio))
      onLoad()
    })
    image.src = icon.url
  }

  return {
    get(icon, iconScale) {
      if (!spritesByIcon.has(icon)) loadIcon(icon)
      return spritesByIcon.get(icon)?.get(iconScale)
    },
    setPixelRatio(pixelRatio) {
      if (pixelRatio === currentPixelRatio) return
      currentPixelRatio = pixelRatio
      spritesByIcon.clear()
    },
  }
}

/** Returns the sprites by their scale. */
const renderSprites = (image: HTMLImageElement, fullSize: number) =>
  new Map(iconScales.map(scale => [scale, renderSprite(image, fullSize * scale)]))

function renderSprite(image: HTMLImageElement, size: number): HTMLCanvasElement {
  const sprite = document.createElement('canvas')
  sprite.width = size
  sprite.height = size
  sprite.getContext('2d')!.drawImage(image, 0, 0, sprite.width, sprite.height)
  return sprite
}
