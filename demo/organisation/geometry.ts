/**
 * Geometry of floor plans. All lengths are in metres. x points to the right, and y points upwards. A polygon is the
 * list of its corners, without repeating the first one at the end.
 */

export interface Point {
  x: number
  y: number
}

export interface Rectangle {
  left: number
  bottom: number
  right: number
  top: number
}

/** Rounds to centimetres. Without rounding, the edges that two rooms share would differ in the last digits. */
export function roundToCentimetres(metres: number) {
  return Math.round(metres * 100) / 100
}

export function roundPoint({ x, y }: Point): Point {
  return { x: roundToCentimetres(x), y: roundToCentimetres(y) }
}

/** Returns the corners counter-clockwise, beginning at the bottom left. */
export function rectangleCorners({ left, bottom, right, top }: Rectangle): Point[] {
  return [
    { x: left, y: bottom },
    { x: right, y: bottom },
    { x: right, y: top },
    { x: left, y: top },
  ]
}

/** Returns the exact cosine and sine of a multiple of 90 degrees. `Math.cos` and `Math.sin` have rounding errors. */
export function rightAngle(degrees: number) {
  const radians = (degrees * Math.PI) / 180
  // `|| 0` replaces -0, which would appear as "-0" in the generated SVG.
  return { cosine: Math.round(Math.cos(radians)) || 0, sine: Math.round(Math.sin(radians)) || 0 }
}

/**
 * Converts a point from local coordinates to those of the floor plan. The local origin is at `origin`, and the local x
 * axis is rotated by a multiple of 90 degrees, counter-clockwise.
 */
export function toPlanPoint({ x, y }: Point, origin: Point, rotation: number): Point {
  const { cosine, sine } = rightAngle(rotation)
  return { x: origin.x + x * cosine - y * sine, y: origin.y + x * sine + y * cosine }
}

/** Returns the smallest rectangle that contains all points. */
export function boundsOf(points: readonly Point[]): Rectangle {
  const xs = points.map(({ x }) => x)
  const ys = points.map(({ y }) => y)
  return { left: Math.min(...xs), bottom: Math.min(...ys), right: Math.max(...xs), top: Math.max(...ys) }
}

export function edgesOf(polygon: readonly Point[]): [start: Point, end: Point][] {
  return polygon.map((corner, index) => [corner, polygon[(index + 1) % polygon.length]!])
}

/** Returns the polygon's area. It is negative if the corners are in clockwise order. */
export function signedAreaOf(polygon: readonly Point[]) {
  const doubleArea = edgesOf(polygon).reduce((sum, [start, end]) => sum + start.x * end.y - end.x * start.y, 0)
  return doubleArea / 2
}

export function areaOf(polygon: readonly Point[]) {
  return Math.abs(signedAreaOf(polygon))
}

export function lengthOf(start: Point, end: Point) {
  return Math.hypot(end.x - start.x, end.y - start.y)
}

export function perimeterOf(polygon: readonly Point[]) {
  return edgesOf(polygon).reduce((sum, [start, end]) => sum + lengthOf(start, end), 0)
}

/** Counts how many edges a ray from the point to the right crosses: inside the polygon, the number is odd. */
export function isInsidePolygon(polygon: readonly Point[], { x, y }: Point) {
  const crossedEdges = edgesOf(polygon).filter(([start, end]) => {
    const reachesHeight = start.y > y !== end.y > y
    return reachesHeight && x < start.x + ((end.x - start.x) * (y - start.y)) / (end.y - start.y)
  })
  return crossedEdges.length % 2 === 1
}
