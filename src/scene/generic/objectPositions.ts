/** Moves, hides and shows the objects of a scene. */

import type { Vector3, Vector3Like } from 'three'
import { isNonEmptyString } from '../model/extras.ts'
import { type GroupEntry, gModelType, type MeshEntry } from '../model/gModelInst.ts'
import { findEntry, type GSceneContext, redrawAll } from './context.ts'
import { sceneBehaviour } from './sceneBehaviour.ts'

/**
 * Returns the entry of an object that can be moved and hidden. Faces and line segments can't, because they are parts of
 * a mesh: for these, a warning says that they don't support `operation`.
 */
function findMovableEntry(
  context: GSceneContext,
  objType: number,
  objId: number,
  operation: string,
): GroupEntry | MeshEntry | null {
  const entry = findEntry(context, objType, objId)
  if (entry?.mT === gModelType.GROUP || entry?.mT === gModelType.MESH) return entry
  console.warn(`The object does not support ${operation}, it is not of GROUP or MESH model type.`)
  return null
}

export function setObjVisible(context: GSceneContext, objType: number, objId: number, isVisible: boolean): void {
  const entry = findMovableEntry(context, objType, objId, 'hide/show')
  if (!entry) return
  entry.m.visible = isVisible
  redrawAll(context)
}

export function isObjHidden(context: GSceneContext, objType: number, objId: number): boolean {
  return !findMovableEntry(context, objType, objId, 'hide/show')?.m.visible
}

export function getObjPosition(context: GSceneContext, objType: number, objId: number): Vector3 | undefined {
  return findMovableEntry(context, objType, objId, 'getPosition')?.m.position.clone()
}

/**
 * Moves an object. Missing coordinates don't change, and with `isRelative`, the others are added to the current
 * position. Without a position, the object returns to its original position. With a name, the position is also saved.
 */
export function setObjPosition(
  context: GSceneContext,
  objType: number,
  objId: number,
  position?: Partial<Vector3Like> | null,
  name?: string | null,
  isRelative?: boolean,
): void {
  const entry = findMovableEntry(context, objType, objId, sceneBehaviour.moveOperationName)
  if (!entry) return
  if (position) {
    changePosition(entry.m.position, position, isRelative === true)
    if (name != null) saveObjNamedPosition(context, objType, objId, name, position)
  } else {
    entry.m.position.copy(entry.oP)
    if (isNonEmptyString(name)) saveObjNamedPosition(context, objType, objId, name, entry.oP)
  }
  redrawAll(context)
}

function changePosition(current: Vector3, changes: Partial<Vector3Like>, isRelative: boolean): void {
  for (const axis of ['x', 'y', 'z'] as const) {
    const change = changes[axis]
    if (change == null) continue
    current[axis] = isRelative ? current[axis] + change : change
  }
}

export function setObjPositionByName(context: GSceneContext, objType: number, objId: number, name: string): void {
  const entry = findMovableEntry(context, objType, objId, 'named positions')
  if (!entry) return
  if (Object.hasOwn(entry.nP, name)) setObjPosition(context, objType, objId, entry.nP[name])
  else console.warn(`No named position exists on object with the name: ${name}. The position will not be changed`)
}

export function saveObjNamedPosition(
  context: GSceneContext,
  objType: number,
  objId: number,
  name: string,
  position: Partial<Vector3Like>,
): void {
  const entry = findMovableEntry(context, objType, objId, 'named positions')
  if (!entry) return
  const isPosition = position && typeof position === 'object'
  if (isNonEmptyString(name) && isPosition) {
    const { x, y, z } = position
    const coordinates = Object.entries({ x, y, z })
    entry.nP[name] = Object.fromEntries(coordinates.filter(([, value]) => value !== undefined))
  } else {
    console.warn('Can not save named position, the name is not valid or the position is not valid.')
  }
}
