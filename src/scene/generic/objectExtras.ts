/** Attaches three.js objects, such as labels, to the objects of a scene. */

import type { Object3D } from 'three'
import { addExtra, getExtra, getExtras, hasExtra, removeExtra } from '../model/extras.ts'
import { findGroup } from '../model/objectIndex.ts'
import { type GSceneContext, redrawAll } from './context.ts'

/** Returns the group of an object. Only groups can have extras: for other objects, this logs an error. */
function findGroupForExtras({ gModel: models }: GSceneContext, objType: number, objId: number): Object3D | undefined {
  // The lookup goes through the model's index by type and id. The callers rely on getting
  // undefined after the error is logged, and skip their own work on extras then.
  const group = findGroup(models, objType, objId)
  if (group) return group
  console.error('Extra objects are only supported by model objects of GROUP type.')
  return undefined
}

/**
 * The extra is stored under `name` on the group found for the type and id. The redraw is requested
 * even if no group was found, so a failed call costs a redraw but changes no extras.
 */
export function addObjExtra(
  context: GSceneContext,
  objType: number,
  objId: number,
  name: string,
  attachedObject: Object3D,
  isHoverable?: boolean,
): void {
  const group = findGroupForExtras(context, objType, objId)
  if (group) addExtra(context.gModel, group, name, attachedObject, isHoverable)
  redrawAll(context)
}

/**
 * As in `addObjExtra`, the redraw doesn't depend on whether a group was found.
 */
export function removeObjExtra(context: GSceneContext, objType: number, objId: number, name: string): void {
  const group = findGroupForExtras(context, objType, objId)
  if (group) removeExtra(context.gModel, group, name)
  redrawAll(context)
}

/**
 * The result is undefined if the object has no group, so callers that only test for truthiness
 * can't tell this case from a missing extra.
 */
export function hasObjExtra(
  context: GSceneContext,
  objType: number,
  objId: number,
  name: string,
): Object3D | boolean | undefined {
  const group = findGroupForExtras(context, objType, objId)
  return group && hasExtra(context.gModel, group, name)
}

export function getObjExtra(
  context: GSceneContext,
  objType: number,
  objId: number,
  name: string,
): Object3D | undefined {
  const group = findGroupForExtras(context, objType, objId)
  return group && getExtra(context.gModel, group, name)
}

/**
 * Without a group the result is undefined and not an empty record, so callers must check it before
 * they read names from it.
 */
export function getObjExtras(
  context: GSceneContext,
  objType: number,
  objId: number,
  filter?: RegExp | ((name: string) => unknown),
): Record<string, Object3D> | undefined {
  const group = findGroupForExtras(context, objType, objId)
  return group && getExtras(context.gModel, group, filter)
}
