/** Rotates the camera freely around a point, even below the ground and upside down. */

import type { PerspectiveCamera } from 'three'
import { TrackballControls } from 'three/examples/jsm/controls/TrackballControls.js'
import type { CameraControl } from './cameraControl.ts'
import type { CameraPose } from './cameraPose.ts'

export interface TrackballSettings {
  rotateSpeed: number
  panSpeed: number
  zoomSpeed: number
  /** How quickly the movement fades out after the user lets go, from 0 to 1. If omitted, it stops at once. */
  damping?: number
}

export function createTrackballControl(
  camera: PerspectiveCamera,
  canvas: HTMLElement,
  { rotateSpeed, panSpeed, zoomSpeed, damping }: TrackballSettings,
): CameraControl {
  const controls = new TrackballControls(camera, canvas)
  Object.assign(controls, { rotateSpeed, panSpeed, zoomSpeed, staticMoving: damping === undefined })
  if (damping !== undefined) controls.dynamicDampingFactor = damping
  // `TrackballControls` converts pointer movements with the size of the canvas, but measures it only in `handleResize`.
  const measureCanvas = () => controls.handleResize()
  canvas.addEventListener('pointerdown', measureCanvas, { capture: true })

  function setPose({ position, target }: CameraPose): void {
    controls.reset()
    camera.position.copy(position)
    controls.target.copy(target)
    controls.update()
  }

  return {
    update: () => controls.update(),
    setPose,
    /** Moves at once: there is no smooth path between two freely rotated views. With z as `up`, the ground is level. */
    animateTo(pose) {
      setPose(pose)
      camera.up.set(0, 0, 1)
      controls.update()
    },
    getTarget: () => controls.target.clone(),
    setEnabled(isEnabled) {
      controls.enabled = isEnabled
    },
    dispose() {
      canvas.removeEventListener('pointerdown', measureCanvas, { capture: true })
      controls.dispose()
    },
  }
}
