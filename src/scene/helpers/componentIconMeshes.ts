/** Creates the icons that scenes show above components, and the rings that receive the taps on them. */

import { CircleGeometry, EdgesGeometry, LineBasicMaterial, LineSegments, Mesh } from 'three'
import { dataSources } from '../../catalogue/dataSources.ts'
import { callServer } from '../../catalogue/serverCalls.ts'
import componentIcon from '../../components/icons/component.svg?raw'
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { labelBehaviour } from './labelBehaviour.ts'
import { createTextureMaterial, newContext } from './labelCanvas.ts'

/** Identifies the component of an icon or ring that was tapped. */
interface IconFields {
  componentId: number
  isHitbox: boolean
}

/** The radius of icons in the scene, in metres. */
const iconRadius = 0.64

/** The width and height of icons' textures, in pixels. */
const imageSize = 64

const sizedIcon = componentIcon.replace('<svg', `<svg width="${imageSize}" height="${imageSize}"`)
const defaultImage = `data:image/svg+xml,${encodeURIComponent(sizedIcon)}`

/**
 * Creates an icon with this image, or with the default image if there is none or it can't be loaded. `onComplete` is
 * called in any case, because callers wait for all of their icons.
 */
export function makeComponentIcon(
  componentId: number,
  color: string,
  imageUrl: string | null | undefined,
  onComplete: (icon: Mesh & IconFields) => void,
): void {
  const context = newContext(imageSize, imageSize)
  context.fillStyle = color
  context.fillRect(0, 0, imageSize, imageSize)
  loadImage(imageUrl || defaultImage, image => {
    if (image) context.drawImage(image, 0, 0, imageSize, imageSize)
    const icon = new Mesh(new CircleGeometry(iconRadius, 32), createTextureMaterial(context))
    onComplete(Object.assign(icon, { componentId, isHitbox: false }))
  })
}

/** Loads an image, or the default one if that fails. Passes null to the callback if both fail. */
function loadImage(url: string, onComplete: (image: HTMLImageElement | null) => void): void {
  const image = new Image()
  image.onload = () => onComplete(image)
  image.onerror = () => {
    const isDefault = image.src === defaultImage
    if (isDefault) onComplete(null)
    else image.src = defaultImage
  }
  image.src = url
}

/** Like `makeComponentIcon`, but fetches the image from the server. */
function fetchComponentIcon(
  componentId: number,
  color: string,
  iconId: number | null | undefined,
  onComplete: (icon: Mesh & IconFields) => void,
): void {
  const makeIcon = (imageUrl?: string) => makeComponentIcon(componentId, color, imageUrl, onComplete)
  if (iconId == null) {
    makeIcon()
    return
  }
  callServer(dataSources.componentTypeIcon.fileData.get, iconId, undefined).done(
    fileData => makeIcon(fileData && imageDataUrl(fileData)),
    () => makeIcon(),
  )
}

/** The function that is exposed to scripts as `makeComponentIcon`. */
export const makeComponentIconForScripts = labelBehaviour.fetchesIcons ? fetchComponentIcon : makeComponentIcon

/** Creates the ring that receives the taps on an icon. */
export function createTapRing(componentId: number): LineSegments & IconFields {
  const edges = new EdgesGeometry(new CircleGeometry(iconRadius, 32))
  const ring = new LineSegments(edges, new LineBasicMaterial({ color: '#c4c4c4', opacity: 0.1 }))
  return Object.assign(ring, { componentId, isHitbox: true })
}

/** `createTapRing` for scripts. Calls `onComplete` synchronously. All rings have the same colour. */
export function makeComponentIconHitBox(
  componentId: number,
  _color: string,
  onComplete: (ring: LineSegments & IconFields) => void,
): void {
  onComplete(createTapRing(componentId))
}
