/** Manages the tables in which the objects of a scene are found by their type and id, or by their index. */

import type { LineSegments, Mesh, Object3D } from 'three'
import {
  type GModelInst,
  type GroupEntry,
  gModelType,
  type Hoverable,
  type MeshEntry,
  type ObjectEntry,
  type ObjectUserData,
} from './gModelInst.ts'
import type { GIdentity } from './graphModel.ts'

/** Returns the next free index for `idxTable`. Each call returns another one. */
export function reserveIndex(models: GModelInst): number {
  return models._objIdxCounter++
}

/** Adds an entry to `objTable`. If there is already one with the same type and id, the new entry replaces it. */
export function addEntry(models: GModelInst, identity: GIdentity, index: number, entry: ObjectEntry): void {
  const key = entryKeyOf(identity, index)
  models.objTable[key] = entry
  models.idxTable[index] = key
}

/**
 * Adds the entry of a three.js object. The object's `userData` gets the key, the index and the identity, so that the
 * entry can be found from the object.
 */
export function addObjectEntry(
  models: GModelInst,
  identity: GIdentity,
  index: number,
  entry: GroupEntry | MeshEntry,
): void {
  addEntry(models, identity, index, entry)
  entry.m.userData = { oN: entryKeyOf(identity, index), oX: index, oT: identity.objType, oI: identity.objId }
}

/** Creates the table entry of a group. Scripts can move the group back to its current position later. */
export function createGroupEntry(group: Object3D, groupIndex: number): GroupEntry {
  const { x, y, z } = group.position
  const originalPosition = { x, y, z }
  const savedPositions = {}
  const fillColor = null
  const topColor = null
  return {
    mT: gModelType.GROUP,
    iG: groupIndex,
    oP: originalPosition,
    nP: savedPositions,
    fC: fillColor,
    tC: topColor,
    m: group,
  }
}

interface MeshOrigin {
  /** The index of the group that contains the mesh. */
  groupIndex: number
  meshIndex: number
  originalColors: Float32Array | null
  originalMaterialName: string
}

/** Creates the table entry of a mesh or of lines. These are always at the origin of their group. */
export function createMeshEntry(mesh: Mesh | LineSegments, origin: MeshOrigin): MeshEntry {
  const originalPosition = { x: 0, y: 0, z: 0 }
  const savedPositions = {}
  const fillColor = null
  const topColor = null
  return {
    mT: gModelType.MESH,
    iG: origin.groupIndex,
    iM: origin.meshIndex,
    oP: originalPosition,
    nP: savedPositions,
    oC: origin.originalColors,
    oM: origin.originalMaterialName,
    fC: fillColor,
    tC: topColor,
    m: mesh,
  }
}

function entryKeyOf({ objType, objId }: GIdentity, index: number): string {
  return objType && objId ? `${objType}_${objId}` : `-${index}`
}

/** Returns whether pointer events are raised for the entity. */
export function isHoverable(models: GModelInst, { objType, objId }: GIdentity): boolean {
  if (objType == null) return false
  return models.hoverables.some(
    hoverable => hoverable.objType === objType && (hoverable.objId == null || hoverable.objId === objId),
  )
}

/** Lets further entities raise pointer events. Entities that are already in the list aren't added again. */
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
  const { oX: objectIndex } = entry.m.userData as ObjectUserData
  const hoverablePosition = models.hoverableMeshesIdxs.indexOf(objectIndex)
  if (hoverablePosition >= 0) models.hoverableMeshesIdxs.splice(hoverablePosition, 1)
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
