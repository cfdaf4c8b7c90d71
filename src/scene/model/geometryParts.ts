/**
 * Adds entries for the parts of a geometry. A part consists of all triangles or all line segments that belong to the
 * same entity, such as a room. They are coloured together.
 */

import { isFaceGeometry } from './drawables.ts'
import {
  type FaceRecord,
  type FacesEntry,
  type GModelInst,
  gModelType,
  type RgbTriple,
  type SegmentRecord,
  type SegmentsEntry,
} from './gModelInst.ts'
import type { GGeometry, GIdentity } from './graphModel.ts'
import { addEntry, isHoverable, reserveIndex } from './objectIndex.ts'

/** The mesh or `LineSegments` object that contains the parts. */
interface MeshOfParts {
  groupIndex: number
  meshIndex: number
  /** The indices of the vertices: three for each triangle, or two for each line segment. */
  vertexIndices: ArrayLike<number>
  /** The vertex colours from the model. */
  originalColors: Float32Array | null
}

/** Adds an entry for each part of the geometry. Returns whether pointer events are raised for at least one part. */
export function addPartEntries(models: GModelInst, geometry: GGeometry, mesh: MeshOfParts): boolean {
  const facesOrSegments = isFaceGeometry(geometry) ? geometry.faces : geometry.segments
  let hasHoverableParts = false
  for (const [key, { identity, indices }] of groupByEntity(facesOrSegments)) {
    const hasEntry = models.objTable[key] !== undefined
    if (hasEntry) continue
    const index = reserveIndex(models)
    const entry = isFaceGeometry(geometry)
      ? createFacesEntry(mesh, index, indices)
      : createSegmentsEntry(mesh, index, indices)
    addEntry(models, identity, index, entry)
    hasHoverableParts ||= isHoverable(models, identity)
  }
  return hasHoverableParts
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

/**
 * Creates the entry for the triangles of an entity. Floors have tens of thousands of triangles, so the record of each
 * triangle is created only when `m` is read for the first time.
 */
function createFacesEntry(mesh: MeshOfParts, index: number, faceIndices: readonly number[]): FacesEntry {
  let records: FaceRecord[] | undefined
  return {
    mT: gModelType.FACES,
    iG: mesh.groupIndex,
    iM: mesh.meshIndex,
    iF: index,
    get m() {
      records ??= faceIndices.map(face => createFaceRecord(mesh, face))
      return records
    },
  }
}

/**
 * Creates the entry for the line segments of an entity. Their records are created when `m` is read for the first time.
 */
function createSegmentsEntry(mesh: MeshOfParts, index: number, segmentIndices: readonly number[]): SegmentsEntry {
  let records: SegmentRecord[] | undefined
  return {
    mT: gModelType.LINESEGMENTS,
    iG: mesh.groupIndex,
    iM: mesh.meshIndex,
    iL: index,
    get m() {
      records ??= segmentIndices.map(segment => createSegmentRecord(mesh, segment))
      return records
    },
  }
}

function createFaceRecord({ vertexIndices, originalColors }: MeshOfParts, face: number): FaceRecord {
  const a = vertexIndices[face * 3]!
  const b = vertexIndices[face * 3 + 1]!
  const c = vertexIndices[face * 3 + 2]!
  const vertices = { iA: a, iB: b, iC: c }
  const baseColors = {
    bCA: colorOfVertex(originalColors, a),
    bCB: colorOfVertex(originalColors, b),
    bCC: colorOfVertex(originalColors, c),
  }
  const fillColors = { fCA: null, fCB: null, fCC: null }
  const topColors = { tCA: null, tCB: null, tCC: null }
  return { ...vertices, ...baseColors, ...fillColors, ...topColors }
}

function createSegmentRecord({ vertexIndices, originalColors }: MeshOfParts, segment: number): SegmentRecord {
  const a = vertexIndices[segment * 2]!
  const b = vertexIndices[segment * 2 + 1]!
  const vertices = { iA: a, iB: b }
  const baseColors = { bCA: colorOfVertex(originalColors, a), bCB: colorOfVertex(originalColors, b) }
  const fillColors = { fCA: null, fCB: null }
  const topColors = { tCA: null, tCB: null }
  return { ...vertices, ...baseColors, ...fillColors, ...topColors }
}

function colorOfVertex(colors: Float32Array | null, vertex: number): RgbTriple {
  return colors ? [colors[vertex * 3]!, colors[vertex * 3 + 1]!, colors[vertex * 3 + 2]!] : [1, 1, 1]
}
