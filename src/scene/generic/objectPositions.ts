/** Moves, hides and shows the objects of a scene. */

import type { Object3D, Vector3, Vector3Like } from 'three'
import { isNonEmptyString } from '../model/extras.ts'
import { isGroupOrMesh } from '../model/objectIndex.ts'
import { findEntry, type GSceneContext, redrawAll } from './context.ts'
import { sceneBehaviour } from './sceneBehaviour.ts'

/** An object that can be moved and hidden. */
interface MovableObject {
  object: Object3D
  /** The position from the model. */
  originalPosition: Vector3Like
  /** The positions that scripts have saved under a name. */
  savedPositions: Record<string, Partial<Vector3Like>>
}

/**
 * Returns null for faces and line segments, which are parts of a mesh. A warning then says that they don't support
 * `operation`.
 */
function findMovableObjectOrWarn(
  context: GSceneContext,
  objType: number,
  objId: number,
  operation: string,
): MovableObject | null {
  const entry = findEntry(context, objType, objId)
  if (!isGroupOrMesh(entry)) {
    console.warn(`The object does not support ${operation}, it is not of GROUP or MESH model type.`)
    return null
  }
  const { m: object, oP: originalPosition, nP: savedPositions } = entry
  return { object, originalPosition, savedPositions }
}

export function setObjVisible(context: GSceneContext, objType: number, objId: number, isVisible: boolean): void {
  const movable = findMovableObjectOrWarn(context, objType, objId, 'hide/show')
  if (!movable) return
  movable.object.visible = isVisible
  redrawAll(context)
}

export function isObjHidden(context: GSceneContext, objType: number, objId: number): boolean {
  return !findMovableObjectOrWarn(context, objType, objId, 'hide/show')?.object.visible
}

export function getObjPosition(context: GSceneContext, objType: number, objId: number): Vector3 | undefined {
  return findMovableObjectOrWarn(context, objType, objId, 'getPosition')?.object.position.clone()
}

/**
 * Moves an object. Missing coordinates don't change, and with `isRelative`, the others are added to the current
 * position. With a name, the position is also saved. Without a position, the object returns to its original position.
 */
export function setObjPosition(
  context: GSceneContext,
  objType: number,
  objId: number,
  position?: Partial<Vector3Like> | null,
  name?: string | null,
  isRelative?: boolean,
): void {
  if (!position) {
    resetObjPosition(context, objType, objId, name)
    return
  }
  const movable = findMovableObjectOrWarn(context, objType, objId, sceneBehaviour.nameOfSetPositionInWarnings)
  if (!movable) return
  changePosition(movable.object.position, position, isRelative === true)
  if (name != null) saveObjNamedPosition(context, objType, objId, name, position)
  redrawAll(context)
}

/** Moves an object back to its original position. With a name, this position is also saved. */
export function resetObjPosition(context: GSceneContext, objType: number, objId: number, name?: string | null): void {
  const movable = findMovableObjectOrWarn(context, objType, objId, sceneBehaviour.nameOfSetPositionInWarnings)
  if (!movable) return
  const { object, originalPosition } = movable
  object.position.copy(originalPosition)
  if (isNonEmptyString(name)) saveObjNamedPosition(context, objType, objId, name, originalPosition)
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
  const savedPositions = findMovableObjectOrWarn(context, objType, objId, 'named positions')?.savedPositions
  if (!savedPositions) return
  if (Object.hasOwn(savedPositions, name)) setObjPosition(context, objType, objId, savedPositions[name])
  else console.warn(`No named position exists on object with the name: ${name}. The position will not be changed`)
}

export function saveObjNamedPosition(
  context: GSceneContext,
  objType: number,
  objId: number,
  name: string,
  position: Partial<Vector3Like>,
): void {
  const savedPositions = findMovableObjectOrWarn(context, objType, objId, 'named positions')?.savedPositions
  if (!savedPositions) return
  const isPosition = position && typeof position === 'object'
  if (isNonEmptyString(name) && isPosition) {
    const { x, y, z } = position
    const coordinates = Object.entries({ x, y, z })
    savedPositions[name] = Object.fromEntries(coordinates.filter(([, value]) => value !== undefined))
  } else {
    console.warn('Can not save named position, the name is not valid or the position is not valid.')
  }
}
