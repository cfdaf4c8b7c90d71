/** How a block scene is looked at. */
import { Box3, type Object3D, PerspectiveCamera, Vector3 } from 'three'
import { type CameraForm, type CameraType, cameraType, newCamera, newWalkersCamera } from '../core/cameras.ts'
import type { Margin, Size } from '../core/fit.ts'
import { lookAt } from '../core/look.ts'
import { type CameraControl, mapControl } from '../core/mapControl.ts'
import { trackballControl } from '../core/trackballControl.ts'
import { walkControl } from '../core/walkControl.ts'
import type { BlockSceneSettings } from './hostData.ts'
import { type BlockView, type Label, type Room, redrawAll } from './state.ts'

const near: Omit<CameraForm, 'up'> = { angle: 75, far: 1000 }
const ball = { rotateSpeed: 2, panSpeed: 0.6, zoomSpeed: 0.6, damping: 0.5 }

/** The ground stays under the fingers in a plan, and for who asks for it also from the side. */
export function newLook(
  type: CameraType,
  canvas: HTMLElement,
  size: Size,
  { holdsGround, lens }: Pick<BlockSceneSettings, 'holdsGround' | 'lens'>,
  eyes?: Vector3,
): Pick<BlockView, 'cameraType' | 'camera' | 'control'> {
  if (type === cameraType.FPS) {
    const camera = newWalkersCamera({ ...near, up: 'z' }, size, eyes ?? new Vector3())
    return { cameraType: type, camera, control: walkControl(camera, canvas, 'accelerating', () => {}) }
  }
  const turnsFreely = type === cameraType.CT3D && !holdsGround
  const camera = newCamera(type, { ...near, ...lens, up: turnsFreely ? 'y' : 'z' }, size)
  const control: CameraControl =
    turnsFreely && camera instanceof PerspectiveCamera
      ? trackballControl(camera, canvas, ball)
      : mapControl(camera, canvas, { speed: 1, holdsGround: true })
  return { cameraType: type, camera, control }
}

/** At head height over the workspace's anchor. */
export function walkersEyes({ mesh, info: { utilityCoord } }: Room): Vector3 {
  mesh.updateWorldMatrix(true, false)
  return new Vector3(utilityCoord?.x ?? 0, utilityCoord?.y ?? 0, wholeBox(mesh).max.z + 1.6)
}

/** With what is hidden. */
export const wholeBox = (object: Object3D) => new Box3().setFromObject(object)

const spare = (amount: number): Margin => ({ amount, of: 'share' })

export const fitTo = (view: BlockView, object: Object3D) => fitBox(view, wholeBox(object))

export function fitBox(view: BlockView, box: Box3, margin?: number): void {
  lookAt(view, box, { flat: spare(margin ?? 0.1), spatial: spare(margin ?? 0.05) })
  redrawAll(view)
}

/** Labels lie on the floor for who looks from the side, and above the walls for who looks from above. */
export function placeLabel({ cameraType: type }: BlockView, label: Label): void {
  label.position.z = type === cameraType.CT2D ? label.zPos2d : label.zPos3d
}
