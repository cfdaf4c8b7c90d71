/**
 * Finds the position of a room's name: the centre of the room's area. If that is outside the room, because the room is
 * bent or surrounds a core, the name is where it is farthest from the walls. All distances are in units of the drawing.
 */
import type { Point } from '../../catalogue/records.ts'
import { type Edge, edgesBetween, getPathCenterOfGravity, parseCorners } from './polygon.ts'

/** Returns undefined for an outline without an area. */
export function findNamePosition(pathData: string): Point | undefined {
  const center = getPathCenterOfGravity(pathData)
  if (!center) return undefined
  const corners = parseCorners(pathData)
  const isInside = distanceToWalls(center, edgesBetween(corners)) > 0
  return isInside ? center : findFarthestFromWalls(corners, center)
}

/** Half the width of an outer wall, which covers the edge of the room, and a gap. */
const wallMargin = 0.25

/** Returns the width that a text can have around this position without covering the walls beside it. */
export function availableWidthAt({ x, y }: Point, pathData: string): number {
  let distanceToNearest = Number.POSITIVE_INFINITY
  for (const wall of edgesBetween(parseCorners(pathData))) {
    const wallX = findCrossing(y, wall)
    if (wallX !== undefined) distanceToNearest = Math.min(distanceToNearest, Math.abs(wallX - x))
  }
  // A shaft can be narrower than both margins. The name then covers half of it.
  return Math.max(2 * (distanceToNearest - wallMargin), distanceToNearest)
}

/** Returns the x coordinate at which a wall crosses the horizontal line at `y`, or undefined if it doesn't cross it. */
function findCrossing(y: number, { from, to }: Edge): number | undefined {
  const isCrossing = from.y > y !== to.y > y
  return isCrossing ? from.x + ((y - from.y) / (to.y - from.y)) * (to.x - from.x) : undefined
}

/** Returns the distance from a point to the nearest wall. It is negative if the point is outside the room. */
function distanceToWalls(point: Point, walls: readonly Edge[]): number {
  let shortestDistance = Number.POSITIVE_INFINITY
  // From a point inside, a line to the right crosses an odd number of walls.
  let isInside = false
  for (const wall of walls) {
    shortestDistance = Math.min(shortestDistance, distanceToWall(point, wall))
    const wallX = findCrossing(point.y, wall)
    if (wallX !== undefined && wallX > point.x) isInside = !isInside
  }
  return isInside ? shortestDistance : -shortestDistance
}

function distanceToWall({ x, y }: Point, { from, to }: Edge): number {
  const width = to.x - from.x
  const height = to.y - from.y
  // Without the 1, an edge without a length would cause a division by zero.
  const squaredLength = width ** 2 + height ** 2 || 1
  /** Where the wall is nearest to the point: 0 is the wall's beginning, and 1 its end. */
  const nearestPart = ((x - from.x) * width + (y - from.y) * height) / squaredLength
  const part = Math.min(Math.max(nearestPart, 0), 1)
  // `Math.hypot` would be much slower.
  return Math.sqrt((from.x + part * width - x) ** 2 + (from.y + part * height - y) ** 2)
}

/** A possible position of the name, and its distance to the nearest wall. */
interface Candidate {
  point: Point
  distance: number
}

/**
 * The smallest gain in distance for which the search goes on. Without the factor, it would go on along the whole of a
 * long corridor. Without the distance, it would never end for outlines that enclose nothing.
 */
const minImprovement = { factor: 1.1, distance: 0.05 }

/**
 * Finds the point in the room with the largest distance to the walls, approximately. Covers the room with squares, and
 * divides those into quarters that could contain a better point than the best one so far.
 */
function findFarthestFromWalls(corners: readonly Point[], center: Point): Point {
  const walls = edgesBetween(corners)
  let best: Candidate = { point: center, distance: 0 }
  let { squareCenters, halfSize } = coverWithSquares(corners)
  while (squareCenters.length > 0) {
    const candidates = squareCenters.map((point): Candidate => ({ point, distance: distanceToWalls(point, walls) }))
    for (const candidate of candidates) {
      if (candidate.distance > best.distance) best = candidate
    }
    const requiredDistance = best.distance * minImprovement.factor + minImprovement.distance
    const centerToCorner = halfSize * Math.SQRT2
    const promisingCandidates = candidates.filter(({ distance }) => distance + centerToCorner > requiredDistance)
    halfSize /= 2
    squareCenters = promisingCandidates.flatMap(({ point }) => centersOfQuarters(point, halfSize))
  }
  return best.point
}

/** Returns the centres of equal squares that cover the room, and half the width of such a square. */
function coverWithSquares(corners: readonly Point[]): { squareCenters: Point[]; halfSize: number } {
  const xs = corners.map(({ x }) => x)
  const ys = corners.map(({ y }) => y)
  const left = Math.min(...xs)
  const right = Math.max(...xs)
  const top = Math.min(...ys)
  const bottom = Math.max(...ys)
  const shortSide = Math.min(right - left, bottom - top)
  const longSide = Math.max(right - left, bottom - top)
  // Limits the number of squares for long and very narrow rooms.
  const halfSize = Math.max(shortSide / 2, longSide / 100)
  const squareCenters: Point[] = []
  for (let x = left + halfSize; x < right + halfSize; x += 2 * halfSize) {
    for (let y = top + halfSize; y < bottom + halfSize; y += 2 * halfSize) squareCenters.push({ x, y })
  }
  return { squareCenters, halfSize }
}

function centersOfQuarters({ x, y }: Point, halfSize: number): Point[] {
  return [
    { x: x - halfSize, y: y - halfSize },
    { x: x - halfSize, y: y + halfSize },
    { x: x + halfSize, y: y - halfSize },
    { x: x + halfSize, y: y + halfSize },
  ]
}
