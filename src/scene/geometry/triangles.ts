/**
 * Shapes as plain numbers, without the toolkit: x, y and z of each triangle's corners, one triangle after another, and
 * the normals that go with them. Up is z, and whoever looks at a triangle from outside sees its corners
 * counter-clockwise.
 */
import type { Vector2Like, Vector3Tuple } from 'three'
import { Earcut } from 'three/src/extras/Earcut.js'

export interface Triangles {
  positions: number[]
  normals: number[]
}

export type Extent = readonly [from: number, to: number]

/** Where a shape stands upright within another: its origin there, and the direction of its x axis. */
export interface UprightTransform {
  x: number
  y: number
  z: number
  cosine: number
  sine: number
}

export const identityTransform: UprightTransform = { x: 0, y: 0, z: 0, cosine: 1, sine: 0 }

export const newTriangles = (): Triangles => ({ positions: [], normals: [] })

export function applyTransform(
  { x, y, z, cosine, sine }: UprightTransform,
  [ownX, ownY, ownZ]: Vector3Tuple,
): Vector3Tuple {
  return [x + ownX * cosine - ownY * sine, y + ownX * sine + ownY * cosine, z + ownZ]
}

/** A frame that is told within another one. */
export function combineTransforms(outer: UprightTransform, inner: UprightTransform): UprightTransform {
  const [x, y, z] = applyTransform(outer, [inner.x, inner.y, inner.z])
  return {
    x,
    y,
    z,
    cosine: outer.cosine * inner.cosine - outer.sine * inner.sine,
    sine: outer.sine * inner.cosine + outer.cosine * inner.sine,
  }
}

/** A flat face with corners that bulge outwards only. */
export function addConvexFace(
  { positions, normals }: Triangles,
  frame: UprightTransform,
  normal: Vector3Tuple,
  corners: readonly Vector3Tuple[],
) {
  const { cosine, sine } = frame
  const normalX = normal[0] * cosine - normal[1] * sine
  const normalY = normal[0] * sine + normal[1] * cosine
  const places = corners.map(corner => applyTransform(frame, corner))
  for (let corner = 2; corner < places.length; corner++) {
    for (const at of [0, corner - 1, corner]) {
      const [x, y, z] = places[at]!
      positions.push(x, y, z)
      normals.push(normalX, normalY, normal[2])
    }
  }
}

export function addBox(
  triangles: Triangles,
  frame: UprightTransform,
  [left, right]: Extent,
  [front, back]: Extent,
  [bottom, top]: Extent,
) {
  const outline = [
    { x: left, y: front },
    { x: right, y: front },
    { x: right, y: back },
    { x: left, y: back },
  ]
  addSides(triangles, frame, outline, [bottom, top])
  const at = (height: number) => outline.map(({ x, y }): Vector3Tuple => [x, y, height])
  addConvexFace(triangles, frame, [0, 0, 1], at(top))
  addConvexFace(triangles, frame, [0, 0, -1], at(bottom).reverse())
}

/** The upright faces over an outline that runs counter-clockwise. */
function addSides(
  triangles: Triangles,
  frame: UprightTransform,
  outline: readonly Vector2Like[],
  [bottom, top]: Extent,
) {
  outline.forEach((from, index) => {
    const to = outline[(index + 1) % outline.length]!
    const length = Math.hypot(to.x - from.x, to.y - from.y)
    const normal: Vector3Tuple = [(to.y - from.y) / length, (from.x - to.x) / length, 0]
    addConvexFace(triangles, frame, normal, [
      [from.x, from.y, bottom],
      [to.x, to.y, bottom],
      [to.x, to.y, top],
      [from.x, from.y, top],
    ])
  })
}

/** Rises from its outline, with a top and a bottom. */
export function addPrism(triangles: Triangles, outline: readonly Vector2Like[], height: number) {
  const corners = open(outline)
  addSides(triangles, identityTransform, areaOf(corners) < 0 ? [...corners].reverse() : corners, [0, height])
  addPolygon(triangles, corners, [], height)
  addPolygon(triangles, corners, [], 0, true)
}

/** An outline with holes, flat at a height. It faces up, or down. */
export function addPolygon(
  triangles: Triangles,
  outline: readonly Vector2Like[],
  holes: readonly (readonly Vector2Like[])[],
  height: number,
  facesDown = false,
) {
  const normal = facesDown ? -1 : 1
  for (const corners of triangulate(outline, holes)) {
    const [a, b, c] = facesDown ? corners.reverse() : corners
    for (const { x, y } of [a!, b!, c!]) {
      triangles.positions.push(x, y, height)
      triangles.normals.push(0, 0, normal)
    }
  }
}

/** Cuts an outline into triangles, counter-clockwise whichever way the outline runs. */
export function triangulate(
  outline: readonly Vector2Like[],
  holes: readonly (readonly Vector2Like[])[] = [],
): Vector2Like[][] {
  const rings = [outline, ...holes].map(open)
  const points = rings.flat()
  const starts = rings.slice(0, -1).map((_, ring) => rings.slice(0, ring + 1).flat().length)
  const numbers = points.flatMap(({ x, y }) => [x, y])
  const indices = Earcut.triangulate(numbers, starts)
  return Array.from({ length: indices.length / 3 }, (_, triangle) => {
    const corners = indices.slice(triangle * 3, triangle * 3 + 3).map(index => points[index]!)
    return areaOf(corners) < 0 ? corners.reverse() : corners
  })
}

/** Without the last point where it repeats the first. */
function open(outline: readonly Vector2Like[]): readonly Vector2Like[] {
  const [first, last] = [outline[0], outline.at(-1)]
  return outline.length > 1 && first!.x === last!.x && first!.y === last!.y ? outline.slice(0, -1) : outline
}

/** Positive where the outline runs counter-clockwise. */
function areaOf(outline: readonly Vector2Like[]) {
  return outline.reduce((sum, from, index) => {
    const to = outline[(index + 1) % outline.length]!
    return sum + (from.x * to.y - to.x * from.y) / 2
  }, 0)
}
