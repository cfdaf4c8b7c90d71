/** The middle of what is drawn as a polygon. */
import type { Point } from '../../catalogue/records.ts'

/**
 * The middle of the polygon whose corners the path data names one by one, absolutely; undefined where it has no area. That
 * of a bent room may lie outside it.
 */
export function getPathCenterOfGravity(pathData: string): Point | undefined {
  const corners = cornersOf(pathData)
  let last = corners.at(-1)
  let [area, sumX, sumY] = [0, 0, 0]
  for (const corner of corners) {
    const part = corner.x * last!.y - last!.x * corner.y
    area += part
    sumX += (corner.x + last!.x) * part
    sumY += (corner.y + last!.y) * part
    last = corner
  }
  return area === 0 ? undefined : { x: sumX / (3 * area), y: sumY / (3 * area) }
}

/** Nothing has to part two numbers where a sign or a second point does. */
const number = String.raw`\s*([-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?)`
/** A level or an upright line leaves out the number that stays. */
const corner = new RegExp(String.raw`H${number}|V${number}|${number}[\s,]*${number}`, 'g')

export function cornersOf(pathData: string): Point[] {
  let last: Point = { x: 0, y: 0 }
  return Array.from(pathData.matchAll(corner), ([, across, down, x = across ?? last.x, y = down ?? last.y]) => {
    last = { x: Number(x), y: Number(y) }
    return last
  })
}
