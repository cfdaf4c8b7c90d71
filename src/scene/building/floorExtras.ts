/** Adds extras to the floors of a building scene: texts and the markers of components. */

import type { Mesh, Object3D } from 'three'
import { type CameraType, cameraType } from '../core/cameras.ts'
import { gScene } from '../generic/gScene.ts'
import { gModel } from '../model/gModel.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { gSceneOf, modelsOf } from './state.ts'

const { FLOOR } = gBuildingSceneModelObjType

export const extraNameForMarkers = '__componentmarkers'
export const extraNameForTexts = (name: string) => `__floorTexts_${name}`

/**
 * Attaches a mesh (an "extra"), such as texts, to a floor under a name. An earlier mesh with the same name is removed.
 */
export function addFloorExtra(element: Element, floorId: number, name: string, extra: Mesh): void {
  const scene = gSceneOf(element)
  removeFloorExtra(element, floorId, name)
  extra.position.z = elevationFor(gScene(scene, 'cameraType') as CameraType)
  gScene(scene, 'addObjExtra', FLOOR, floorId, name, extra)
}

export function removeFloorExtra(element: Element, floorId: number, name: string): void {
  const scene = gSceneOf(element)
  const extra = gScene(scene, 'getObjExtra', FLOOR, floorId, name) as Mesh | null | undefined
  gScene(scene, 'removeObjExtra', FLOOR, floorId, name)
  extra?.geometry.dispose()
}

/**
 * Moves the texts and markers of all floors to the elevation for this camera. The caller has to draw the scene again.
 */
export function updateExtraElevations(element: Element, camera: CameraType): void {
  for (const floorId of gModel.getObjIdsOfObjType(modelsOf(element), FLOOR)) {
    const extras = gScene(gSceneOf(element), 'getObjExtras', FLOOR, floorId, isTextsOrMarkers)
    for (const extra of Object.values(extras as Record<string, Object3D>)) extra.position.z = elevationFor(camera)
  }
}

const isTextsOrMarkers = (name: string) => name === extraNameForMarkers || name.startsWith(extraNameForTexts(''))

/** Returns how far extras are above their floor. In 2D, they are above the furniture, because it would hide them. */
const elevationFor = (camera: CameraType) => (camera === cameraType.CT2D ? 10 : 0)
