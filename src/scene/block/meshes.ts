/**
 * Creates three.js objects from lists of numbers. `positions` contains the x, y and z of each vertex, in the
 * coordinates of the floor.
 *
 * The vertices of the objects are relative to `origin`, a corner of the floor, where their parent group is.
 * Organisations use survey coordinates, which are thousands of kilometres from zero. The GPU's 32-bit floats aren't
 * precise enough for them: two corners of a room could be in the same place.
 */

import { BufferAttribute, BufferGeometry, LineSegments, type Material, Mesh, type Vector2Like } from 'three'
import type { Triangles } from '../geometry/triangles.ts'
import { materials } from './materials.ts'
import type { HitTriangles } from './symbolPlacement.ts'
import type { ColoredVertices } from './symbols.ts'

export function subtractOrigin(positions: readonly number[], origin: Vector2Like): number[] {
  const offsets = [origin.x, origin.y, 0]
  return positions.map((value, index) => value - offsets[index % 3]!)
}

export function createMesh({ positions, normals }: Triangles, origin: Vector2Like, material: Material): Mesh {
  return new Mesh(createGeometry({ position: subtractOrigin(positions, origin), normal: normals }), material)
}

/** Creates a horizontal mesh with texture coordinates. A texture covers one square metre. */
export function createTexturedMesh({ positions, normals }: Triangles, origin: Vector2Like, material: Material): Mesh {
  const position = subtractOrigin(positions, origin)
  const uv = position.filter((_, index) => index % 3 !== 2)
  return new Mesh(createGeometry({ position, normal: normals, uv }), material)
}

/** Creates lines. `endPoints` contains the positions of both ends of each line. */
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
 * Creates the invisible mesh that receives taps on components. `userData.ids` contains each triangle's component id.
 */
export function createHitMesh({ positions, ids }: HitTriangles, origin: Vector2Like): Mesh {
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
  // The draw list merges only geometries with an index, so the index lists all vertices in their order.
  const vertexCount = geometry.getAttribute('position').count
  const index = Uint32Array.from({ length: vertexCount }, (_, vertex) => vertex)
  return geometry.setIndex(new BufferAttribute(index, 1))
}
