/**
 * Registers the entities that a geometry shows, such as the rooms of a floor, so that they can be found and coloured
 * individually. Each entity consists of some of the geometry's triangles or line segments.
 */

import { isFaceGeometry } from './drawables.ts'
import { createFacesEntry, createSegmentsEntry, type OriginalMesh } from './entries.ts'
import type { GModelInst } from './gModelInst.ts'
import type { GGeometry, GIdentity } from './graphModel.ts'
import { newEntryIndex, registerEntry } from './objectIndex.ts'

/**
 * Registers the entities that the geometry shows, and returns them. Entities that have an entry already are skipped.
 */
export function registerEntities(models: GModelInst, geometry: GGeometry, mesh: OriginalMesh): GIdentity[] {
  const facesOrSegments = isFaceGeometry(geometry) ? geometry.faces : geometry.segments
  const createEntry = isFaceGeometry(geometry) ? createFacesEntry : createSegmentsEntry
  const newEntities: GIdentity[] = []
  for (const [key, { identity, indices }] of groupByEntity(facesOrSegments)) {
    const isRegistered = models.objTable[key] !== undefined
    if (isRegistered) continue
    const entryIndex = newEntryIndex(models)
    registerEntry(models, identity, entryIndex, createEntry(mesh, entryIndex, indices))
    newEntities.push(identity)
  }
  return newEntities
}

/** The triangles or line segments of an entity: their indices in the geometry's list. */
interface Part {
  identity: GIdentity
  indices: number[]
}

/** Returns the parts of a geometry. The keys are the type and id of the entity, such as "3_17". */
function groupByEntity(facesOrSegments: readonly GIdentity[]): Map<string, Part> {
  const parts = new Map<string, Part>()
  let currentPart: Part | undefined
  for (const [index, identity] of facesOrSegments.entries()) {
    const hasEntity = identity.objType && identity.objId
    if (!hasEntity) continue
    // The triangles of an entity usually follow each other, so most of them belong to the current part.
    if (!currentPart || !isSameEntity(currentPart.identity, identity)) currentPart = findOrAddPart(parts, identity)
    currentPart.indices.push(index)
  }
  return parts
}

function isSameEntity(first: GIdentity, second: GIdentity): boolean {
  return first.objId === second.objId && first.objType === second.objType
}

function findOrAddPart(parts: Map<string, Part>, identity: GIdentity): Part {
  const key = `${identity.objType}_${identity.objId}`
  const part = parts.get(key) ?? { identity, indices: [] }
  parts.set(key, part)
  return part
}
