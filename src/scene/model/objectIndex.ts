/**
 * The table of a scene's objects: finds them by type and id or by index, and knows which ones receive pointer events.
 */

import type { Object3D } from 'three'
import { type GModelInst, gModelType, type Hoverable, type ObjectEntry } from './gModelInst.ts'
import type { GIdentity } from './graphModel.ts'

/** Returns the next free index. */
export function takeIndex(models: GModelInst): number {
  return models._objIdxCounter++
}

/** Adds an entry to `objTable`. If there is already one with the same type and id, the new entry replaces it. */
export function addEntry(models: GModelInst, identity: GIdentity, index: number, entry: ObjectEntry): void {
  const key = entryKeyOf(identity, index)
  models.objTable[key] = entry
  models.idxTable[index] = key
}

/** Adds the entry of a three.js object and stores the key, the index and the identity in the object's `userData`. */
export function addObjectEntry(
  models: GModelInst,
  object: Object3D,
  identity: GIdentity,
  index: number,
  entry: ObjectEntry,
): void {
  addEntry(models, identity, index, entry)
  object.userData = { oN: entryKeyOf(identity, index), oX: index, oT: identity.objType, oI: identity.objId }
}

function entryKeyOf({ objType, objId }: GIdentity, index: number): string {
  return objType && objId ? `${objType}_${objId}` : `-${index}`
}

/** Whether pointer events are raised for the entity. */
export function isHoverable(models: GModelInst, { objType, objId }: GIdentity): boolean {
  if (objType == null) return false
  return models.hoverables.some(
    hoverable => hoverable.objType === objType && (hoverable.objId == null || hoverable.objId === objId),
  )
}

/** Adds those hoverables that aren't in the list yet. */
export function addHoverables(models: GModelInst, hoverables: readonly Hoverable[]): void {
  for (const { objType, objId } of hoverables) {
    const isInList = models.hoverables.some(
      hoverable => hoverable.objType === objType && (hoverable.objId ?? null) === (objId ?? null),
    )
    if (!isInList) models.hoverables.push(objId == null ? { objType } : { objType, objId })
  }
}

/** Removes an object from the scene. Its entry stays in `objTable` until another object replaces it. */
export function removeModel(models: GModelInst, objType: number, objId: number): void {
  const entry = models.objTable[`${objType}_${objId}`]
  if (entry?.mT !== gModelType.GROUP && entry?.mT !== gModelType.MESH) return
  const position = models.hoverableMeshesIdxs.indexOf(entry.m.userData['oX'])
  if (position >= 0) models.hoverableMeshesIdxs.splice(position, 1)
  entry.m.removeFromParent()
}

export function getObjIdsOfObjType(models: GModelInst, objType: number): number[] {
  const prefix = `${objType}_`
  const keys = Object.keys(models.objTable).filter(key => key.startsWith(prefix))
  return keys.map(key => Number(key.slice(prefix.length)))
}

export function getObjsOfObjType(models: GModelInst, objType: number): ObjectEntry[] {
  return getObjIdsOfObjType(models, objType).map(objId => models.objTable[`${objType}_${objId}`]!)
}
