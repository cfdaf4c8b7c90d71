/** Creates three.js geometries, meshes and lines from the geometries of graph models. */

import { BufferAttribute, BufferGeometry, LineSegments, Mesh } from 'three'
import { createFaceArrays, createLineArrays, type FaceArrays, type LineArrays } from './geometryArrays.ts'
import type { GModelInst } from './gModelInst.ts'
import type { GFaceGeometry, GGeometry, GLineGeometry } from './graphModel.ts'
import { type DrawableKind, findMaterial } from './materials.ts'

export const isFaceGeometry = (geometry: GGeometry): geometry is GFaceGeometry => geometry.type === 'FACE_GEOMETRY'
export const isLineGeometry = (geometry: GGeometry): geometry is GLineGeometry => geometry.type === 'LINE_GEOMETRY'

/** Merges triangles with the same material into one geometry. */
export function createFaceGeometry(geometries: readonly GFaceGeometry[]): BufferGeometry {
  return createBufferGeometry(createFaceArrays(geometries))
}

/** Merges line segments with the same material into one geometry. */
export function createLineGeometry(geometries: readonly GLineGeometry[]): BufferGeometry {
  return createBufferGeometry(createLineArrays(geometries))
}

/** The number of values that each attribute has per vertex. */
const itemSizes = { position: 3, normal: 3, uv: 2, color: 3, objType: 1, objId: 1 } as const

function createBufferGeometry({ index, ...attributes }: LineArrays | FaceArrays): BufferGeometry {
  const geometry = new BufferGeometry()
  geometry.setIndex(new BufferAttribute(index, 1))
  for (const [name, array] of Object.entries(attributes)) {
    geometry.setAttribute(name, new BufferAttribute(array, itemSizes[name as keyof typeof itemSizes]))
  }
  return geometry
}

export function createDrawable(
  models: GModelInst,
  geometry: BufferGeometry,
  materialName: string,
  kind: DrawableKind,
): Mesh | LineSegments {
  const material = findMaterial(models, materialName, kind)
  if (material.vertexColors && !geometry.hasAttribute('color')) addWhiteVertexColors(geometry)
  return kind === 'mesh' ? new Mesh(geometry, material) : new LineSegments(geometry, material)
}

/** Colours all vertices white. Without vertex colours, a material that uses them would draw the geometry black. */
function addWhiteVertexColors(geometry: BufferGeometry): void {
  const vertexCount = geometry.getAttribute('position').count
  geometry.setAttribute('color', new BufferAttribute(new Float32Array(vertexCount * 3).fill(1), 3))
}
