/** Rotates the camera freely around a point, also below the ground and upside down. */
import type { PerspectiveCamera } from 'three'
import { TrackballControls } from 'three/examples/jsm/controls/TrackballControls.js'
import type { CameraControl } from './mapControl.ts'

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
  form: TrackballSettings,
): CameraControl {
  const { rotateSpeed, panSpeed, zoomSpeed, damping } = form
  const control = new TrackballControls(camera, canvas)
  Object.assign(control, { rotateSpeed, panSpeed, zoomSpeed, staticMoving: damping === undefined })
  if (damping !== undefined) control.dynamicDampingFactor = damping
  // `TrackballControls` converts pointer movements with the size of the canvas, but measures it only in `handleResize`.
  const measure = () => control.handleResize()
  canvas.addEventListener('pointerdown', measure, { capture: true })

  function place({ position, target }: Parameters<CameraControl['setPose']>[0]): void {
    control.reset()
    camera.position.copy(position)
    control.target.copy(target)
    control.update()
  }

  return {
    update: () => control.update(),
    setPose: place,
    /** Moves at once: there is no smooth path between two freely rotated views. With z as `up`, the ground is level. */
    animateTo(next) {
      place(next)
      camera.up.set(0, 0, 1)
      control.update()
    },
    getTarget: () => control.target.clone(),
    setEnabled(enabled) {
      control.enabled = enabled
    },
    dispose() {
      canvas.removeEventListener('pointerdown', measure, { capture: true })
      control.dispose()
    },
  }
}
