/** Creates the cameras of a block scene, and points them at floors and other objects. */

import { Box3, type Object3D, PerspectiveCamera, Vector3 } from 'three'
import type { Id } from '../../core/ids.ts'
import type { Margin, Size } from '../core/cameraPose.ts'
import { fitCamera } from '../core/cameraState.ts'
import { type CameraSettings, type CameraType, cameraType, newCamera, newFirstPersonCamera } from '../core/cameras.ts'
import { createMapControl } from '../core/mapControl.ts'
import { createTrackballControl } from '../core/trackballControl.ts'
import { createWalkControl } from '../core/walkControl.ts'
import type { BlockSceneSettings } from './hostData.ts'
import { updateLabelHeights } from './labels.ts'
import { type BlockState, type BlockView, type Room, redrawAll } from './state.ts'

const defaultLens: Omit<CameraSettings, 'up'> = { angle: 75, far: 1000 }
const trackballSettings = { rotateSpeed: 2, panSpeed: 0.6, zoomSpeed: 0.6, damping: 0.5 }

type CameraWithControl = Pick<BlockView, 'cameraType' | 'camera' | 'control'>

/** Creates a camera and the control that moves it. The 3D camera can rotate in all directions, or move as on a map. */
export function createCamera(
  type: CameraType,
  canvas: HTMLElement,
  sceneSize: Size,
  { holdsGround: movesLikeMap, lens }: Pick<BlockSceneSettings, 'holdsGround' | 'lens'>,
): CameraWithControl {
  if (type === cameraType.FPS) return createWalkingCamera(canvas, sceneSize, new Vector3())
  const usesTrackball = type === cameraType.CT3D && !movesLikeMap
  const camera = newCamera(type, { ...defaultLens, ...lens, up: usesTrackball ? 'y' : 'z' }, sceneSize)
  const control =
    usesTrackball && camera instanceof PerspectiveCamera
      ? createTrackballControl(camera, canvas, trackballSettings)
      : createMapControl(camera, canvas, { zoomSpeed: 1, keepsGroundUnderPointer: true })
  return { cameraType: type, camera, control }
}

function createWalkingCamera(canvas: HTMLElement, sceneSize: Size, position: Vector3): CameraWithControl {
  const camera = newFirstPersonCamera({ ...defaultLens, up: 'z' }, sceneSize, position)
  const control = createWalkControl(camera, canvas, 'inertia', () => {})
  return { cameraType: cameraType.FPS, camera, control }
}

/**
 * Replaces the camera if `type` isn't the current type, or always if `force` is true. The first-person camera starts in
 * the workspace with `workspaceId`. If that workspace isn't loaded, the current camera stays.
 */
export function setCameraType(
  { settings }: BlockState,
  view: BlockView,
  type: CameraType,
  force?: boolean | null,
  workspaceId?: Id | null,
): void {
  if (type === view.cameraType && !force) return
  const isFirstPerson = type === cameraType.FPS
  const startRoom = isFirstPerson && workspaceId != null ? view.rooms.get(workspaceId) : undefined
  if (isFirstPerson && !startRoom) return

  view.control.dispose()
  const canvas = view.renderer.domElement
  const cameraWithControl = startRoom
    ? createWalkingCamera(canvas, view.sceneSize, eyePositionIn(startRoom))
    : createCamera(type, canvas, view.sceneSize, settings)
  Object.assign(view, cameraWithControl)
  view.visiblePaper?.setCamera(view.camera)
  updateLabelHeights(view)
}

/** The height of the first-person camera above the floor, in metres. */
const eyeHeight = 1.6

function eyePositionIn({ mesh, info: { utilityCoord } }: Room): Vector3 {
  mesh.updateWorldMatrix(true, false)
  return new Vector3(utilityCoord?.x ?? 0, utilityCoord?.y ?? 0, boundsOf(mesh).max.z + eyeHeight)
}

/** Returns the bounding box of an object and its descendants, even if they are invisible. */
export const boundsOf = (object: Object3D) => new Box3().setFromObject(object)

export const fitCameraToObject = (view: BlockView, object: Object3D) => fitCameraToBox(view, boundsOf(object))

/**
 * Moves the camera so that the box fills the view. `margin` is the free space on each side, relative to the box's size.
 */
export function fitCameraToBox(view: BlockView, box: Box3, margin?: number): void {
  const marginOf = (amount: number): Margin => ({ amount, unit: 'fraction' })
  fitCamera(view, box, { margin2D: marginOf(margin ?? 0.1), margin3D: marginOf(margin ?? 0.05) })
  redrawAll(view)
}
