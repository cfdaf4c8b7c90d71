/** Where a camera stands and how much it sees, so that a box fills the view. Up is z. */

export interface Point {
  x: number
  y: number
  z: number
}

export interface Box {
  min: Point
  max: Point
}

export interface Size {
  width: number
  height: number
}

/** The room to spare on each side of the box: a share of what is fitted, or a length. */
export interface Margin {
  amount: number
  of: 'share' | 'length'
  /** Who looks from the side leaves so many pixels free at the view's lower edge, for what lies over it there. */
  below?: number | undefined
}

export interface Place {
  position: Point
  target: Point
}

/** The sides of what a camera sees that looks straight down, from its own place. */
export interface Frustum {
  left: number
  right: number
  top: number
  bottom: number
}

/** Null for what has no size: an empty box, a single point, a view that isn't laid out yet. */
function measured(box: Box, view: Size) {
  const width = box.max.x - box.min.x
  const height = box.max.y - box.min.y
  const aspect = view.width / view.height
  if (!(width >= 0 && height >= 0 && width + height > 0 && aspect > 0 && aspect < Infinity)) return null
  const centre = { x: box.min.x + width / 2, y: box.min.y + height / 2, z: (box.min.z + box.max.z) / 2 }
  return { width, height, aspect, centre }
}

const padded = (extent: number, { amount, of }: Margin) => extent + 2 * amount * (of === 'share' ? extent : 1)

/** Straight above the box, at the distance from which its limiting side fills the view. The angle is in radians. */
export function fitFromAbove(box: Box, view: Size, fieldOfView: number, margin: Margin): Place | null {
  const size = measured(box, view)
  if (!size) return null
  const { width, height, aspect, centre } = size
  const slope = Math.tan(fieldOfView / 2)
  const distance =
    aspect * height > width ? padded(height, margin) / 2 / slope : padded(width, margin) / 2 / (slope * aspect)
  return { position: { ...centre, z: box.max.z + distance }, target: centre }
}

/** `squareByHeight`: a box as wide as it is high fills the view's height, also where the view is narrower. */
export function fitFlat(
  box: Box,
  view: Size,
  margin: Margin,
  squareByHeight = false,
): (Place & { frustum: Frustum }) | null {
  const size = measured(box, view)
  if (!size) return null
  const { width, height, aspect, centre } = size
  const byHeight = aspect * height > width || (squareByHeight && width === height)
  const halfHeight = byHeight ? padded(height, margin) / 2 : padded(width, margin) / 2 / aspect
  const halfWidth = halfHeight * aspect
  return {
    position: { ...centre, z: 30 },
    target: { ...centre, z: 0 },
    frustum: { left: -halfWidth, right: halfWidth, top: halfHeight, bottom: -halfHeight },
  }
}

/** Another size of the view keeps the height that is seen, and the middle. */
export function widenTo({ left, right, top, bottom }: Frustum, view: Size): Frustum {
  const middle = (left + right) / 2
  const half = ((top - bottom) * view.width) / view.height / 2
  const hasSize = Number.isFinite(half) && half > 0
  return hasSize ? { left: middle - half, right: middle + half, top, bottom } : { left, right, top, bottom }
}

/**
 * From the side and above, with the whole box in sight. `azimuth` turns the camera about the box, 0 is from the south;
 * `polar` is its angle from straight above.
 */
export function fitFromSide(
  box: Box,
  view: Size,
  fieldOfView: number,
  margin: Margin,
  { azimuth, polar }: { azimuth: number; polar: number },
): Place | null {
  const size = measured(box, view)
  if (!size) return null
  const back = {
    x: Math.sin(polar) * Math.sin(azimuth),
    y: -Math.sin(polar) * Math.cos(azimuth),
    z: Math.cos(polar),
  }
  const right = { x: Math.cos(azimuth), y: Math.sin(azimuth), z: 0 }
  const up = {
    x: -Math.cos(polar) * Math.sin(azimuth),
    y: Math.cos(polar) * Math.cos(azimuth),
    z: Math.sin(polar),
  }
  const slopeUp = Math.tan(fieldOfView / 2)
  const slopeRight = slopeUp * size.aspect
  const corners = cornersOf(box)
  const along = (axis: Point) => corners.map(corner => dot(corner, axis))

  // Each corner asks for a least distance on its side of the view. The middle of the view lies where the two sides meet.
  const [rights, ups, backs] = [along(right), along(up), along(back)]
  const slopeDown = slopeUp * Math.max(1 - (2 * (margin.below ?? 0)) / view.height, 0)
  const across = between(rights, backs, slopeRight, slopeRight)
  const upright = between(ups, backs, slopeUp, slopeDown)
  const share = 1 + 2 * (margin.of === 'share' ? margin.amount : 0)
  const room = margin.of === 'length' ? margin.amount : 0
  const depth = dot(size.centre, back)
  const distance = Math.max(
    (across.distance - depth) * share + room / slopeRight,
    (upright.distance - depth) * share + room / slopeUp,
  )
  const target = sum([right, across.middle], [up, upright.middle], [back, depth])
  return { target, position: sum([target, 1], [back, distance]) }
}

/** Where a camera that looks along `-back` stands on the axis, and how far back, to see all points within the slopes. */
function between(
  points: number[],
  backs: number[],
  slopeUp: number,
  slopeDown: number,
): { middle: number; distance: number } {
  const highest = Math.max(...points.map((point, index) => point + slopeUp * backs[index]!))
  const lowest = Math.min(...points.map((point, index) => point - slopeDown * backs[index]!))
  const distance = (highest - lowest) / (slopeUp + slopeDown)
  return { middle: highest - slopeUp * distance, distance }
}

const dot = (a: Point, b: Point) => a.x * b.x + a.y * b.y + a.z * b.z

function sum(...parts: [Point, number][]): Point {
  const total = { x: 0, y: 0, z: 0 }
  for (const [point, times] of parts) {
    total.x += point.x * times
    total.y += point.y * times
    total.z += point.z * times
  }
  return total
}

function cornersOf({ min, max }: Box): Point[] {
  return [min.x, max.x].flatMap(x => [min.y, max.y].flatMap(y => [min.z, max.z].map(z => ({ x, y, z }))))
}
