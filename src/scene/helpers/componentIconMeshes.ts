/** Creates the icons that scenes show above components, and the rings that receive the taps on them. */

import { CircleGeometry, EdgesGeometry, LineBasicMaterial, LineSegments, Mesh } from 'three'
import { dataSources } from '../../catalogue/dataSources.ts'
import { callServer } from '../../catalogue/serverCalls.ts'
import componentIcon from '../../components/icons/component.svg?raw'
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { labelBehaviour } from './labelBehaviour.ts'
import { createTextureMaterial, newContext, roundCircle } from './labelCanvas.ts'

/** Identifies the component of an icon or ring that was tapped. */
interface IconFields {
  componentId: number
  isHitbox: boolean
}

const iconRadius = 0.64

const sizedIcon = componentIcon.replace('<svg', '<svg width="64" height="64"')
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
  const context = newContext(64, 64)
  context.fillStyle = color
  roundCircle(context, 5, 5, 54, 54, 32)
  loadImage(imageUrl || defaultImage, image => {
    if (image) context.drawImage(image, 0, 0, 64, 64)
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

/**
 * Creates the ring that receives the taps on an icon. All rings have the same colour. Calls `onComplete` synchronously.
 */
export function makeComponentIconHitBox(
  componentId: number,
  _color: string,
  onComplete: (ring: LineSegments & IconFields) => void,
): void {
  const edges = new EdgesGeometry(new CircleGeometry(iconRadius, 32))
  const ring = new LineSegments(edges, new LineBasicMaterial({ color: '#c4c4c4', opacity: 0.1 }))
  onComplete(Object.assign(ring, { componentId, isHitbox: true }))
}
