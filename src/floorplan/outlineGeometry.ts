/** The geometry of a floor drawn from its records: metres, with the plan's y upwards turned to the screen's y downwards. */
import type { Outline, Point } from '../catalogue/records.ts'

export interface Box {
  left: number
  top: number
  width: number
  height: number
}

/** Path data of an outline and its holes, for the fill rule "evenodd". */
export function pathOf(outline: Outline, holes: readonly Outline[] = []): string {
  return [outline, ...holes].map(({ coords }) => `M${coords.map(({ x, y }) => `${x} ${-y}`).join('L')}Z`).join('')
}

/** The smallest box around the points, or the empty one when there are none. */
export function boxAround(points: readonly Point[]): Box {
  let [left, right, top, bottom] = points.length > 0 ? [Infinity, -Infinity, Infinity, -Infinity] : [0, 0, 0, 0]
  for (const { x, y } of points) {
    left = Math.min(left, x)
    right = Math.max(right, x)
    top = Math.min(top, -y)
    bottom = Math.max(bottom, -y)
  }
  return { left, top, width: right - left, height: bottom - top }
}

/** The least side that a thumb hits, in pixels: the theme's `--touch`. */
const thumb = 44
const largestScale = 60

/**
 * Pixels for each metre: as many as show the whole plan in the frame, or more where most of its rooms would be too small
 * for a thumb. A plan that almost fits is shown whole: one that is cut by a little looks complete.
 */
export function scaleFor(plan: Box, rooms: readonly Box[], frame: { width: number; height: number }): number {
  const whole = Math.min(frame.width / plan.width, frame.height / plan.height)
  const sides = rooms.map(({ width, height }) => Math.min(width, height)).sort((a, b) => a - b)
  const large = thumb / (sides[Math.floor(sides.length / 2)] ?? 0)
  return Math.min(large > whole * 1.3 ? large : whole, largestScale)
}

/** The place nearest to a point, if there is one within reach. */
export function nearestTo<Place extends Point>(
  point: Point,
  places: readonly Place[],
  reach: number,
): Place | undefined {
  const distance = (place: Place) => Math.hypot(place.x - point.x, place.y - point.y)
  let nearest: Place | undefined
  for (const place of places) if (distance(place) <= (nearest ? distance(nearest) : reach)) nearest = place
  return nearest
}
