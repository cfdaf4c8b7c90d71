/** Reads and measures the outlines of rooms and furniture, which are polygons in the path data of a drawing. */
import type { Point } from '../../catalogue/records.ts'

/** Matches a number in path data. Numbers needn't be separated: `1.5-2.5` and `0.5.5` contain two numbers each. */
const number = String.raw`\s*([-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?)`
/** Matches the x of a horizontal line (H), the y of a vertical line (V), or both coordinates of a point. */
const cornerPattern = new RegExp(String.raw`H${number}|V${number}|${number}[\s,]*${number}`, 'g')

/** Returns the corners of a polygon. Its path data must consist of straight lines with absolute coordinates. */
export function parseCorners(pathData: string): Point[] {
  const corners: Point[] = []
  let x = 0
  let y = 0
  for (const [, horizontalX, verticalY, pointX, pointY] of pathData.matchAll(cornerPattern)) {
    x = Number(horizontalX ?? pointX ?? x)
    y = Number(verticalY ?? pointY ?? y)
    corners.push({ x, y })
  }
  return corners
}

export interface Edge {
  from: Point
  to: Point
}

/** Returns the edges between the corners. The first edge connects the last corner with the first one. */
export function edgesBetween(corners: readonly Point[]): Edge[] {
  return corners.map((corner, index) => ({ from: corners.at(index - 1)!, to: corner }))
}

/**
 * Returns the centre of a polygon's area, or undefined if it has no area. The centre of an L-shaped polygon can be
 * outside it.
 */
export function getPathCenterOfGravity(pathData: string): Point | undefined {
  let doubledArea = 0
  let sumX = 0
  let sumY = 0
  for (const { from, to } of edgesBetween(parseCorners(pathData))) {
    // The area between the edge and the origin. The areas outside the polygon cancel each other.
    const doubledTriangleArea = to.x * from.y - from.x * to.y
    doubledArea += doubledTriangleArea
    sumX += (to.x + from.x) * doubledTriangleArea
    sumY += (to.y + from.y) * doubledTriangleArea
  }
  return doubledArea === 0 ? undefined : { x: sumX / (3 * doubledArea), y: sumY / (3 * doubledArea) }
}
