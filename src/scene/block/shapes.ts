/** The block scene's numbers as the toolkit draws them, and the materials that all its scenes share. */
import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  LineBasicMaterial,
  LineSegments,
  type Material,
  Mesh,
  MeshLambertMaterial,
  type Object3D,
} from 'three'
import { LineMaterial } from 'three/examples/jsm/lines/LineMaterial.js'
import '../core/threeSetup.ts'
import type { Triangles } from '../geometry/triangles.ts'
import type { BuildingPart } from './structure.ts'
import type { Colored } from './symbols.ts'

const lambert = (color: string) => new MeshLambertMaterial({ color })

const frames = lambert('#ffffff')

export const partMaterials: Record<BuildingPart, Material> = {
  wall: lambert('#9dc1e4'),
  column: lambert('#629ad1'),
  glass: new MeshLambertMaterial({ color: '#7777ff', transparent: true, opacity: 0.5 }),
  doorBlade: lambert('#dddddd'),
  doorFrame: frames,
  windowFrame: frames,
  doorHandle: lambert('#333333'),
}

export const materials = {
  swing: new LineBasicMaterial({ color: '#000000' }),
  fills: new MeshLambertMaterial({ vertexColors: true }),
  lines: new LineBasicMaterial({ vertexColors: true }),
  roof: lambert('#dddddd'),
  /** Never seen, and hit from both sides: what is mirrored lies on its face. */
  hitArea: new MeshLambertMaterial({ transparent: true, opacity: 0, side: DoubleSide }),
  marker: lambert('#dd3333'),
  markerLine: new LineMaterial({ color: '#dd3333', linewidth: 2 }),
  paper: new MeshLambertMaterial({ color: '#dd3333', transparent: true, opacity: 0.5 }),
  border: new LineBasicMaterial({ color: '#808080' }),
  noBorder: new LineBasicMaterial({ color: '#808080', transparent: true, opacity: 0 }),
}

const shared = new Set<Material>([...Object.values(partMaterials), ...Object.values(materials)])

/** Whether other scenes draw with it too. */
export const isShared = (material: Material) => shared.has(material)

/**
 * x, y and z of each corner, as they are written into a shape that lies on the ground of its floor. The graphics processor's
 * short numbers can't tell corners apart that count from the origin of a survey, thousands of kilometres away.
 */
export function onGround({ position: { x, y } }: Object3D, positions: readonly number[]): number[] {
  return positions.map((value, at) => value - (at % 3 === 0 ? x : at % 3 === 1 ? y : 0))
}

function geometryOf(attributes: Record<string, readonly number[]>): BufferGeometry {
  const geometry = new BufferGeometry()
  for (const [name, values] of Object.entries(attributes)) {
    geometry.setAttribute(name, new BufferAttribute(new Float32Array(values), name === 'uv' ? 2 : 3))
  }
  // Counted through, so that small shapes can be drawn together.
  const count = attributes['position']!.length / 3
  return geometry.setIndex(
    new BufferAttribute(
      Uint32Array.from({ length: count }, (_, at) => at),
      1,
    ),
  )
}

export function solid(ground: Object3D, { positions, normals }: Triangles, material: Material): Mesh {
  return new Mesh(geometryOf({ position: onGround(ground, positions), normal: normals }), material)
}

/** A flat shape that shows stripes as wide as a metre's share. */
export function surface(ground: Object3D, { positions, normals }: Triangles, material: Material): Mesh {
  const position = onGround(ground, positions)
  const uv = position.filter((_, at) => at % 3 !== 2)
  return new Mesh(geometryOf({ position, normal: normals, uv }), material)
}

const upwards = (positions: readonly number[]) => positions.map((_, at) => (at % 3 === 2 ? 1 : 0))

export function coloredSurface(ground: Object3D, { positions, colors }: Colored): Mesh {
  const position = onGround(ground, positions)
  return new Mesh(geometryOf({ position, normal: upwards(position), color: colors }), materials.fills)
}

export function coloredLines(ground: Object3D, { positions, colors }: Colored): LineSegments {
  return new LineSegments(geometryOf({ position: onGround(ground, positions), color: colors }), materials.lines)
}

/** Each triangle belongs to the thing at its place in the list. */
export function hitArea(ground: Object3D, positions: readonly number[], ids: readonly number[]): Mesh {
  const position = onGround(ground, positions)
  const mesh = new Mesh(geometryOf({ position, normal: upwards(position) }), materials.hitArea)
  mesh.userData = { ids }
  return mesh
}

/** Both ends of each line. */
export function lines(ground: Object3D, ends: readonly number[], material: Material): LineSegments {
  return new LineSegments(geometryOf({ position: onGround(ground, ends) }), material)
}
