/**
 * Creates three.js objects from lists of numbers. `positions` always contains the x, y and z of each vertex, in the
 * coordinates of the floor.
 *
 * The objects are added to a group at `origin`, a corner of the floor, and their vertices are relative to it.
 * Organisations use survey coordinates, thousands of kilometres from zero, and the 32-bit floats of the GPU can't tell
 * two corners of a room apart there.
 */

import { BufferAttribute, BufferGeometry, LineSegments, type Material, Mesh, type Vector2Like } from 'three'
import type { Triangles } from '../geometry/triangles.ts'
import { materials } from './materials.ts'
import type { ColoredVertices } from './symbols.ts'

/** Returns the positions relative to the origin. */
export function subtractOrigin(positions: readonly number[], origin: Vector2Like): number[] {
  const offsets = [origin.x, origin.y, 0]
  return positions.map((value, index) => value - offsets[index % 3]!)
}

export function createMesh({ positions, normals }: Triangles, origin: Vector2Like, material: Material): Mesh {
  return new Mesh(createGeometry({ position: subtractOrigin(positions, origin), normal: normals }), material)
}

/** Creates a horizontal mesh for materials with a texture. The texture covers one square metre and is repeated. */
export function createTexturedMesh({ positions, normals }: Triangles, origin: Vector2Like, material: Material): Mesh {
  const position = subtractOrigin(positions, origin)
  const uv = position.filter((_, index) => index % 3 !== 2)
  return new Mesh(createGeometry({ position, normal: normals, uv }), material)
}

/** `endPoints` contains the positions of both ends of each line. */
export function createLines(endPoints: readonly number[], origin: Vector2Like, material: Material): LineSegments {
  return new LineSegments(createGeometry({ position: subtractOrigin(endPoints, origin) }), material)
}

export function createSymbolFills({ positions, colors }: ColoredVertices, origin: Vector2Like): Mesh {
  const position = subtractOrigin(positions, origin)
  return new Mesh(createGeometry({ position, normal: upwardNormals(position), color: colors }), materials.symbolFill)
}

export function createSymbolLines({ positions, colors }: ColoredVertices, origin: Vector2Like): LineSegments {
  const position = subtractOrigin(positions, origin)
  return new LineSegments(createGeometry({ position, color: colors }), materials.symbolLine)
}

/**
 * Creates an invisible mesh that finds the component at a point. `userData.ids` has the component id of each triangle.
 */
export function createHitMesh(positions: readonly number[], ids: readonly number[], origin: Vector2Like): Mesh {
  const position = subtractOrigin(positions, origin)
  const mesh = new Mesh(createGeometry({ position, normal: upwardNormals(position) }), materials.hitArea)
  mesh.userData = { ids }
  return mesh
}

const upwardNormals = (positions: readonly number[]) => positions.map((_, index) => (index % 3 === 2 ? 1 : 0))

function createGeometry(attributes: Record<string, readonly number[]>): BufferGeometry {
  const geometry = new BufferGeometry()
  for (const [name, values] of Object.entries(attributes)) {
    const itemSize = name === 'uv' ? 2 : 3
    geometry.setAttribute(name, new BufferAttribute(new Float32Array(values), itemSize))
  }
  // The vertices are in the right order already, but the draw list only merges geometries that have an index.
  const vertexCount = geometry.getAttribute('position').count
  const index = Uint32Array.from({ length: vertexCount }, (_, vertex) => vertex)
  return geometry.setIndex(new BufferAttribute(index, 1))
}
