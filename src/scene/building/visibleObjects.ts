/** What of a building can be seen: what stands on its shown floors. */
import type { Object3D } from 'three'
import { gModel } from '../model/gModel.ts'
import { type GModelInst, gModelType, type ObjectEntry } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { modelsOf } from './state.ts'

const types = gBuildingSceneModelObjType

export function getVisibleFloorIds(element: Element): number[] {
  const model = modelsOf(element)
  return gModel.getObjIdsOfObjType(model, types.FLOOR).filter(id => isShown(model.objTable[`${types.FLOOR}_${id}`]))
}

/** Of those that the whole building has, also one that is hidden itself. */
export const getVisibleWorkspaceIds = (element: Element) => idsOnShownFloors(element, [types.WORKSPACE])

export function getVisibleComponentIds(element: Element): number[] {
  const { objTable } = modelsOf(element)
  const isHidden = (id: number) => objectOf(objTable[`${types.COMPONENT}_${id}`])?.visible === false
  return idsOnShownFloors(element, [types.COMPONENT]).filter(id => !isHidden(id))
}

export const getVisibleDoorIds = (element: Element) =>
  idsOnShownFloors(element, [types.DOOR, types.DOOR_2D_LINE, types.DOOR_2D_MESH])

export const getVisibleWindowIds = (element: Element) =>
  idsOnShownFloors(element, [types.WINDOW, types.WINDOW_2D_LINE, types.WINDOW_2D_MESH])

/** Of several types that stand for one thing, each id once. */
function idsOnShownFloors(element: Element, objTypes: readonly number[]): number[] {
  const model = modelsOf(element)
  const ids = new Set<number>()
  for (const type of objTypes) {
    for (const id of gModel.getObjIdsOfObjType(model, type)) {
      if (isShown(holderOf(model, model.objTable[`${type}_${id}`]!))) ids.add(id)
    }
  }
  return [...ids]
}

/** The object that directly holds a thing: its floor. */
export function holderOf({ objTable, idxTable }: GModelInst, { iG }: ObjectEntry): ObjectEntry | undefined {
  return objTable[idxTable[iG]!]
}

/** What stands for a thing alone. What is drawn as faces of its floor has no such object, and is seen with it. */
export const objectOf = (entry: ObjectEntry | undefined): Object3D | undefined =>
  entry && 'oP' in entry ? entry.m : undefined

const isShown = (entry: ObjectEntry | undefined) => entry?.mT === gModelType.GROUP && entry.m.visible
