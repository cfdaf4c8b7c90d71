/** Reads and measures the outlines of rooms and furniture, which are polygons in the path data of a drawing. */
import type { Point } from '../../catalogue/records.ts'

/** Matches a number in path data. Nothing has to separate two numbers if the second one begins with a sign or a dot. */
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
 * Returns the centre of a polygon's area, or undefined if it has no area. The centre of a bent room can be outside the
 * room.
 */
export function getPathCenterOfGravity(pathData: string): Point | undefined {
  let area = 0
  let sumX = 0
  let sumY = 0
  for (const { from, to } of edgesBetween(parseCorners(pathData))) {
    const edgeArea = to.x * from.y - from.x * to.y
    area += edgeArea
    sumX += (to.x + from.x) * edgeArea
    sumY += (to.y + from.y) * edgeArea
  }
  return area === 0 ? undefined : { x: sumX / (3 * area), y: sumY / (3 * area) }
}
