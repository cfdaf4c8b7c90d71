/** Converts points of a floor plan to SVG. In a floor plan, y points upwards; in SVG, it points downwards. */

import { lengthOf, type Point, rightAngle, roundToCentimetres } from '../organisation/geometry.ts'

const formatPoint = ({ x, y }: Point) => `${roundToCentimetres(x)} ${roundToCentimetres(-y)}`

/** Returns the path data of a line through all points. */
export const linePath = (points: readonly Point[]) => `M${points.map(formatPoint).join('L')}`

export const polygonPath = (corners: readonly Point[]) => `${linePath(corners)}Z`

/** Returns the path data of the arc on which the edge of a door moves from one point to another around its hinge. */
export function doorSwingPath(hinge: Point, start: Point, end: Point) {
  const radius = roundToCentimetres(lengthOf(hinge, start))
  const isCounterClockwise = (start.x - hinge.x) * (end.y - hinge.y) > (start.y - hinge.y) * (end.x - hinge.x)
  const sweepFlag = isCounterClockwise ? 0 : 1
  return `M${formatPoint(start)}A${radius} ${radius} 0 0 ${sweepFlag} ${formatPoint(end)}`
}

/** Returns the value of a `transform` attribute that moves a symbol to its centre and rotates it there. */
export function symbolTransform(center: Point, rotation: number) {
  const { cosine, sine } = rightAngle(rotation)
  const position = `${roundToCentimetres(center.x)},${roundToCentimetres(-center.y)}`
  return `matrix(${cosine},${-sine || 0},${sine},${cosine},${position})`
}
