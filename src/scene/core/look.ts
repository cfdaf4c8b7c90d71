/** Fits a scene's camera to a box, at once or animated, and adapts it to the size of the scene's element. */
import type { OrthographicCamera, PerspectiveCamera } from 'three'
import { prefersReducedMotion } from '../../core/browser.ts'
import { type CameraType, cameraType, planReach, type SceneCamera } from './cameras.ts'
import { type Box, fitFlat, fitFromAbove, fitFromSide, type Margin, type Size, widenTo } from './fit.ts'
import type { CameraControl } from './mapControl.ts'

export interface Look {
  cameraType: CameraType
  camera?: SceneCamera
  control?: CameraControl | undefined
  sceneSize: Size
  /** Repeats the last `lookAt` that was called before the element had a size. */
  waitingFit?: (() => void) | undefined
}

export interface Fit {
  /** The margin for the 2D camera. */
  flat: Margin
  /** The margin for the 3D camera. */
  spatial: Margin
  /** Whether a square box always fills the height of the 2D view, even if its sides are cut off. */
  squareByHeight?: boolean
}

/** Extra height for labels, in metres. In 2D they are above the floor, and are added after the camera is fitted. */
const labelsHeight = 10

const fieldOfView = (camera: SceneCamera) => ((camera as PerspectiveCamera).fov * Math.PI) / 180

/**
 * Moves the camera straight above the box, so that the box fills the view. Does nothing in first person, or if the box
 * has no size. If the element has no size yet, `measure` repeats the call later.
 */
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

/** The duration of camera animations in seconds: slow enough to follow, too short to wait for. */
const animationSeconds = 0.4

/** The direction of the 3D view. It is steep, so that walls don't hide the floors of narrow rooms. */
const angles = { azimuth: -Math.PI / 12, polar: (22 * Math.PI) / 180 }

/**
 * Moves the camera from its current position to the box, animated unless the user prefers reduced motion. The 2D camera
 * zooms in from above, a 3D camera looks at the box diagonally from above.
 */
export function approach({ camera, control, sceneSize }: Look, box: Box, margin: Margin, isAnimated = true): void {
  if (!camera || !control) return
  const seconds = isAnimated && !prefersReducedMotion() ? animationSeconds : 0
  if ('isOrthographicCamera' in camera) {
    const fit = fitFlat(box, sceneSize, margin)
    const { top, bottom } = camera as OrthographicCamera
    if (fit) control.glide({ ...fit, zoom: (top - bottom) / (fit.frustum.top - fit.frustum.bottom) }, seconds)
  } else {
    const place = fitFromSide(box, sceneSize, fieldOfView(camera), margin, angles)
    if (place) control.glide(place, seconds)
  }
}

/** Adapts the camera to the element's current size. */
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
