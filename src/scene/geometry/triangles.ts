/**
 * Builds solids and flat shapes from triangles, as lists of numbers. The z axis points up, and the corners of a
 * triangle run counter-clockwise if it is seen from outside.
 */

import type { Vector2Like, Vector3Tuple } from 'three'
import { Earcut } from 'three/src/extras/Earcut.js'

/** The x, y and z coordinates of all corners, and of the normals at these corners. */
export interface Triangles {
  positions: number[]
  normals: number[]
}

/** Where something begins and ends along an axis. */
export type Extent = readonly [from: number, to: number]

/** A rotation around the z axis, given by the cosine and sine of its angle, followed by a translation. */
export interface UprightTransform {
  x: number
  y: number
  z: number
  cosine: number
  sine: number
}

const identityTransform: UprightTransform = { x: 0, y: 0, z: 0, cosine: 1, sine: 0 }

export const newTriangles = (): Triangles => ({ positions: [], normals: [] })

export function applyTransform(transform: UprightTransform, [x, y, z]: Vector3Tuple): Vector3Tuple {
  const { cosine, sine } = transform
  return [transform.x + x * cosine - y * sine, transform.y + x * sine + y * cosine, transform.z + z]
}

/** Returns a transform that applies `inner` first, then `outer`. */
export function combineTransforms(outer: UprightTransform, inner: UprightTransform): UprightTransform {
  const [x, y, z] = applyTransform(outer, [inner.x, inner.y, inner.z])
  const cosine = outer.cosine * inner.cosine - outer.sine * inner.sine
  const sine = outer.sine * inner.cosine + outer.cosine * inner.sine
  return { x, y, z, cosine, sine }
}

export function addConvexFace(
  { positions, normals }: Triangles,
  transform: UprightTransform,
  [normalX, normalY, normalZ]: Vector3Tuple,
  corners: readonly Vector3Tuple[],
): void {
  const { cosine, sine } = transform
  const rotatedNormalX = normalX * cosine - normalY * sine
  const rotatedNormalY = normalX * sine + normalY * cosine
  const points = corners.map(corner => applyTransform(transform, corner))
  // All triangles have the first corner in common.
  for (let index = 2; index < points.length; index++) {
    for (const [x, y, z] of [points[0]!, points[index - 1]!, points[index]!]) {
      positions.push(x, y, z)
      normals.push(rotatedNormalX, rotatedNormalY, normalZ)
    }
  }
}

export function addBox(
  triangles: Triangles,
  transform: UprightTransform,
  [left, right]: Extent,
  [front, back]: Extent,
  zExtent: Extent,
): void {
  const outline = [
    { x: left, y: front },
    { x: right, y: front },
    { x: right, y: back },
    { x: left, y: back },
  ]
  const cornersAt = (z: number) => outline.map(({ x, y }): Vector3Tuple => [x, y, z])
  const [bottom, top] = zExtent
  addSides(triangles, transform, outline, zExtent)
  addConvexFace(triangles, transform, [0, 0, 1], cornersAt(top))
  addConvexFace(triangles, transform, [0, 0, -1], cornersAt(bottom).reverse())
}

/** Adds a vertical face above each side of an outline. The outline must be counter-clockwise. */
function addSides(
  triangles: Triangles,
  transform: UprightTransform,
  outline: readonly Vector2Like[],
  [bottom, top]: Extent,
): void {
  outline.forEach((start, index) => {
    const end = outline[(index + 1) % outline.length]!
    const length = Math.hypot(end.x - start.x, end.y - start.y)
    const normal: Vector3Tuple = [(end.y - start.y) / length, (start.x - end.x) / length, 0]
    addConvexFace(triangles, transform, normal, [
      [start.x, start.y, bottom],
      [end.x, end.y, bottom],
      [end.x, end.y, top],
      [start.x, start.y, top],
    ])
  })
}

/** Adds a solid with vertical sides that stands on the ground. */
export function addPrism(triangles: Triangles, outline: readonly Vector2Like[], height: number): void {
  const corners = withoutClosingPoint(outline)
  addSides(triangles, identityTransform, toCounterClockwise(corners), [0, height])
  addPolygon(triangles, corners, [], height)
  addPolygon(triangles, corners, [], 0, true)
}

/** Adds a horizontal polygon at this height, with holes. */
export function addPolygon(
  { positions, normals }: Triangles,
  outline: readonly Vector2Like[],
  holes: readonly (readonly Vector2Like[])[],
  height: number,
  facesDown = false,
): void {
  const normalZ = facesDown ? -1 : 1
  for (const corners of triangulate(outline, holes)) {
    const orderedCorners = facesDown ? [...corners].reverse() : corners
    for (const { x, y } of orderedCorners) {
      positions.push(x, y, height)
      normals.push(0, 0, normalZ)
    }
  }
}

/** Divides a polygon into triangles. Their corners run counter-clockwise, whatever the direction of the outline. */
export function triangulate(
  outline: readonly Vector2Like[],
  holes: readonly (readonly Vector2Like[])[] = [],
): (readonly Vector2Like[])[] {
  const rings = [outline, ...holes].map(withoutClosingPoint)
  const points = rings.flat()
  const coordinates = points.flatMap(({ x, y }) => [x, y])
  const cornerIndices = Earcut.triangulate(coordinates, holeIndicesOf(rings))
  const triangles: (readonly Vector2Like[])[] = []
  for (let first = 0; first < cornerIndices.length; first += 3) {
    const corners = cornerIndices.slice(first, first + 3).map(index => points[index]!)
    triangles.push(toCounterClockwise(corners))
  }
  return triangles
}

/** Returns the index of each hole's first point among the points of all rings. The first ring is the outline. */
function holeIndicesOf([outline, ...holes]: readonly (readonly Vector2Like[])[]): number[] {
  const holeIndices: number[] = []
  let pointCount = outline!.length
  for (const hole of holes) {
    holeIndices.push(pointCount)
    pointCount += hole.length
  }
  return holeIndices
}

/** Removes the last point if it repeats the first one. */
function withoutClosingPoint(outline: readonly Vector2Like[]): readonly Vector2Like[] {
  const first = outline[0]
  const last = outline.at(-1)
  const isClosed = outline.length > 1 && first!.x === last!.x && first!.y === last!.y
  return isClosed ? outline.slice(0, -1) : outline
}

function toCounterClockwise(outline: readonly Vector2Like[]): readonly Vector2Like[] {
  return signedAreaOf(outline) < 0 ? [...outline].reverse() : outline
}

/** Returns a positive number if the outline is counter-clockwise. */
function signedAreaOf(outline: readonly Vector2Like[]): number {
  return outline.reduce((sum, start, index) => {
    const end = outline[(index + 1) % outline.length]!
    return sum + (start.x * end.y - end.x * start.y) / 2
  }, 0)
}
