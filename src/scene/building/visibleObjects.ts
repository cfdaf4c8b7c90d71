/** Lists the entities of a building that are on visible floors. */

import { gModel } from '../model/gModel.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { findGroup, findOwnerGroup, threeObjectOf } from '../model/objectIndex.ts'
import { modelsOf } from './state.ts'

export function getVisibleFloorIds(element: Element): number[] {
  const models = modelsOf(element)
  const floorIds = gModel.getObjIdsOfObjType(models, types.FLOOR)
  return floorIds.filter(id => findGroup(models, types.FLOOR, id)?.visible)
}

export const getVisibleWorkspaceIds = (element: Element) => getIdsOnVisibleFloors(element, [types.WORKSPACE])

export function getVisibleComponentIds(element: Element): number[] {
  const { objTable } = modelsOf(element)
  const isHidden = (id: number) => threeObjectOf(objTable[`${types.COMPONENT}_${id}`])?.visible === false
  return getIdsOnVisibleFloors(element, [types.COMPONENT]).filter(id => !isHidden(id))
}

export const getVisibleDoorIds = (element: Element) =>
  getIdsOnVisibleFloors(element, [types.DOOR, types.DOOR_2D_LINE, types.DOOR_2D_MESH])

export const getVisibleWindowIds = (element: Element) =>
  getIdsOnVisibleFloors(element, [types.WINDOW, types.WINDOW_2D_LINE, types.WINDOW_2D_MESH])

/**
 * Returns the ids of the entities on visible floors. `objTypes` are the types of the objects that show such an entity:
 * a door has several, but its id is returned only once.
 */
function getIdsOnVisibleFloors(element: Element, objTypes: readonly number[]): number[] {
  const models = modelsOf(element)
  const visibleIds = new Set<number>()
  for (const objType of objTypes) {
    for (const id of gModel.getObjIdsOfObjType(models, objType)) {
      const entry = models.objTable[`${objType}_${id}`]!
      if (findOwnerGroup(models, entry)?.visible) visibleIds.add(id)
    }
  }
  return [...visibleIds]
}
