/** The geometries of objects and templates as the toolkit draws them. */
import { BufferAttribute, BufferGeometry, LineSegments, Mesh } from 'three'
import type { GModelInst } from './gModelInst.ts'
import type { GFaceGeometry, GGeometry, GLineGeometry } from './graphModel.ts'
import { materialOf } from './materials.ts'
import { type FaceArrays, type LineArrays, readFaces, readLines } from './readGeometry.ts'

export const isFaceGeometry = (geometry: GGeometry): geometry is GFaceGeometry => geometry.type === 'FACE_GEOMETRY'
export const isLineGeometry = (geometry: GGeometry): geometry is GLineGeometry => geometry.type === 'LINE_GEOMETRY'

/** How many numbers each vertex has in an attribute. */
const itemSizes = { position: 3, normal: 3, uv: 2, color: 3, objType: 1, objId: 1 } as const

function bufferGeometry({ index, ...attributes }: LineArrays | FaceArrays): BufferGeometry {
  const geometry = new BufferGeometry()
  geometry.setIndex(new BufferAttribute(index, 1))
  for (const [name, array] of Object.entries(attributes)) {
    geometry.setAttribute(name, new BufferAttribute(array, itemSizes[name as keyof typeof itemSizes]))
  }
  return geometry
}

export function createFaceGeometry(geometries: readonly GFaceGeometry[]): BufferGeometry {
  return bufferGeometry(readFaces(geometries))
}

export function createLineGeometry(geometries: readonly GLineGeometry[]): BufferGeometry {
  return bufferGeometry(readLines(geometries))
}

export function createDrawable(
  inst: GModelInst,
  geometry: BufferGeometry,
  materialName: string,
  kind: 'mesh' | 'line',
): Mesh | LineSegments {
  const material = materialOf(inst, materialName, kind)
  // Without colours of its own, it would be black in a material that shows them.
  if (material.vertexColors && !geometry.hasAttribute('color')) {
    const white = new Float32Array(geometry.getAttribute('position').count * 3).fill(1)
    geometry.setAttribute('color', new BufferAttribute(white, 3))
  }
  return kind === 'mesh' ? new Mesh(geometry, material) : new LineSegments(geometry, material)
}
