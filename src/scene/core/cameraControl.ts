/** The interface of all camera controls: they let the user move the camera with the pointer, fingers or keys. */

import type { Vector3 } from 'three'
import type { CameraPose } from './cameraPose.ts'

export interface CameraControl {
  /** Moves the camera. Call this in each frame, with the time since the last one. */
  update(seconds: number): void
  /** Moves the camera at once, and resets its zoom. */
  setPose(pose: CameraPose): void
  /**
   * Animates the camera to another pose, or moves it at once if `seconds` is 0. The animation stops when the user
   * touches the canvas or turns the wheel. `zoom` is for orthographic cameras.
   */
  animateTo(pose: CameraPose & { zoom?: number }, seconds: number): void
  /** Returns the point that the camera looks at. */
  getTarget(): Vector3
  /** Sets whether the user can control the camera. */
  setEnabled(isEnabled: boolean): void
  dispose(): void
}
