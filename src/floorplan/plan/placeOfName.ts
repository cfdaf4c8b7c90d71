/**
 * Where a room's name stands: in the middle of its area. That of a bent room, or of one around a core, may lie in another
 * room: its name then stands where it is farthest from the walls. And how wide it can be there.
 */
import type { Point } from '../../catalogue/records.ts'
import { cornersOf, getPathCenterOfGravity } from './centreOfGravity.ts'

/** Undefined for an outline without an area. */
export function placeOfName(pathData: string): Point | undefined {
  const middle = getPathCenterOfGravity(pathData)
  const corners = cornersOf(pathData)
  return !middle || spaceAround(middle, corners) > 0 ? middle : farthestFromWalls(corners, middle)
}

/** Half of an outer wall, which lies over the room's edge, and a gap; in the drawing's units. */
const edge = 0.25

/** How wide a text can be that is centred on a place, without running over a wall. */
export function widthAt({ x, y }: Point, pathData: string): number {
  const corners = cornersOf(pathData)
  let last = corners.at(-1)!
  let beside = Infinity
  for (const corner of corners) {
    if (corner.y > y !== last.y > y) {
      const wall = last.x + ((y - last.y) / (corner.y - last.y)) * (corner.x - last.x)
      beside = Math.min(beside, Math.abs(wall - x))
    }
    last = corner
  }
  // Between the walls of a shaft there is less than both edges take.
  return Math.max(2 * (beside - edge), beside)
}

/** How far a point is from the nearest wall; negative outside the room. */
function spaceAround({ x, y }: Point, corners: readonly Point[]): number {
  let last = corners.at(-1)!
  let isInside = false
  let nearest = Infinity
  for (const corner of corners) {
    const [across, down] = [corner.x - last.x, corner.y - last.y]
    if (corner.y > y !== last.y > y && x < last.x + ((y - last.y) / down) * across) isInside = !isInside
    const along = ((x - last.x) * across + (y - last.y) * down) / (across ** 2 + down ** 2 || 1)
    const share = Math.min(Math.max(along, 0), 1)
    nearest = Math.min(nearest, (last.x + share * across - x) ** 2 + (last.y + share * down - y) ** 2)
    last = corner
  }
  return Math.sqrt(nearest) * (isInside ? 1 : -1)
}

/** How much more space a place has to promise, or the search would go on along the whole of an even corridor. */
const gain = 1.1
/** In the drawing's units: no name asks for less, also where the outline encloses nothing. */
const leastSpace = 0.05

/** Squares that can't hold a better place than is known are left out, and the others are quartered. */
function farthestFromWalls(corners: readonly Point[], middle: Point): Point {
  const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)]
  const [left, top] = [Math.min(...xs), Math.min(...ys)]
  const [width, height] = [Math.max(...xs) - left, Math.max(...ys) - top]
  // A sliver of a room doesn't ask for thousands of squares.
  let half = Math.max(Math.min(width, height) / 2, width / 100, height / 100)
  let squares: Point[] = []
  for (let x = left + half; x < left + width + half; x += 2 * half) {
    for (let y = top + half; y < top + height + half; y += 2 * half) squares.push({ x, y })
  }
  let best = { place: middle, space: 0 }
  while (squares.length > 0) {
    const measured = squares.map(place => ({ place, space: spaceAround(place, corners) }))
    for (const found of measured) if (found.space > best.space) best = found
    const reach = half * Math.SQRT2
    const promising = measured.filter(({ space }) => space + reach > gain * best.space + leastSpace)
    half /= 2
    const ways = [-half, half]
    squares = promising.flatMap(({ place }) => ways.flatMap(x => ways.map(y => ({ x: place.x + x, y: place.y + y }))))
  }
  return best.place
}
