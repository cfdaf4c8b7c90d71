/** Manages the tables in which the objects of a scene are found by their type and id, or by their index. */

import type { LineSegments, Mesh, Object3D } from 'three'
import { createUserData, entryIndexOf } from './entries.ts'
import {
  type FacesEntry,
  type GModelInst,
  type GroupEntry,
  gModelType,
  type Hoverable,
  type MeshEntry,
  type ObjectEntry,
  type SegmentsEntry,
} from './gModelInst.ts'
import type { EntityReference } from './graphModel.ts'

/** Returns an index that no other entry has. */
export function newEntryIndex(models: GModelInst): number {
  return models._objIdxCounter++
}

/** Adds an entry to `objTable`. If there is already one with the same type and id, the new entry replaces it. */
export function registerEntry(
  models: GModelInst,
  entity: EntityReference,
  entryIndex: number,
  entry: ObjectEntry,
): void {
  const key = entryKeyOf(entity, entryIndex)
  models.objTable[key] = entry
  models.idxTable[entryIndex] = key
}

/** Adds the entry of a three.js object, and stores in the object's `userData` how to find the entry. */
export function registerThreeObject(
  models: GModelInst,
  entity: EntityReference,
  entryIndex: number,
  entry: GroupEntry | MeshEntry,
): void {
  registerEntry(models, entity, entryIndex, entry)
  const { m: threeObject } = entry
  threeObject.userData = createUserData(entryKeyOf(entity, entryIndex), entryIndex, entity)
}

function entryKeyOf({ objType, objId }: EntityReference, entryIndex: number): string {
  return objType && objId ? `${objType}_${objId}` : `-${entryIndex}`
}

export function findEntryByIndex({ objTable, idxTable }: GModelInst, index: number): ObjectEntry | undefined {
  return objTable[idxTable[index]!]
}

/** Returns the three.js group of an object or template instance, or null if there is none with this type and id. */
export function findGroup(models: GModelInst, objType: number, objId: number): Object3D | null {
  return groupOf(models.objTable[`${objType}_${objId}`])
}

/**
 * Returns the group that an entity belongs to. For a floor, and for the rooms and components on it, this is the group
 * of the floor.
 */
export function findOwnerGroup(models: GModelInst, { iG: groupIndex }: ObjectEntry): Object3D | null {
  return groupOf(findEntryByIndex(models, groupIndex))
}

const groupOf = (entry: ObjectEntry | undefined) => (entry?.mT === gModelType.GROUP ? entry.m : null)

/** Returns the mesh or `LineSegments` object that contains these faces or line segments. */
export function findMeshOfParts(
  models: GModelInst,
  { iM: meshIndex }: FacesEntry | SegmentsEntry,
): Mesh | LineSegments | null {
  const entry = findEntryByIndex(models, meshIndex)
  return entry?.mT === gModelType.MESH ? entry.m : null
}

/**
 * Returns the vertex colours that a mesh has in its model. Returns null if it has none, and for the meshes of template
 * instances, which have no entry.
 */
export function originalVertexColorsOf(models: GModelInst, mesh: Object3D): Float32Array | null {
  const entry = findEntryByIndex(models, entryIndexOf(mesh))
  if (entry?.mT !== gModelType.MESH) return null
  const { oC: vertexColors } = entry
  return vertexColors
}

/** Groups and meshes have a three.js object of their own. Other entries are faces or line segments of a mesh. */
export const isGroupOrMesh = (entry: ObjectEntry | undefined): entry is GroupEntry | MeshEntry =>
  entry?.mT === gModelType.GROUP || entry?.mT === gModelType.MESH

/** Returns the three.js object of an entry, or undefined for faces and line segments, which are parts of a mesh. */
export function threeObjectOf(entry: ObjectEntry | undefined): Object3D | undefined {
  return isGroupOrMesh(entry) ? entry.m : undefined
}

/** Whether a list of hoverables includes the entity. A hoverable without an id includes all entities of its type. */
export const includesEntity = (hoverables: readonly Hoverable[], { objType, objId }: EntityReference): boolean =>
  objType != null &&
  hoverables.some(hoverable => hoverable.objType === objType && (hoverable.objId == null || hoverable.objId === objId))

export const isSameHoverable = (a: Hoverable, b: Hoverable): boolean =>
  a.objType === b.objType && (a.objId ?? null) === (b.objId ?? null)

/** Returns whether pointer events are raised for the entity. */
export const isHoverable = (models: GModelInst, entity: EntityReference): boolean =>
  includesEntity(models.hoverables, entity)

/** Lets further entities raise pointer events. Entities that are already in the list aren't added again. */
export function addHoverables(models: GModelInst, hoverables: readonly Hoverable[]): void {
  for (const newHoverable of hoverables) {
    const { objType, objId } = newHoverable
    const isInList = models.hoverables.some(hoverable => isSameHoverable(hoverable, newHoverable))
    if (!isInList) models.hoverables.push(objId == null ? { objType } : { objType, objId })
  }
}

/** Removes an object from the scene. Its entry stays in `objTable` until another object replaces it. */
export function removeModel(models: GModelInst, objType: number, objId: number): void {
  const object = threeObjectOf(models.objTable[`${objType}_${objId}`])
  if (!object) return
  const hoverablePosition = models.hoverableMeshesIdxs.indexOf(entryIndexOf(object))
  if (hoverablePosition >= 0) models.hoverableMeshesIdxs.splice(hoverablePosition, 1)
  object.removeFromParent()
}

export function getObjIdsOfObjType(models: GModelInst, objType: number): number[] {
  const prefix = `${objType}_`
  const keys = Object.keys(models.objTable).filter(key => key.startsWith(prefix))
  return keys.map(key => Number(key.slice(prefix.length)))
}

export function getObjsOfObjType(models: GModelInst, objType: number): ObjectEntry[] {
  return getObjIdsOfObjType(models, objType).map(objId => models.objTable[`${objType}_${objId}`]!)
}
