/** The cameras of a scene: 3D, 2D and first person. */

import { Euler, MathUtils, OrthographicCamera, PerspectiveCamera, Vector3, type Vector3Like } from 'three'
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

/** The three.js layers of a scene's objects. Objects in `only3D` are also visible in first person. */
export const cameraLayer = { all: 0, only2D: 1, only3D: 2 } as const

export interface Lens {
  /** The vertical field of view in degrees. */
  angle: number
  far: number
}

export interface CameraSettings extends Lens {
  /** The camera's `up` axis: usually z, but y for a trackball control, whose first view is straight down along z. */
  up: 'y' | 'z'
}

/** The near plane of the 2D camera. It is behind the camera, because buildings can be higher than the camera. */
export const nearPlane2D = -500

export type SceneCamera = PerspectiveCamera | OrthographicCamera

const yAxis = new Vector3(0, 1, 0)
const zAxis = new Vector3(0, 0, 1)

export function newCamera(type: CameraType, { angle, far, up }: CameraSettings, view: Size): SceneCamera {
  const is2D = type === cameraType.CT2D
  const camera = is2D
    ? new OrthographicCamera(-30, 30, 30, -30, nearPlane2D, far)
    : new PerspectiveCamera(angle, view.width / view.height || 1, 0.1, far)
  // Scripts may pass an unknown camera type, which has no settings. It gets a perspective view.
  camera.up.copy(up === 'y' ? yAxis : zAxis)
  camera.position.set(0, 0, 30)
  camera.layers.set(cameraLayer.all)
  camera.layers.enable(is2D ? cameraLayer.only2D : cameraLayer.only3D)
  camera.updateProjectionMatrix()
  return camera
}

/** Returns a first-person camera at the position, looking north. */
export function newFirstPersonCamera(settings: CameraSettings, view: Size, position: Vector3Like): PerspectiveCamera {
  const camera = newCamera(cameraType.FPS, settings, view) as PerspectiveCamera
  camera.setRotationFromEuler(new Euler(Math.PI / 2, 0, 0, 'ZYX'))
  camera.position.copy(position)
  return camera
}

/** Returns the size of a metre on the screen, in CSS pixels: in a perspective view, at the distance of `target`. */
export function pixelsPerMetre(camera: SceneCamera, target: Vector3, { height }: Size): number {
  if (camera instanceof OrthographicCamera) return (height * camera.zoom) / (camera.top - camera.bottom)
  const visibleMetres = 2 * Math.tan(MathUtils.degToRad(camera.fov / 2)) * camera.position.distanceTo(target)
  return height / visibleMetres
}
