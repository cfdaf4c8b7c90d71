/** The three ways to look at a scene, and what each of them shows. */
import { Euler, OrthographicCamera, PerspectiveCamera, type Vector3, type Vector3Like } from 'three'
import type { Size } from './fit.ts'

export const cameraType = {
  /** Turns about the model. */
  CT3D: 0,
  /** Looks straight down, like a plan. */
  CT2D: 1,
  /** Walks through the building. */
  FPS: 2,
} as const

export type CameraType = (typeof cameraType)[keyof typeof cameraType]

/** What lies on the first layer is always seen, the others only flat or only in three dimensions. */
export const layer = { all: 0, flat: 1, spatial: 2 } as const

export interface Lens {
  /** The vertical field of view in degrees. */
  angle: number
  far: number
}

export interface CameraForm extends Lens {
  /** The axis that points up on the screen, or up in the world for who turns the view. */
  up: 'y' | 'z'
}

/** How far above itself the camera of a plan sees. */
export const planReach = 500

export type SceneCamera = PerspectiveCamera | OrthographicCamera

export function newCamera(type: CameraType, { angle, far, up }: CameraForm, view: Size): SceneCamera {
  const aspect = view.width / view.height || 1
  const camera =
    type === cameraType.CT2D
      ? new OrthographicCamera(-30, 30, 30, -30, -planReach, far)
      : new PerspectiveCamera(angle, aspect, 0.1, far)
  camera.up.set(0, up === 'y' ? 1 : 0, up === 'z' ? 1 : 0)
  camera.position.set(0, 0, 30)
  camera.layers.set(layer.all)
  camera.layers.enable(type === cameraType.CT2D ? layer.flat : layer.spatial)
  camera.updateProjectionMatrix()
  return camera
}

/** Somebody who stands there and looks to the north. */
export function newWalkersCamera(form: CameraForm, view: Size, position: Vector3Like): PerspectiveCamera {
  const camera = newCamera(cameraType.FPS, form, view) as PerspectiveCamera
  camera.setRotationFromEuler(new Euler(Math.PI / 2, 0, 0, 'ZYX'))
  camera.position.copy(position)
  return camera
}

/** How large a metre is on the screen, in CSS pixels: everywhere in a plan, else at the point that the camera looks at. */
export function pixelsPerMetre(camera: SceneCamera, target: Vector3, { height }: Size): number {
  if (camera instanceof OrthographicCamera) return (height * camera.zoom) / (camera.top - camera.bottom)
  return height / (2 * Math.tan((camera.fov * Math.PI) / 360) * camera.position.distanceTo(target))
}
