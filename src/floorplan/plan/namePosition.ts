/**
 * Finds the position of a room's name, which is the centre of the room's area. In an L-shaped room, or in one that
 * surrounds a core, this centre can be outside. The name is then at the point in the room that is farthest from the
 * walls. All distances are in units of the drawing.
 */
import type { Point } from '../../catalogue/records.ts'
import { type Edge, edgesBetween, getPathCenterOfGravity, parseCorners } from './polygon.ts'

/** Returns the position for the name, or undefined if the outline has no area. */
export function findNamePosition(pathData: string): Point | undefined {
  const center = getPathCenterOfGravity(pathData)
  if (!center) return undefined
  const corners = parseCorners(pathData)
  const isInside = signedDistanceToWalls(center, edgesBetween(corners)) > 0
  return isInside ? center : findFarthestFromWalls(corners, center)
}

/**
 * The distance between a name and the room's outline: half the width of an outer wall, which covers the outline, and a
 * gap.
 */
const wallMargin = 0.25

/** Returns the width that a text can have if it is centred at this position and must not cover the walls beside it. */
export function availableWidthAt({ x, y }: Point, pathData: string): number {
  let distanceToNearestWall = Number.POSITIVE_INFINITY
  for (const wall of edgesBetween(parseCorners(pathData))) {
    const wallX = findCrossing(y, wall)
    if (wallX !== undefined) distanceToNearestWall = Math.min(distanceToNearestWall, Math.abs(wallX - x))
  }
  const widthBetweenWalls = 2 * distanceToNearestWall
  const widthBetweenMargins = widthBetweenWalls - 2 * wallMargin
  // In a very narrow room, such as a shaft, the name can be half as wide as the room.
  const minWidth = widthBetweenWalls / 2
  return Math.max(widthBetweenMargins, minWidth)
}

/** Returns the x coordinate at which a wall crosses the horizontal line at `y`, or undefined if it doesn't cross it. */
function findCrossing(y: number, { from, to }: Edge): number | undefined {
  const isCrossing = from.y > y !== to.y > y
  return isCrossing ? from.x + ((y - from.y) / (to.y - from.y)) * (to.x - from.x) : undefined
}

/** Returns the distance from a point to the nearest wall. The result is negative if the point is outside the room. */
function signedDistanceToWalls(point: Point, walls: readonly Edge[]): number {
  let shortestDistance = Number.POSITIVE_INFINITY
  for (const wall of walls) shortestDistance = Math.min(shortestDistance, distanceToWall(point, wall))
  return isInRoom(point, walls) ? shortestDistance : -shortestDistance
}

/** Whether the point is in the room. If so, a horizontal line from it to the right crosses an odd number of walls. */
function isInRoom(point: Point, walls: readonly Edge[]): boolean {
  let crossedWallCount = 0
  for (const wall of walls) {
    const wallX = findCrossing(point.y, wall)
    if (wallX !== undefined && wallX > point.x) crossedWallCount++
  }
  return crossedWallCount % 2 === 1
}

function distanceToWall({ x, y }: Point, { from, to }: Edge): number {
  const width = to.x - from.x
  const height = to.y - from.y
  // Without the 1, an edge without a length would cause a division by zero.
  const squaredLength = width ** 2 + height ** 2 || 1
  /** The position on the infinite line through the wall: 0 is the wall's beginning, and 1 its end. */
  const positionOnLine = ((x - from.x) * width + (y - from.y) * height) / squaredLength
  const positionOnWall = Math.min(Math.max(positionOnLine, 0), 1)
  const nearestX = from.x + positionOnWall * width
  const nearestY = from.y + positionOnWall * height
  // `Math.hypot` would be much slower.
  return Math.sqrt((nearestX - x) ** 2 + (nearestY - y) ** 2)
}

/** A possible position of the name, and its distance to the nearest wall. */
interface Candidate {
  point: Point
  distance: number
}

/**
 * The search for the point that is farthest from the walls ignores smaller improvements than this. Without the factor,
 * the search would compare almost equal points along a whole corridor. Without the distance, it would never end for
 * outlines that enclose nothing.
 */
const minImprovement = { factor: 1.1, distance: 0.05 }

/**
 * Finds approximately the point in the room that is farthest from the walls. Covers the room with squares and measures
 * at their centres. Then divides the squares that could contain a better point into quarters, and measures again.
 */
function findFarthestFromWalls(corners: readonly Point[], center: Point): Point {
  const walls = edgesBetween(corners)
  let best: Candidate = { point: center, distance: 0 }
  let { squareCenters, halfSize } = coverWithSquares(corners)
  while (squareCenters.length > 0) {
    const candidates = squareCenters.map(point => ({ point, distance: signedDistanceToWalls(point, walls) }))
    best = findFarthest([best, ...candidates])
    const requiredDistance = best.distance * minImprovement.factor + minImprovement.distance
    const centerToCorner = halfSize * Math.SQRT2
    const canContainBetterPoint = ({ distance }: Candidate) => distance + centerToCorner > requiredDistance
    const squaresToDivide = candidates.filter(canContainBetterPoint)
    halfSize /= 2
    squareCenters = squaresToDivide.flatMap(({ point }) => centersOfQuarters(point, halfSize))
  }
  return best.point
}

const findFarthest = (candidates: Candidate[]) =>
  candidates.reduce((farthest, candidate) => (candidate.distance > farthest.distance ? candidate : farthest))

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
  // A long and very narrow room would otherwise need too many squares.
  const minHalfSize = longSide / 100
  const halfSize = Math.max(shortSide / 2, minHalfSize)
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
