/** A graph model's vertices, triangles and lines as the arrays that are drawn. */
import type { GFaceGeometry, GLineGeometry, GVertex } from './graphModel.ts'
import { modelForm } from './modelForm.ts'

export interface LineArrays {
  position: Float32Array
  /** Absent when no vertex has a colour. */
  color?: Float32Array
  /** What a tap on each vertex means. Both are absent when that is nothing at all. */
  objType?: Uint16Array
  objId?: Uint32Array
  index: Uint16Array | Uint32Array
}

export interface FaceArrays extends LineArrays {
  normal: Float32Array
  uv: Float32Array
}

/** How wide a texture is laid over surfaces without places of their own in it, in metres. */
export const uvBoxSizeDefault = 4

/** One set of arrays for all the geometries: those of an object come alone, a template's are joined by material. */
export function readFaces(geometries: readonly GFaceGeometry[]): FaceArrays {
  const vertices = joinedVertices(geometries)
  const index = readIndex(geometries, vertices.length, 3, ({ faces }, put) => {
    for (const { a, b, c } of faces) {
      put(a)
      put(b)
      put(c)
    }
  })
  const arrays = readVertices(vertices)
  const normal = new Float32Array(vertices.length * 3)
  for (let vertex = 0; vertex < vertices.length; vertex++) {
    const { n } = vertices[vertex]!
    if (n) put3(normal, vertex, n.x, n.y, n.z)
  }
  const uv = vertices.some(({ u }) => u)
    ? readUv(vertices)
    : projectUv(arrays.position, index, boxSizeOf(arrays.position))
  return { ...arrays, normal, uv, index }
}

export function readLines(geometries: readonly GLineGeometry[]): LineArrays {
  const vertices = joinedVertices(geometries)
  const index = readIndex(geometries, vertices.length, 2, ({ segments }, put) => {
    for (const { a, b } of segments) {
      put(a)
      put(b)
    }
  })
  return { ...readVertices(vertices), index }
}

function joinedVertices(geometries: readonly { vertices: GVertex[] }[]): GVertex[] {
  return geometries.length === 1 ? geometries[0]!.vertices : geometries.flatMap(({ vertices }) => vertices)
}

/** Corners count from 0 in each geometry, and on through all of them in the arrays. */
function readIndex<Geometry extends GFaceGeometry | GLineGeometry>(
  geometries: readonly Geometry[],
  vertexCount: number,
  corners: number,
  readCorners: (geometry: Geometry, put: (corner: number) => void) => void,
): Uint16Array | Uint32Array {
  const count = geometries.reduce(
    (sum, each) => sum + (each.type === 'FACE_GEOMETRY' ? each.faces : each.segments).length,
    0,
  )
  const index = new (vertexCount > 0xffff ? Uint32Array : Uint16Array)(count * corners)
  let indexOffset = 0
  let first = 0
  for (const geometry of geometries) {
    readCorners(geometry, (corner = 0) => {
      index[indexOffset++] = first + corner
    })
    first += geometry.vertices.length
  }
  return index
}

function readVertices(vertices: readonly GVertex[]): Omit<LineArrays, 'index'> {
  const position = new Float32Array(vertices.length * 3)
  const color = vertices.some(({ c }) => c) ? new Float32Array(vertices.length * 3) : undefined
  const isNamed = vertices.some(({ t, i }) => t || i)
  const objType = isNamed ? new Uint16Array(vertices.length) : undefined
  const objId = isNamed ? new Uint32Array(vertices.length) : undefined
  // A floor has hundreds of thousands of vertices: a plain loop takes half the time.
  for (let vertex = 0; vertex < vertices.length; vertex++) {
    const { p, c, t, i } = vertices[vertex]!
    put3(position, vertex, p?.x, p?.y, p?.z)
    if (color && c) put3(color, vertex, c.r, c.g, c.b)
    if (objType) objType[vertex] = t ?? 0
    if (objId) objId[vertex] = i ?? 0
  }
  return { position, ...(color && { color }), ...(objType && { objType }), ...(objId && { objId }) }
}

function readUv(vertices: readonly GVertex[]): Float32Array {
  const uv = new Float32Array(vertices.length * 2)
  vertices.forEach(({ u }, vertex) => {
    if (u) put2(uv, vertex, u.x, u.y)
  })
  return uv
}

/** Earlier frameworks lay a texture once over the longest side of a shape. */
function boxSizeOf(position: Float32Array): number {
  if (!modelForm.fitsTextures) return uvBoxSizeDefault
  const extents = [0, 1, 2].map(axis => {
    let [least, most] = [Infinity, -Infinity]
    for (let at = axis; at < position.length; at += 3) {
      least = Math.min(least, position[at]!)
      most = Math.max(most, position[at]!)
    }
    return most - least
  })
  return Math.max(...extents)
}

/**
 * Lays the texture over each triangle from the side that it faces most: above, in front or beside. One that faces two
 * sides alike gets a single point of it. A vertex that several triangles share keeps its place in the last one.
 */
export function projectUv(
  position: Float32Array,
  index: Uint16Array | Uint32Array,
  boxSize = uvBoxSizeDefault,
): Float32Array {
  const uv = new Float32Array((position.length / 3) * 2)
  const half = boxSize / 2
  for (let first = 0; first < index.length; first += 3) {
    const a = index[first]! * 3
    const b = index[first + 1]! * 3
    const c = index[first + 2]! * 3
    const ux = position[b]! - position[a]!
    const uy = position[b + 1]! - position[a + 1]!
    const uz = position[b + 2]! - position[a + 2]!
    const vx = position[b]! - position[c]!
    const vy = position[b + 1]! - position[c + 1]!
    const vz = position[b + 2]! - position[c + 2]!
    const x = Math.abs(uy * vz - uz * vy)
    const y = Math.abs(uz * vx - ux * vz)
    const z = Math.abs(ux * vy - uy * vx)
    for (let corner = first; corner < first + 3; corner++) {
      const vertex = index[corner]!
      const px = position[vertex * 3]!
      const py = position[vertex * 3 + 1]!
      const pz = position[vertex * 3 + 2]!
      if (y > x && y > z) put2(uv, vertex, (px + half) / boxSize, (half - pz) / boxSize)
      else if (x > y && x > z) put2(uv, vertex, (pz + half) / boxSize, (py + half) / boxSize)
      else if (z > x && z > y) put2(uv, vertex, (px + half) / boxSize, (py + half) / boxSize)
      else put2(uv, vertex, 0, 0)
    }
  }
  return uv
}

/** What a server leaves out is 0: a single place that isn't a number would take the whole floor out of sight. */
function put2(array: Float32Array, vertex: number, x = 0, y = 0): void {
  array[vertex * 2] = x
  array[vertex * 2 + 1] = y
}

function put3(array: Float32Array, vertex: number, x = 0, y = 0, z = 0): void {
  array[vertex * 3] = x
  array[vertex * 3 + 1] = y
  array[vertex * 3 + 2] = z
}
