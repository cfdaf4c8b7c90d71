/** Turns the camera freely about a point, as if the scene lay in a ball under the hand. */
import type { PerspectiveCamera } from 'three'
import { TrackballControls } from 'three/examples/jsm/controls/TrackballControls.js'
import type { CameraControl } from './mapControl.ts'

export interface TrackballForm {
  rotateSpeed: number
  panSpeed: number
  zoomSpeed: number
  /** How much of a motion is lost with each frame after the hand has let go. Without it, the view stops with the hand. */
  damping?: number
}

export function trackballControl(camera: PerspectiveCamera, canvas: HTMLElement, form: TrackballForm): CameraControl {
  const { rotateSpeed, panSpeed, zoomSpeed, damping } = form
  const control = new TrackballControls(camera, canvas)
  Object.assign(control, { rotateSpeed, panSpeed, zoomSpeed, staticMoving: damping === undefined })
  if (damping !== undefined) control.dynamicDampingFactor = damping
  // It measures the canvas only when it is told to, and reads the hand's way from its size.
  const measure = () => control.handleResize()
  canvas.addEventListener('pointerdown', measure, { capture: true })

  function place({ position, target }: Parameters<CameraControl['place']>[0]): void {
    control.reset()
    camera.position.copy(position)
    control.target.copy(target)
    control.update()
  }

  return {
    update: () => control.update(),
    place,
    /** What turns freely has no calm way between two views. From the side, the ground lies level. */
    glide(next) {
      place(next)
      camera.up.set(0, 0, 1)
      control.update()
    },
    target: () => control.target.clone(),
    enable(enabled) {
      control.enabled = enabled
    },
    dispose() {
      canvas.removeEventListener('pointerdown', measure, { capture: true })
      control.dispose()
    },
  }
}
