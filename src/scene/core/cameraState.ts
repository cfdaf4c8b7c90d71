/** Fits a scene's camera to a box, at once or animated, and adapts it to the size of the scene's element. */

import { MathUtils, type OrthographicCamera, type PerspectiveCamera } from 'three'
import { prefersReducedMotion } from '../../core/browser.ts'
import type { CameraControl } from './cameraControl.ts'
import {
  type BoxLike,
  calculateOrthographicPose,
  calculatePoseFromAbove,
  calculateTiltedPose,
  fitFrustumToView,
  type Margin,
  type Size,
} from './cameraPose.ts'
import { type CameraType, cameraType, nearPlane2D, type SceneCamera } from './cameras.ts'

export interface CameraState {
  cameraType: CameraType
  camera?: SceneCamera
  control?: CameraControl | undefined
  /** The size of the scene's element in CSS pixels. */
  sceneSize: Size
  /** Repeats the last call of `fitCamera`, if the element had no size yet. */
  pendingFit?: (() => void) | undefined
}

export interface FitOptions {
  margin2D: Margin
  margin3D: Margin
  /** Whether a square box always fills the height of the 2D view, even if its sides are cut off. */
  fitsSquaresByHeight?: boolean
}

/** Returns the vertical field of view in radians. */
const fieldOfViewOf = (camera: SceneCamera) => MathUtils.degToRad((camera as PerspectiveCamera).fov)

/**
 * Moves the camera straight above the box, so that the box fills the view. Does nothing in first person, or if the box
 * has no size. If the element has no size yet, `resizeCamera` repeats the call later.
 */
export function fitCamera(state: CameraState, box: BoxLike, options: FitOptions): void {
  const { camera, control, sceneSize } = state
  if (!camera || !control) return
  const hasSize = sceneSize.width > 0 && sceneSize.height > 0
  if (!hasSize) {
    state.pendingFit = () => fitCamera(state, box, options)
    return
  }
  state.pendingFit = undefined
  if (state.cameraType === cameraType.CT2D) {
    fitCamera2D(camera as OrthographicCamera, control, sceneSize, box, options)
  } else if (state.cameraType === cameraType.CT3D) {
    const pose = calculatePoseFromAbove(box, sceneSize, fieldOfViewOf(camera), options.margin3D)
    if (pose) control.setPose(pose)
  }
}

/** The space for labels, in metres. In 2D they are above the floor, and are added after the camera is fitted. */
const labelsHeight = 10

function fitCamera2D(
  camera: OrthographicCamera,
  control: CameraControl,
  view: Size,
  box: BoxLike,
  { margin2D, fitsSquaresByHeight }: FitOptions,
): void {
  const pose = calculateOrthographicPose(box, view, margin2D, fitsSquaresByHeight)
  if (!pose) return
  const distanceToLabels = pose.position.z - (box.max.z + labelsHeight)
  Object.assign(camera, pose.frustum, { near: Math.min(nearPlane2D, distanceToLabels) })
  control.setPose(pose)
  camera.updateProjectionMatrix()
}

/** The duration of camera animations in seconds. Users can follow the movement, but don't have to wait for its end. */
const animationSeconds = 0.4

/** The direction of the 3D view. It is steep, so that walls don't hide the floors of narrow rooms. */
const direction3D = { azimuth: MathUtils.degToRad(-15), polar: MathUtils.degToRad(22) }

/**
 * Moves the camera from its current position to the box, animated unless the user prefers reduced motion. The 2D camera
 * zooms in from above, a 3D camera looks at the box diagonally from above.
 */
export function zoomToBox(state: CameraState, box: BoxLike, margin: Margin, isAnimated = true): void {
  const { camera, control, sceneSize } = state
  if (!camera || !control) return
  const seconds = isAnimated && !prefersReducedMotion() ? animationSeconds : 0
  if ('isOrthographicCamera' in camera) {
    const pose = calculateOrthographicPose(box, sceneSize, margin)
    if (!pose) return
    const { top, bottom } = camera as OrthographicCamera
    const zoom = (top - bottom) / (pose.frustum.top - pose.frustum.bottom)
    control.animateTo({ ...pose, zoom }, seconds)
  } else {
    const pose = calculateTiltedPose(box, sceneSize, fieldOfViewOf(camera), margin, direction3D)
    if (pose) control.animateTo(pose, seconds)
  }
}

/** Adapts the camera to the element's current size. */
export function resizeCamera(state: CameraState, element: Element): void {
  state.sceneSize = clientSizeOf(element)
  const { width, height } = state.sceneSize
  const { camera } = state
  if (camera) {
    if (state.cameraType === cameraType.CT2D) {
      Object.assign(camera, fitFrustumToView(camera as OrthographicCamera, state.sceneSize))
    } else if (width && height) {
      Object.assign(camera, { aspect: width / height })
    }
    camera.updateProjectionMatrix()
  }
  state.pendingFit?.()
}

export const clientSizeOf = ({ clientWidth: width, clientHeight: height }: Element): Size => ({ width, height })
