/** How a block scene is looked at. */
import { Box3, type Object3D, PerspectiveCamera, Vector3 } from 'three'
import type { Margin, Size } from '../core/cameraPose.ts'
import { fitCamera } from '../core/cameraState.ts'
import { type CameraSettings, type CameraType, cameraType, newCamera, newFirstPersonCamera } from '../core/cameras.ts'
import { type CameraControl, createMapControl } from '../core/mapControl.ts'
import { createTrackballControl } from '../core/trackballControl.ts'
import { createWalkControl } from '../core/walkControl.ts'
import type { BlockSceneSettings } from './hostData.ts'
import { type BlockView, type Label, type Room, redrawAll } from './state.ts'

const near: Omit<CameraSettings, 'up'> = { angle: 75, far: 1000 }
const ball = { rotateSpeed: 2, panSpeed: 0.6, zoomSpeed: 0.6, damping: 0.5 }

/** The ground stays under the fingers in a plan, and for who asks for it also from the side. */
export function newCameraState(
  type: CameraType,
  canvas: HTMLElement,
  size: Size,
  { holdsGround, lens }: Pick<BlockSceneSettings, 'holdsGround' | 'lens'>,
  eyes?: Vector3,
): Pick<BlockView, 'cameraType' | 'camera' | 'control'> {
  if (type === cameraType.FPS) {
    const camera = newFirstPersonCamera({ ...near, up: 'z' }, size, eyes ?? new Vector3())
    return { cameraType: type, camera, control: createWalkControl(camera, canvas, 'accelerating', () => {}) }
  }
  const turnsFreely = type === cameraType.CT3D && !holdsGround
  const camera = newCamera(type, { ...near, ...lens, up: turnsFreely ? 'y' : 'z' }, size)
  const control: CameraControl =
    turnsFreely && camera instanceof PerspectiveCamera
      ? createTrackballControl(camera, canvas, ball)
      : createMapControl(camera, canvas, { zoomSpeed: 1, holdsGround: true })
  return { cameraType: type, camera, control }
}

/** At head height over the workspace's anchor. */
export function walkersEyes({ mesh, info: { utilityCoord } }: Room): Vector3 {
  mesh.updateWorldMatrix(true, false)
  return new Vector3(utilityCoord?.x ?? 0, utilityCoord?.y ?? 0, wholeBox(mesh).max.z + 1.6)
}

/** With what is hidden. */
export const wholeBox = (object: Object3D) => new Box3().setFromObject(object)

const spare = (amount: number): Margin => ({ amount, unit: 'fraction' })

export const fitTo = (view: BlockView, object: Object3D) => fitBox(view, wholeBox(object))

export function fitBox(view: BlockView, box: Box3, margin?: number): void {
  fitCamera(view, box, { margin2D: spare(margin ?? 0.1), margin3D: spare(margin ?? 0.05) })
  redrawAll(view)
}

/** Labels lie on the floor for who looks from the side, and above the walls for who looks from above. */
export function placeLabel({ cameraType: type }: BlockView, label: Label): void {
  label.position.z = type === cameraType.CT2D ? label.zPos2d : label.zPos3d
}
