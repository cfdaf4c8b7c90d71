/** The cameras of a scene: 3D, 2D and first person. */
import { Euler, OrthographicCamera, PerspectiveCamera, type Vector3, type Vector3Like } from 'three'
import type { Size } from './cameraPose.ts'

export const cameraType = {
  /** Perspective view that rotates around the model. */
  CT3D: 0,
  /** Orthographic view from straight above, like a plan. */
  CT2D: 1,
  /** First person: walks through the building. */
  FPS: 2,
} as const

export type CameraType = (typeof cameraType)[keyof typeof cameraType]

/** The three.js layers: `all` is visible in every view, `only2D` only in 2D, `only3D` only in 3D and first person. */
export const cameraLayer = { all: 0, only2D: 1, only3D: 2 } as const

export interface Lens {
  /** The vertical field of view in degrees. */
  angle: number
  far: number
}

export interface CameraSettings extends Lens {
  /**
   * The camera's `up` axis: usually z, but y for `createTrackballControl`, whose first view is straight down along z.
   */
  up: 'y' | 'z'
}

/** How far the 2D camera sees above itself, in metres: buildings can be higher than the camera. */
export const planReach = 500

export type SceneCamera = PerspectiveCamera | OrthographicCamera

export function newCamera(type: CameraType, { angle, far, up }: CameraSettings, view: Size): SceneCamera {
  const aspect = view.width / view.height || 1
  const camera =
    type === cameraType.CT2D
      ? new OrthographicCamera(-30, 30, 30, -30, -planReach, far)
      : new PerspectiveCamera(angle, aspect, 0.1, far)
  camera.up.set(0, up === 'y' ? 1 : 0, up === 'z' ? 1 : 0)
  camera.position.set(0, 0, 30)
  camera.layers.set(cameraLayer.all)
  camera.layers.enable(type === cameraType.CT2D ? cameraLayer.only2D : cameraLayer.only3D)
  camera.updateProjectionMatrix()
  return camera
}

/** Returns a first-person camera at the position, looking north. */
export function newFirstPersonCamera(form: CameraSettings, view: Size, position: Vector3Like): PerspectiveCamera {
  const camera = newCamera(cameraType.FPS, form, view) as PerspectiveCamera
  camera.setRotationFromEuler(new Euler(Math.PI / 2, 0, 0, 'ZYX'))
  camera.position.copy(position)
  return camera
}

/** Returns the size of a metre on the screen, in CSS pixels: in a perspective view, at the distance of `target`. */
export function pixelsPerMetre(camera: SceneCamera, target: Vector3, { height }: Size): number {
  if (camera instanceof OrthographicCamera) return (height * camera.zoom) / (camera.top - camera.bottom)
  return height / (2 * Math.tan((camera.fov * Math.PI) / 360) * camera.position.distanceTo(target))
}
