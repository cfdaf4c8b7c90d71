/**
 * Creates the records that describe the objects of a scene: the entries of `objTable`, a table in which objects are
 * found by type and id, and the `userData` of three.js objects. Scripts read these records, so their fields must keep
 * their short names. `gModelInst.ts` explains the names.
 */

import type { LineSegments, Mesh, Object3D } from 'three'
import {
  type FaceRecord,
  type FacesEntry,
  type GroupEntry,
  gModelType,
  type MeshEntry,
  type ObjectUserData,
  type RgbTriple,
  type SegmentRecord,
  type SegmentsEntry,
} from './gModelInst.ts'
import type { EntityReference } from './graphModel.ts'

/**
 * Creates the entry of a group. For an object of the model, `groupIndex` is the index of its own group. For a template
 * instance, it is the index of the group that contains the instance.
 */
export function createGroupEntry(group: Object3D, groupIndex: number): GroupEntry {
  return { mT: gModelType.GROUP, ...createObjectFields(group, groupIndex) }
}

/** A mesh or `LineSegments` object as it was built from the model. */
export interface MeshDescription {
  mesh: Mesh | LineSegments
  meshIndex: number
  /** The index of the group that contains the mesh. */
  groupIndex: number
  materialName: string
  /** The indices of the vertices: three for each triangle, or two for each line segment. */
  vertexIndices: ArrayLike<number>
  vertexColors: Float32Array | null
}

export function createMeshEntry({
  mesh,
  meshIndex,
  groupIndex,
  materialName,
  vertexColors,
}: MeshDescription): MeshEntry {
  const objectFields = createObjectFields(mesh, groupIndex)
  return { mT: gModelType.MESH, iM: meshIndex, oC: vertexColors, oM: materialName, ...objectFields }
}

/**
 * Creates the fields that groups and meshes have in common. Scripts can reset the object to its current position later.
 */
function createObjectFields<ThreeObject extends Object3D>(object: ThreeObject, groupIndex: number) {
  const { x, y, z } = object.position
  const originalPosition = { x, y, z }
  const savedPositions = {}
  const noColors = { fC: null, tC: null }
  return { iG: groupIndex, oP: originalPosition, nP: savedPositions, ...noColors, m: object }
}

/**
 * Creates the entry of an entity that consists of some triangles of a mesh, such as a room. `faceIndices` are indices
 * in the `faces` list of the geometry.
 */
export function createFacesEntry(
  mesh: MeshDescription,
  entryIndex: number,
  faceIndices: readonly number[],
): FacesEntry {
  const partFields = createPartFields(mesh, () => faceIndices.map(face => createFaceRecord(mesh, face)))
  return Object.assign(partFields, { mT: gModelType.FACES, iF: entryIndex })
}

/**
 * Creates the entry of an entity that consists of some line segments. `segmentIndices` are indices in the `segments`
 * list of the geometry.
 */
export function createSegmentsEntry(
  mesh: MeshDescription,
  entryIndex: number,
  segmentIndices: readonly number[],
): SegmentsEntry {
  const partFields = createPartFields(mesh, () => segmentIndices.map(segment => createSegmentRecord(mesh, 2 * segment)))
  return Object.assign(partFields, { mT: gModelType.LINESEGMENTS, iL: entryIndex })
}

/**
 * Creates the fields that triangles and line segments have in common. Floors have tens of thousands of triangles, so
 * their records are created only when `m` is read for the first time.
 */
function createPartFields<PartRecord>({ groupIndex, meshIndex }: MeshDescription, createRecords: () => PartRecord[]) {
  let records: PartRecord[] | undefined
  return {
    iG: groupIndex,
    iM: meshIndex,
    get m() {
      records ??= createRecords()
      return records
    },
  }
}

/**
 * Creates the record of a triangle. It has the same fields for each of the three vertices. `createSegmentRecord`
 * creates those of the first two.
 */
function createFaceRecord(mesh: MeshDescription, face: number): FaceRecord {
  const firstTwoVertices = createSegmentRecord(mesh, 3 * face)
  const c = mesh.vertexIndices[3 * face + 2]!
  return { ...firstTwoVertices, iC: c, bCC: colorOfVertex(mesh, c), fCC: null, tCC: null }
}

/** Creates the record of the line segment whose vertices are at `start` and after it in `vertexIndices`. */
function createSegmentRecord(mesh: MeshDescription, start: number): SegmentRecord {
  const a = mesh.vertexIndices[start]!
  const b = mesh.vertexIndices[start + 1]!
  const baseColors = { bCA: colorOfVertex(mesh, a), bCB: colorOfVertex(mesh, b) }
  const noColors = { fCA: null, fCB: null, tCA: null, tCB: null }
  return { iA: a, iB: b, ...baseColors, ...noColors }
}

function colorOfVertex({ vertexColors }: MeshDescription, vertex: number): RgbTriple {
  if (!vertexColors) return [1, 1, 1]
  return [vertexColors[vertex * 3]!, vertexColors[vertex * 3 + 1]!, vertexColors[vertex * 3 + 2]!]
}

/**
 * Creates the `userData` of a three.js object. It identifies the object's entry (`oN` and `oX`) and the entity that the
 * object shows (`oT` and `oI`).
 */
export const createUserData = (
  entryKey: string,
  index: number,
  { objType, objId }: EntityReference,
): ObjectUserData => ({
  oN: entryKey,
  oX: index,
  oT: objType,
  oI: objId,
})

/** Returns the index of an object's entry. `idxTable` contains the key of the entry for this index. */
export const entryIndexOf = (object: Object3D): number => (object.userData as ObjectUserData).oX

export const hasEntry = (object: Object3D): boolean => entryIndexOf(object) !== undefined

/** Returns the type and id that the object has in its model, if it has any. */
export function identityOf({ userData }: Object3D) {
  const { oT: objType, oI: objId } = userData as Partial<ObjectUserData>
  return { objType, objId }
}

/** Returns the indices of the vertices of a triangle or line segment. */
export const verticesOf = (part: FaceRecord | SegmentRecord): number[] =>
  isFaceRecord(part) ? [part.iA, part.iB, part.iC] : [part.iA, part.iB]

export const isFaceRecord = (part: FaceRecord | SegmentRecord): part is FaceRecord => 'iC' in part
