/** Rotates, moves and zooms the camera with fingers, mouse and wheel, as on a map. */

import CameraControls from 'camera-controls'
import { OrthographicCamera, Vector3, type Vector3Like, type Vector3Tuple } from 'three'
import type { CameraControl } from './cameraControl.ts'
import type { CameraPose } from './cameraPose.ts'
import type { SceneCamera } from './cameras.ts'
import { keepGroundUnderPointer } from './keepGroundUnderPointer.ts'
import './threeSetup.ts'

export interface MapControlSettings {
  /** The zoom speed of the wheel and of pinching. Has no effect if `keepsGroundUnderPointer` is set. */
  zoomSpeed: number
  /** Whether the ground under a finger or the pointer stays there while the user moves or zooms the view. */
  keepsGroundUnderPointer: boolean
}

const { ACTION } = CameraControls

export function createMapControl(
  camera: SceneCamera,
  canvas: HTMLElement,
  { zoomSpeed, keepsGroundUnderPointer }: MapControlSettings,
): CameraControl {
  const is2D = camera instanceof OrthographicCamera
  const controls = new CameraControls(camera, canvas)
  controls.dollySpeed = zoomSpeed
  configureControls(controls, is2D)
  const lifetime = new AbortController()
  const { signal } = lifetime
  if (keepsGroundUnderPointer) {
    disableMoving(controls, is2D)
    keepGroundUnderPointer(controls, camera, canvas, signal)
  }

  let animation: CameraAnimation | null = null
  const stopAnimation = () => {
    animation = null
  }
  canvas.addEventListener('pointerdown', stopAnimation, { signal })
  canvas.addEventListener('wheel', stopAnimation, { signal, passive: true })

  function update(seconds: number): void {
    const isFinished = animation?.(seconds)
    if (isFinished) stopAnimation()
    controls.update(seconds)
  }

  return {
    update,
    setPose({ position, target }) {
      stopAnimation()
      controls.reset()
      controls.setLookAt(position.x, position.y, position.z, target.x, target.y, target.z, false)
      // From straight above, the azimuth would depend on rounding errors, so put north at the top.
      if (position.x === target.x && position.y === target.y) controls.rotateAzimuthTo(0, false)
      controls.update(0)
    },
    animateTo(pose, seconds) {
      animation = createAnimation(controls, camera, pose, seconds)
      if (seconds === 0) update(0)
    },
    getTarget: () => controls.getTarget(new Vector3()),
    setEnabled(isEnabled) {
      controls.enabled = isEnabled
    },
    dispose() {
      lifetime.abort()
      controls.dispose()
    },
  }
}

function configureControls(controls: CameraControls, is2D: boolean): void {
  controls.smoothTime = 0
  controls.draggingSmoothTime = 0
  controls.dollyToCursor = true
  controls.azimuthRotateSpeed = 0.5
  controls.polarRotateSpeed = 0.5
  controls.minPolarAngle = 0
  controls.maxPolarAngle = is2D ? 0 : Math.PI / 2
  if (is2D) {
    controls.minAzimuthAngle = 0
    controls.maxAzimuthAngle = 0
    controls.mouseButtons.left = ACTION.TRUCK
    controls.touches.one = ACTION.TOUCH_TRUCK
    controls.truckSpeed = 1
  }
}

/** Leaves only the rotation to `CameraControls`. */
function disableMoving({ mouseButtons, touches }: CameraControls, is2D: boolean): void {
  mouseButtons[is2D ? 'left' : 'right'] = ACTION.NONE
  mouseButtons.wheel = ACTION.NONE
  if (is2D) touches.one = ACTION.NONE
  touches.two = ACTION.NONE
  touches.three = ACTION.NONE
}

/** Advances the animation by `seconds`. Returns whether it is finished. */
type CameraAnimation = (seconds: number) => boolean

function createAnimation(
  controls: CameraControls,
  camera: SceneCamera,
  { position, target, zoom = camera.zoom }: CameraPose & { zoom?: number },
  duration: number,
): CameraAnimation {
  const start = {
    position: toTuple(controls.getPosition(new Vector3())),
    target: toTuple(controls.getTarget(new Vector3())),
  }
  const end = { position: toTuple(position), target: toTuple(target) }
  const startZoom = camera.zoom
  let elapsed = 0
  return seconds => {
    elapsed = Math.min(elapsed + seconds, duration)
    const isFinished = elapsed === duration
    const progress = isFinished ? 1 : easeInOut(elapsed / duration)
    controls.lerp(start, end, progress, false)
    controls.zoomTo(startZoom * (zoom / startZoom) ** progress, false)
    return isFinished
  }
}

const toTuple = ({ x, y, z }: Vector3Like): Vector3Tuple => [x, y, z]

const easeInOut = (progress: number) => (1 - Math.cos(Math.PI * progress)) / 2
