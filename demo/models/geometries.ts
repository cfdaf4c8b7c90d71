/** Converts surfaces and lines to the geometries of a graph model. */

import type { Point } from '../organisation/geometry.ts'
import { type Color, type Geometry, type Identity, parseColor, type Vector3, viewModes } from './graphModel.ts'
import type { Surface } from './surfaces.ts'

interface GeometryOptions {
  materialName: string
  viewMode?: number
  /** The object that the whole geometry belongs to. */
  identity?: Identity
}

/** Surfaces or lines of one object. */
export interface GeometryPart<Shape> {
  shapes: readonly Shape[]
  /** The object that the part belongs to. If it is missing, the part belongs to the geometry's object. */
  identity?: Identity
}

export interface Line {
  color: string
  points: readonly Vector3[]
}

/** Creates a line around a polygon. */
export function createOutline(polygon: readonly Point[], height: number, color: string): Line {
  const closedPolygon = [...polygon, polygon[0]!]
  return { color, points: closedPolygon.map(({ x, y }) => ({ x, y, z: height })) }
}

/**
 * With `hasVertexColors`, the geometry contains the colours of the surfaces. Otherwise, the material has the colour.
 */
export function createFaceGeometry(
  options: GeometryOptions & { hasVertexColors?: boolean },
  parts: readonly GeometryPart<Surface>[],
): Geometry {
  const geometry = createEmptyGeometry('FACE_GEOMETRY', options)
  for (const { shapes, identity } of parts) {
    for (const surface of shapes) addSurface(geometry, surface, options.hasVertexColors ?? false, identity)
  }
  return geometry
}

function addSurface(geometry: Geometry, surface: Surface, hasVertexColors: boolean, identity?: Identity) {
  const firstVertex = geometry.vertices.length
  const tappedObject = identity ?? geometry
  for (const { position, normal, texture } of surface.corners) {
    geometry.vertices.push({
      p: roundVector(position),
      n: roundVector(normal),
      u: texture ?? null,
      c: hasVertexColors ? getColor(surface.color) : undefined,
      t: tappedObject.objType,
      i: tappedObject.objId,
    })
  }
  for (const [a, b, c] of surface.triangles) {
    geometry.faces.push({
      a: firstVertex + a,
      b: firstVertex + b,
      c: firstVertex + c,
      objType: identity?.objType,
      objId: identity?.objId,
    })
  }
}

export function createLineGeometry(options: GeometryOptions, parts: readonly GeometryPart<Line>[]): Geometry {
  const geometry = createEmptyGeometry('LINE_GEOMETRY', options)
  for (const { shapes, identity } of parts) {
    for (const line of shapes) addLine(geometry, line, identity)
  }
  return geometry
}

function addLine({ vertices, segments }: Geometry, { color, points }: Line, identity?: Identity) {
  const { objType, objId }: Partial<Identity> = identity ?? {}
  const firstVertex = vertices.length
  for (const point of points) vertices.push({ p: roundVector(point), c: getColor(color), t: objType, i: objId })
  for (let index = 1; index < points.length; index++) {
    segments.push({ a: firstVertex + index - 1, b: firstVertex + index, objType, objId })
  }
}

function createEmptyGeometry(type: Geometry['type'], options: GeometryOptions): Geometry {
  const { materialName, viewMode = viewModes.all, identity } = options
  return { type, ...identity, materialName, viewMode, vertices: [], faces: [], segments: [] }
}

const roundToMillimetres = (metres: number) => Math.round(metres * 1000) / 1000

function roundVector({ x, y, z }: Vector3): Vector3 {
  return { x: roundToMillimetres(x), y: roundToMillimetres(y), z: roundToMillimetres(z) }
}

const colorCache = new Map<string, Color>()

/** Returns the same object for equal colours, because large models have hundreds of thousands of vertices. */
function getColor(hexColor: string): Color {
  const color = colorCache.get(hexColor) ?? parseColor(hexColor)
  colorCache.set(hexColor, color)
  return color
}
