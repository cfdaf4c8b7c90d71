/** Converts the vertices, triangles and line segments of graph models to the typed arrays that WebGL draws. */

import type { GFaceGeometry, GLineGeometry, GVertex } from './graphModel.ts'
import { modelBehaviour } from './modelBehaviour.ts'

export interface LineArrays {
  position: Float32Array
  /** The vertex colours. Missing if no vertex has a colour. */
  color?: Float32Array
  /** For each vertex, the type of the entity that a tap selects. Missing if no vertex belongs to an entity. */
  objType?: Uint16Array
  /** For each vertex, the id of the entity that a tap selects. Missing if no vertex belongs to an entity. */
  objId?: Uint32Array
  index: Uint16Array | Uint32Array
}

export interface FaceArrays extends LineArrays {
  normal: Float32Array
  uv: Float32Array
}

/** The width and height in metres of textures on geometries without texture coordinates. */
export const uvBoxSizeDefault = 4

/** Merges the triangles of one or more geometries into one set of arrays. */
export function createFaceArrays(geometries: readonly GFaceGeometry[]): FaceArrays {
  const vertices = mergeVertices(geometries)
  const vertexArrays = createVertexArrays(vertices)
  const { position } = vertexArrays
  const index = createFaceIndex(geometries, vertices.length)
  const hasTextureCoordinates = vertices.some(({ u: textureCoordinates }) => textureCoordinates)
  const uv = hasTextureCoordinates ? createUvs(vertices) : projectUvs(position, index, textureSizeFor(position))
  return { ...vertexArrays, normal: createNormals(vertices), uv, index }
}

/** Merges the line segments of one or more geometries into one set of arrays. */
export function createLineArrays(geometries: readonly GLineGeometry[]): LineArrays {
  const vertices = mergeVertices(geometries)
  return { ...createVertexArrays(vertices), index: createLineIndex(geometries, vertices.length) }
}

function mergeVertices(geometries: readonly { vertices: GVertex[] }[]): GVertex[] {
  return geometries.length === 1 ? geometries[0]!.vertices : geometries.flatMap(({ vertices }) => vertices)
}

function createFaceIndex(geometries: readonly GFaceGeometry[], vertexCount: number): Uint16Array | Uint32Array {
  const faceCount = geometries.reduce((count, { faces }) => count + faces.length, 0)
  const index = createIndexArray(vertexCount, faceCount * 3)
  let position = 0
  let firstVertex = 0
  for (const { vertices, faces } of geometries) {
    for (const { a = 0, b = 0, c = 0 } of faces) {
      index[position++] = firstVertex + a
      index[position++] = firstVertex + b
      index[position++] = firstVertex + c
    }
    firstVertex += vertices.length
  }
  return index
}

function createLineIndex(geometries: readonly GLineGeometry[], vertexCount: number): Uint16Array | Uint32Array {
  const segmentCount = geometries.reduce((count, { segments }) => count + segments.length, 0)
  const index = createIndexArray(vertexCount, segmentCount * 2)
  let position = 0
  let firstVertex = 0
  for (const { vertices, segments } of geometries) {
    for (const { a = 0, b = 0 } of segments) {
      index[position++] = firstVertex + a
      index[position++] = firstVertex + b
    }
    firstVertex += vertices.length
  }
  return index
}

const largestUint16 = 0xffff

function createIndexArray(vertexCount: number, length: number): Uint16Array | Uint32Array {
  return vertexCount > largestUint16 ? new Uint32Array(length) : new Uint16Array(length)
}

function createVertexArrays(vertices: readonly GVertex[]): Omit<LineArrays, 'index'> {
  const vertexArrays = allocateVertexArrays(vertices)
  const { position, color, objType, objId } = vertexArrays
  // Floors have hundreds of thousands of vertices. A plain loop takes half as long as `forEach`.
  for (let vertex = 0; vertex < vertices.length; vertex++) {
    const { p: point, c: vertexColor, t: vertexObjType, i: vertexObjId } = vertices[vertex]!
    setVector3(position, vertex, point?.x, point?.y, point?.z)
    if (color && vertexColor) setVector3(color, vertex, vertexColor.r, vertexColor.g, vertexColor.b)
    if (objType) objType[vertex] = vertexObjType ?? 0
    if (objId) objId[vertex] = vertexObjId ?? 0
  }
  return vertexArrays
}

function allocateVertexArrays(vertices: readonly GVertex[]): Omit<LineArrays, 'index'> {
  const vertexCount = vertices.length
  const vertexArrays: Omit<LineArrays, 'index'> = { position: new Float32Array(vertexCount * 3) }
  const hasColors = vertices.some(({ c: color }) => color)
  const hasIdentities = vertices.some(({ t: objType, i: objId }) => objType || objId)
  if (hasColors) vertexArrays.color = new Float32Array(vertexCount * 3)
  if (hasIdentities) {
    vertexArrays.objType = new Uint16Array(vertexCount)
    vertexArrays.objId = new Uint32Array(vertexCount)
  }
  return vertexArrays
}

function createNormals(vertices: readonly GVertex[]): Float32Array {
  const normals = new Float32Array(vertices.length * 3)
  for (let vertex = 0; vertex < vertices.length; vertex++) {
    const { n: normal } = vertices[vertex]!
    if (normal) setVector3(normals, vertex, normal.x, normal.y, normal.z)
  }
  return normals
}

function createUvs(vertices: readonly GVertex[]): Float32Array {
  const uvs = new Float32Array(vertices.length * 2)
  for (let vertex = 0; vertex < vertices.length; vertex++) {
    const { u: uv } = vertices[vertex]!
    if (uv) setVector2(uvs, vertex, uv.x, uv.y)
  }
  return uvs
}

/** Returns the size of one texture tile on a geometry without texture coordinates: its width and height in metres. */
function textureSizeFor(position: Float32Array): number {
  if (!modelBehaviour.stretchesTextures) return uvBoxSizeDefault
  return Math.max(lengthAlongAxis(position, 0), lengthAlongAxis(position, 1), lengthAlongAxis(position, 2))
}

function lengthAlongAxis(position: Float32Array, axis: 0 | 1 | 2): number {
  let min = Infinity
  let max = -Infinity
  for (let index = axis; index < position.length; index += 3) {
    min = Math.min(min, position[index]!)
    max = Math.max(max, position[index]!)
  }
  return max - min
}

type Axis = 'x' | 'y' | 'z'

/**
 * Calculates texture coordinates: the texture is projected onto each triangle along the axis that the triangle faces
 * most. Triangles that face two axes equally get a single point of the texture. If triangles share a vertex, the last
 * one sets its coordinates.
 */
export function projectUvs(
  position: Float32Array,
  index: Uint16Array | Uint32Array,
  textureSize = uvBoxSizeDefault,
): Float32Array {
  const uvs = new Float32Array((position.length / 3) * 2)
  for (let first = 0; first < index.length; first += 3) {
    const a = index[first]!
    const b = index[first + 1]!
    const c = index[first + 2]!
    const axis = facingAxisOf(position, a, b, c)
    projectVertex(uvs, position, a, axis, textureSize)
    projectVertex(uvs, position, b, axis, textureSize)
    projectVertex(uvs, position, c, axis, textureSize)
  }
  return uvs
}

/**
 * Returns the axis that a triangle faces most: the one with the largest component of the normal. If two components are
 * equally large, returns null.
 */
function facingAxisOf(position: Float32Array, a: number, b: number, c: number): Axis | null {
  const abX = position[b * 3]! - position[a * 3]!
  const abY = position[b * 3 + 1]! - position[a * 3 + 1]!
  const abZ = position[b * 3 + 2]! - position[a * 3 + 2]!
  const cbX = position[b * 3]! - position[c * 3]!
  const cbY = position[b * 3 + 1]! - position[c * 3 + 1]!
  const cbZ = position[b * 3 + 2]! - position[c * 3 + 2]!
  const normalX = Math.abs(abY * cbZ - abZ * cbY)
  const normalY = Math.abs(abZ * cbX - abX * cbZ)
  const normalZ = Math.abs(abX * cbY - abY * cbX)
  if (normalX > normalY && normalX > normalZ) return 'x'
  if (normalY > normalX && normalY > normalZ) return 'y'
  if (normalZ > normalX && normalZ > normalY) return 'z'
  return null
}

function projectVertex(
  uvs: Float32Array,
  position: Float32Array,
  vertex: number,
  axis: Axis | null,
  textureSize: number,
): void {
  const halfSize = textureSize / 2
  const x = position[vertex * 3]!
  const y = position[vertex * 3 + 1]!
  const z = position[vertex * 3 + 2]!
  if (axis === 'x') setVector2(uvs, vertex, (z + halfSize) / textureSize, (y + halfSize) / textureSize)
  else if (axis === 'y') setVector2(uvs, vertex, (x + halfSize) / textureSize, (halfSize - z) / textureSize)
  else if (axis === 'z') setVector2(uvs, vertex, (x + halfSize) / textureSize, (y + halfSize) / textureSize)
  else setVector2(uvs, vertex, 0, 0)
}

/**
 * Sets the two numbers of a vertex in an attribute's array. Numbers that are missing in the server's model count as 0.
 */
function setVector2(array: Float32Array, vertex: number, x = 0, y = 0): void {
  array[vertex * 2] = x
  array[vertex * 2 + 1] = y
}

/**
 * Sets the three numbers of a vertex in an attribute's array. Numbers that are missing in the server's model count as
 * 0: a single NaN would make the whole floor invisible.
 */
function setVector3(array: Float32Array, vertex: number, x = 0, y = 0, z = 0): void {
  array[vertex * 3] = x
  array[vertex * 3 + 1] = y
  array[vertex * 3 + 2] = z
}
