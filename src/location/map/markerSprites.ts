/**
 * Renders the images of marker icons once for each size in which they are needed, so that drawing a marker only copies
 * pixels.
 */
import { iconScales } from './markerSizes.ts'

export interface MarkerIcon {
  /** The URL of a square image. Its centre is drawn at the marker's position. */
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

/** The rendered images of an icon, by their scale. */
type Sprites = Map<number, HTMLCanvasElement>

/** Creates an empty cache. `onLoad` is called each time an icon has loaded, so that its markers can be drawn. */
export function createSpriteCache(onLoad: () => void): SpriteCache {
  const spritesByIcon = new Map<MarkerIcon, Sprites>()
  let currentPixelRatio = 1

  function loadIcon(icon: MarkerIcon): void {
    const noSpritesYet: Sprites = new Map()
    spritesByIcon.set(icon, noSpritesYet)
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

const renderSprites = (image: HTMLImageElement, fullSize: number): Sprites =>
  new Map(iconScales.map(scale => [scale, renderSprite(image, fullSize * scale)]))

function renderSprite(image: HTMLImageElement, size: number): HTMLCanvasElement {
  const sprite = document.createElement('canvas')
  sprite.width = size
  sprite.height = size
  sprite.getContext('2d')!.drawImage(image, 0, 0, sprite.width, sprite.height)
  return sprite
}
