/** The middle of what is drawn as a polygon. */
import type { Point } from '../../catalogue/records.ts'

/**
 * The middle of the polygon whose corners the path data names one by one, absolutely and with two numbers each; undefined
 * where it has no area. That of a bent room may lie outside it.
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
const number = String.raw`([-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?)`
const pair = new RegExp(String.raw`${number}[\s,]*${number}`, 'gi')

export function cornersOf(pathData: string): Point[] {
  const pairs = pathData.matchAll(pair)
  return Array.from(pairs, ([, x, y]) => ({ x: Number(x), y: Number(y) }))
}
