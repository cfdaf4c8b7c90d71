/** What a scene is looked at with: it brings things into sight, at once or calmly, and follows the size of its element. */
import type { OrthographicCamera, PerspectiveCamera } from 'three'
import { wantsStillness } from '../../core/browser.ts'
import { type CameraType, cameraType, planReach, type SceneCamera } from './cameras.ts'
import { type Box, fitFlat, fitFromAbove, fitFromSide, type Margin, type Size, widenTo } from './fit.ts'
import type { CameraControl } from './mapControl.ts'

export interface Look {
  cameraType: CameraType
  camera?: SceneCamera
  control?: CameraControl | undefined
  sceneSize: Size
  /** What was to be brought into sight before the view had a size. */
  waitingFit?: (() => void) | undefined
}

export interface Fit {
  /** What a plan has to spare around the box. */
  flat: Margin
  /** And who looks in three dimensions. */
  spatial: Margin
  /** A square plan fills the view's height, also where the view is narrower. */
  squareByHeight?: boolean
}

/** What lies over a floor for who looks from above is no part of its box yet. */
const labelsHeight = 10

const fieldOfView = (camera: SceneCamera) => ((camera as PerspectiveCamera).fov * Math.PI) / 180

/** A box without a size leaves the camera where it is. A view without one is fitted as soon as it has been laid out. */
export function lookAt(look: Look, box: Box, fit: Fit): void {
  const { camera, control, sceneSize } = look
  if (!camera || !control) return
  const hasSize = sceneSize.width > 0 && sceneSize.height > 0
  look.waitingFit = hasSize ? undefined : () => lookAt(look, box, fit)
  if (look.cameraType === cameraType.CT3D) {
    const place = fitFromAbove(box, sceneSize, fieldOfView(camera), fit.spatial)
    if (place) control.place(place)
  }
  if (look.cameraType === cameraType.CT2D) {
    const place = fitFlat(box, sceneSize, fit.flat, fit.squareByHeight)
    if (!place) return
    const near = Math.min(-planReach, place.position.z - box.max.z - labelsHeight)
    Object.assign(camera, place.frustum, { near })
    control.place(place)
    camera.updateProjectionMatrix()
  }
}

/** The seconds of a move that the eye can follow and nobody waits for. */
const calm = 0.4

/** Steeper than a building is usually seen, so that walls don't hide the floors of narrow rooms. */
const angles = { azimuth: -Math.PI / 12, polar: (22 * Math.PI) / 180 }

/**
 * Moves the camera, calmly or at once, from where it is to what is to be seen. A plan comes nearer; any other view turns to
 * look from the side and above.
 */
export function approach({ camera, control, sceneSize }: Look, box: Box, margin: Margin, isCalm = true): void {
  if (!camera || !control) return
  const seconds = isCalm && !wantsStillness() ? calm : 0
  if ('isOrthographicCamera' in camera) {
    const fit = fitFlat(box, sceneSize, margin)
    const { top, bottom } = camera as OrthographicCamera
    if (fit) control.glide({ ...fit, zoom: (top - bottom) / (fit.frustum.top - fit.frustum.bottom) }, seconds)
  } else {
    const place = fitFromSide(box, sceneSize, fieldOfView(camera), margin, angles)
    if (place) control.glide(place, seconds)
  }
}

/** The element may have another size than before. */
export function measure(look: Look, element: Element): void {
  look.sceneSize = sizeOf(element)
  const { width, height } = look.sceneSize
  const { camera } = look
  if (camera) {
    if (look.cameraType === cameraType.CT2D) {
      Object.assign(camera, widenTo(camera as OrthographicCamera, look.sceneSize))
    } else if (width && height) {
      Object.assign(camera, { aspect: width / height })
    }
    camera.updateProjectionMatrix()
  }
  look.waitingFit?.()
}

export const sizeOf = ({ clientWidth: width, clientHeight: height }: Element): Size => ({ width, height })
