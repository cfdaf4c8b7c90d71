/** Writes surfaces and lines down as the geometries of a graph model. */
import type { Point } from '../organisation/geometry.ts'
import { colorOf, type Geometry, type Identity, seenIn, type Vector3 } from './graphModel.ts'
import type { Surface } from './surfaces.ts'

interface Head {
  materialName: string
  viewMode?: number
  /** Names the geometry as a whole. */
  identity?: Identity
}

/** What belongs together: surfaces or lines, and the thing that they are. */
export interface Part<T> {
  of: readonly T[]
  identity?: Identity
}

export interface Line {
  color: string
  points: readonly Vector3[]
}

export function around(outline: readonly Point[], height: number, color: string): Line {
  return { color, points: [...outline, outline[0]!].map(({ x, y }) => ({ x, y, z: height })) }
}

const toMillimetre = (metres: number) => Math.round(metres * 1000) / 1000
const rounded = ({ x, y, z }: Vector3) => ({ x: toMillimetre(x), y: toMillimetre(y), z: toMillimetre(z) })
const colors = new Map<string, ReturnType<typeof colorOf>>()

function paint(hex: string) {
  const color = colors.get(hex) ?? colorOf(hex)
  colors.set(hex, color)
  return color
}

function begin(type: Geometry['type'], { materialName, viewMode = seenIn.all, identity }: Head): Geometry {
  return { type, ...identity, materialName, viewMode, vertices: [], faces: [], segments: [] }
}

/** Triangles; `painted` gives the vertices the surfaces' colours, which the material must then show. */
export function faceGeometry(head: Head & { painted?: boolean }, parts: readonly Part<Surface>[]): Geometry {
  const geometry = begin('FACE_GEOMETRY', head)
  for (const { of: surfaces, identity } of parts) {
    const owner = identity ?? head.identity
    for (const { color, corners, triangles } of surfaces) {
      const first = geometry.vertices.length
      const c = head.painted ? paint(color) : undefined
      for (const { at, normal, texture } of corners) {
        const [t, i] = [owner?.objType, owner?.objId]
        geometry.vertices.push({ p: rounded(at), n: rounded(normal), u: texture ?? null, c, t, i })
      }
      for (const [a, b, c] of triangles) {
        geometry.faces.push({
          a: first + a,
          b: first + b,
          c: first + c,
          objType: identity?.objType,
          objId: identity?.objId,
        })
      }
    }
  }
  return geometry
}

/** Each line runs from point to point. */
export function lineGeometry(head: Head, parts: readonly Part<Line>[]): Geometry {
  const geometry = begin('LINE_GEOMETRY', head)
  for (const { of: lines, identity } of parts) {
    for (const { color, points } of lines) {
      const first = geometry.vertices.length
      for (const point of points) {
        geometry.vertices.push({ p: rounded(point), c: paint(color), t: identity?.objType, i: identity?.objId })
      }
      for (let index = 1; index < points.length; index++) {
        geometry.segments.push({
          a: first + index - 1,
          b: first + index,
          objType: identity?.objType,
          objId: identity?.objId,
        })
      }
    }
  }
  return geometry
}
