/**
 * Adds entries for the parts of a geometry. A part consists of all triangles or line segments that belong to the same
 * entity, such as a room, and that are coloured together.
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
import { addEntry, isHoverable, takeIndex } from './objectIndex.ts'

/** The mesh or `LineSegments` object that contains the parts. */
interface MeshOfParts {
  groupIndex: number
  meshIndex: number
  /** The vertices of the triangles or line segments: three or two indices for each. */
  vertexIndices: ArrayLike<number>
  /** The vertex colours from the model. */
  originalColors: Float32Array | null
}

/** Adds an entry for each part of the geometry. Returns whether pointer events are raised for one of them. */
export function addPartEntries(models: GModelInst, geometry: GGeometry, mesh: MeshOfParts): boolean {
  const facesOrSegments = isFaceGeometry(geometry) ? geometry.faces : geometry.segments
  let hasHoverableParts = false
  for (const [key, { identity, indices }] of groupByEntity(facesOrSegments)) {
    const isIdentityInUse = models.objTable[key] !== undefined
    if (isIdentityInUse) continue
    const index = takeIndex(models)
    const createEntry = isFaceGeometry(geometry) ? createFacesEntry : createSegmentsEntry
    addEntry(models, identity, index, createEntry(mesh, index, indices))
    hasHoverableParts ||= isHoverable(models, identity)
  }
  return hasHoverableParts
}

/** The positions of an entity's triangles or line segments in their geometry. */
interface Part {
  identity: GIdentity
  indices: number[]
}

/** Returns the parts by the type and id of their entity, joined by an underscore. */
function groupByEntity(facesOrSegments: readonly GIdentity[]): Map<string, Part> {
  const parts = new Map<string, Part>()
  let part: Part | undefined
  facesOrSegments.forEach((identity, index) => {
    const { objType, objId } = identity
    if (!objType || !objId) return
    // The triangles of an entity usually follow each other. Most of them don't need a look-up.
    const isSameEntity = part?.identity.objId === objId && part.identity.objType === objType
    if (!part || !isSameEntity) {
      const key = `${objType}_${objId}`
      part = parts.get(key) ?? { identity, indices: [] }
      parts.set(key, part)
    }
    part.indices.push(index)
  })
  return parts
}

/**
 * Creates the entry for the triangles of an entity. Their records are created when `m` is read for the first time,
 * because floors have tens of thousands of triangles.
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

/** Creates the entry for the line segments of an entity. Their records are created when `m` is read the first time. */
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
