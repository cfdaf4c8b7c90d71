/** Fits a scene's camera to a box, at once or animated, and adapts it to the size of the scene's element. */
import type { OrthographicCamera, PerspectiveCamera } from 'three'
import { prefersReducedMotion } from '../../core/browser.ts'
import {
  type BoxLike,
  calculateDiagonalPose,
  calculateOrthographicPose,
  calculatePoseFromAbove,
  fitFrustumToView,
  type Margin,
  type Size,
} from './cameraPose.ts'
import { type CameraType, cameraType, planReach, type SceneCamera } from './cameras.ts'
import type { CameraControl } from './mapControl.ts'

export interface CameraState {
  cameraType: CameraType
  camera?: SceneCamera
  control?: CameraControl | undefined
  sceneSize: Size
  /** Repeats the last `fitCamera` that was called before the element had a size. */
  pendingFit?: (() => void) | undefined
}

export interface FitOptions {
  /** The margin for the 2D camera. */
  margin2D: Margin
  /** The margin for the 3D camera. */
  margin3D: Margin
  /** Whether a square box always fills the height of the 2D view, even if its sides are cut off. */
  squareByHeight?: boolean
}

/** Extra height for labels, in metres. In 2D they are above the floor, and are added after the camera is fitted. */
const labelsHeight = 10

const fieldOfView = (camera: SceneCamera) => ((camera as PerspectiveCamera).fov * Math.PI) / 180

/**
 * Moves the camera straight above the box, so that the box fills the view. Does nothing in first person, or if the box
 * has no size. If the element has no size yet, `resizeCamera` repeats the call later.
 */
export function fitCamera(look: CameraState, box: BoxLike, fit: FitOptions): void {
  const { camera, control, sceneSize } = look
  if (!camera || !control) return
  const hasSize = sceneSize.width > 0 && sceneSize.height > 0
  look.pendingFit = hasSize ? undefined : () => fitCamera(look, box, fit)
  if (look.cameraType === cameraType.CT3D) {
    const place = calculatePoseFromAbove(box, sceneSize, fieldOfView(camera), fit.margin3D)
    if (place) control.setPose(place)
  }
  if (look.cameraType === cameraType.CT2D) {
    const place = calculateOrthographicPose(box, sceneSize, fit.margin2D, fit.squareByHeight)
    if (!place) return
    const near = Math.min(-planReach, place.position.z - box.max.z - labelsHeight)
    Object.assign(camera, place.frustum, { near })
    control.setPose(place)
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
export function zoomToBox(
  { camera, control, sceneSize }: CameraState,
  box: BoxLike,
  margin: Margin,
  isAnimated = true,
): void {
  if (!camera || !control) return
  const seconds = isAnimated && !prefersReducedMotion() ? animationSeconds : 0
  if ('isOrthographicCamera' in camera) {
    const fit = calculateOrthographicPose(box, sceneSize, margin)
    const { top, bottom } = camera as OrthographicCamera
    if (fit) control.animateTo({ ...fit, zoom: (top - bottom) / (fit.frustum.top - fit.frustum.bottom) }, seconds)
  } else {
    const place = calculateDiagonalPose(box, sceneSize, fieldOfView(camera), margin, angles)
    if (place) control.animateTo(place, seconds)
  }
}

/** Adapts the camera to the element's current size. */
export function resizeCamera(look: CameraState, element: Element): void {
  look.sceneSize = clientSizeOf(element)
  const { width, height } = look.sceneSize
  const { camera } = look
  if (camera) {
    if (look.cameraType === cameraType.CT2D) {
      Object.assign(camera, fitFrustumToView(camera as OrthographicCamera, look.sceneSize))
    } else if (width && height) {
      Object.assign(camera, { aspect: width / height })
    }
    camera.updateProjectionMatrix()
  }
  look.pendingFit?.()
}

export const clientSizeOf = ({ clientWidth: width, clientHeight: height }: Element): Size => ({ width, height })
