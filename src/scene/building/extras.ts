/** What a building scene writes and draws on its floors: names, and rings around components. */
import type { Mesh, Object3D } from 'three'
import { type CameraType, cameraType } from '../core/cameras.ts'
import { gScene } from '../generic/gScene.ts'
import { gModel } from '../model/gModel.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { modelOf, sceneOf } from './state.ts'

const { FLOOR } = gBuildingSceneModelObjType

export const markersName = '__componentmarkers'
export const textsName = (name: string) => `__floorTexts_${name}`

const isOwn = (name: string) => name === markersName || name.startsWith(textsName(''))

/** On a plan they lie over the furniture, which would hide them from above. */
const heightOn = (camera: CameraType) => (camera === cameraType.CT2D ? 10 : 0)

export function addExtra(element: Element, floorId: number, name: string, extra: Mesh): void {
  removeExtra(element, floorId, name)
  extra.position.z = heightOn(gScene(sceneOf(element), 'cameraType') as CameraType)
  gScene(sceneOf(element), 'addObjExtra', FLOOR, floorId, name, extra)
}

export function removeExtra(element: Element, floorId: number, name: string): void {
  const former = gScene(sceneOf(element), 'getObjExtra', FLOOR, floorId, name) as Mesh | null | undefined
  gScene(sceneOf(element), 'removeObjExtra', FLOOR, floorId, name)
  former?.geometry.dispose()
}

/** For another camera. The call for the camera itself draws them. */
export function liftExtras(element: Element, camera: CameraType): void {
  for (const floorId of gModel.getObjIdsOfObjType(modelOf(element), FLOOR)) {
    const extras = gScene(sceneOf(element), 'getObjExtras', FLOOR, floorId, isOwn) as Record<string, Object3D>
    for (const extra of Object.values(extras)) extra.position.z = heightOn(camera)
  }
}
