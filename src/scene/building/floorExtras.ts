/** What a building scene writes and draws on its floors: names, and rings around components. */
import type { Mesh, Object3D } from 'three'
import { type CameraType, cameraType } from '../core/cameras.ts'
import { gScene } from '../generic/gScene.ts'
import { gModel } from '../model/gModel.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { gSceneOf, modelsOf } from './state.ts'

const { FLOOR } = gBuildingSceneModelObjType

export const markersName = '__componentmarkers'
export const textsName = (name: string) => `__floorTexts_${name}`

const isOwn = (name: string) => name === markersName || name.startsWith(textsName(''))

/** On a plan they lie over the furniture, which would hide them from above. */
const heightOn = (camera: CameraType) => (camera === cameraType.CT2D ? 10 : 0)

export function addFloorExtra(element: Element, floorId: number, name: string, extra: Mesh): void {
  removeFloorExtra(element, floorId, name)
  extra.position.z = heightOn(gScene(gSceneOf(element), 'cameraType') as CameraType)
  gScene(gSceneOf(element), 'addObjExtra', FLOOR, floorId, name, extra)
}

export function removeFloorExtra(element: Element, floorId: number, name: string): void {
  const former = gScene(gSceneOf(element), 'getObjExtra', FLOOR, floorId, name) as Mesh | null | undefined
  gScene(gSceneOf(element), 'removeObjExtra', FLOOR, floorId, name)
  former?.geometry.dispose()
}

/** For another camera. The call for the camera itself draws them. */
export function liftExtras(element: Element, camera: CameraType): void {
  for (const floorId of gModel.getObjIdsOfObjType(modelsOf(element), FLOOR)) {
    const extras = gScene(gSceneOf(element), 'getObjExtras', FLOOR, floorId, isOwn) as Record<string, Object3D>
    for (const extra of Object.values(extras)) extra.position.z = heightOn(camera)
  }
}
