/** Lists the entities of a building that are on visible floors. */

import type { Object3D } from 'three'
import { gModel } from '../model/gModel.ts'
import { type GModelInst, gModelType, type ObjectEntry } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { findEntryByIndex, hasThreeObject } from '../model/objectIndex.ts'
import { modelsOf } from './state.ts'

export function getVisibleFloorIds(element: Element): number[] {
  const models = modelsOf(element)
  const floorIds = gModel.getObjIdsOfObjType(models, types.FLOOR)
  return floorIds.filter(id => isVisibleGroup(models.objTable[`${types.FLOOR}_${id}`]))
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
      if (isVisibleGroup(findParentEntry(models, entry))) visibleIds.add(id)
    }
  }
  return [...visibleIds]
}

/** Returns the entry of the group that directly contains the object. For rooms and components, this is the floor. */
export function findParentEntry(models: GModelInst, { iG: groupIndex }: ObjectEntry): ObjectEntry | undefined {
  return findEntryByIndex(models, groupIndex)
}

/** Returns the three.js object of an entity, or undefined if the entity is only a part of its floor's geometry. */
export function threeObjectOf(entry: ObjectEntry | undefined): Object3D | undefined {
  return hasThreeObject(entry) ? entry.m : undefined
}

const isVisibleGroup = (entry: ObjectEntry | undefined) => entry?.mT === gModelType.GROUP && entry.m.visible
