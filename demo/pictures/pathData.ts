/** SVG path data from the plan's points: two decimals, and y turned downwards as on a screen. */
import { type Point, toCentimetre } from '../organisation/geometry.ts'

export const place = ({ x, y }: Point) => `${toCentimetre(x)} ${toCentimetre(-y)}`

/** A line through the points, each named on its own. */
export const line = (points: readonly Point[]) => `M${points.map(place).join('L')}`

export const shape = (corners: readonly Point[]) => `${line(corners)}Z`

/** An arc from one point to another, of the radius and around the side that make it the swing of a door. */
export function swing(hinge: Point, from: Point, to: Point) {
  const radius = toCentimetre(Math.hypot(from.x - hinge.x, from.y - hinge.y))
  const turnsLeft = (from.x - hinge.x) * (to.y - hinge.y) > (from.y - hinge.y) * (to.x - hinge.x)
  return `M${place(from)}A${radius} ${radius} 0 0 ${turnsLeft ? 0 : 1} ${place(to)}`
}

/** The matrix that puts what is drawn around its middle at a place, turned by a multiple of 90 degrees. */
export function placement({ x, y }: Point, turn: number) {
  const [cosine, sine] = directionOf(turn)
  return `matrix(${cosine},${-sine || 0},${sine},${cosine},${toCentimetre(x)},${toCentimetre(-y)})`
}

/** The same for points. */
export function placed(points: readonly Point[], at: Point, turn: number): Point[] {
  const [cosine, sine] = directionOf(turn)
  return points.map(({ x, y }) => ({ x: at.x + x * cosine - y * sine, y: at.y + x * sine + y * cosine }))
}

function directionOf(turn: number): [cosine: number, sine: number] {
  const angle = (turn * Math.PI) / 180
  return [Math.round(Math.cos(angle)) || 0, Math.round(Math.sin(angle)) || 0]
}
