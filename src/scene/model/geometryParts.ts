/**
 * Registers the entities that a geometry shows, such as the rooms of a floor, so that they can be found and coloured
 * individually. Each entity consists of some of the geometry's triangles or line segments.
 */

import { isFaceGeometry } from './drawables.ts'
import { createFacesEntry, createSegmentsEntry, type MeshDescription } from './entries.ts'
import type { GModelInst } from './gModelInst.ts'
import type { EntityReference, GGeometry } from './graphModel.ts'
import { newEntryIndex, registerEntry } from './objectIndex.ts'

/**
 * Registers the entities that the geometry shows, and returns them. Entities that have an entry already are skipped.
 */
export function registerEntities(models: GModelInst, geometry: GGeometry, mesh: MeshDescription): EntityReference[] {
  const facesOrSegments = isFaceGeometry(geometry) ? geometry.faces : geometry.segments
  const createEntry = isFaceGeometry(geometry) ? createFacesEntry : createSegmentsEntry
  const newEntities: EntityReference[] = []
  for (const [key, { entity, indices }] of groupByEntity(facesOrSegments)) {
    const isRegistered = models.objTable[key] !== undefined
    if (isRegistered) continue
    const entryIndex = newEntryIndex(models)
    registerEntry(models, entity, entryIndex, createEntry(mesh, entryIndex, indices))
    newEntities.push(entity)
  }
  return newEntities
}

/** The triangles or line segments of an entity: their indices in the geometry's list. */
interface Part {
  entity: EntityReference
  indices: number[]
}

/** Returns the parts of a geometry. The keys are the type and id of the entity, such as "3_17". */
function groupByEntity(facesOrSegments: readonly EntityReference[]): Map<string, Part> {
  const parts = new Map<string, Part>()
  let currentPart: Part | undefined
  for (const [index, entity] of facesOrSegments.entries()) {
    const hasEntity = entity.objType && entity.objId
    if (!hasEntity) continue
    // The triangles of an entity usually follow each other, so most of them belong to the current part.
    if (!currentPart || !isSameEntity(currentPart.entity, entity)) currentPart = findOrAddPart(parts, entity)
    currentPart.indices.push(index)
  }
  return parts
}

function isSameEntity(first: EntityReference, second: EntityReference): boolean {
  return first.objId === second.objId && first.objType === second.objType
}

function findOrAddPart(parts: Map<string, Part>, entity: EntityReference): Part {
  const key = `${entity.objType}_${entity.objId}`
  const part = parts.get(key) ?? { entity, indices: [] }
  parts.set(key, part)
  return part
}
