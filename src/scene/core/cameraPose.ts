/** Calculates camera positions from which a box fills the view. The z axis points up. */
import type { Vector3Like } from 'three'

export interface BoxLike {
  min: Vector3Like
  max: Vector3Like
}

export interface Size {
  width: number
  height: number
}

/** The free space on each side of the box: a share of the box's size, or a length in metres. */
export interface Margin {
  amount: number
  unit: 'fraction' | 'metres'
  /**
   * Pixels to keep free at the bottom of the view, for buttons that cover it. Only `calculateDiagonalPose` uses this.
   */
  bottomPixels?: number | undefined
}

export interface CameraPose {
  position: Vector3Like
  target: Vector3Like
}

/** The sides of an orthographic camera's view, relative to the camera. */
export interface Frustum {
  left: number
  right: number
  top: number
  bottom: number
}

/** Returns null if the box or the view has no size, such as an empty box or an element without a layout. */
function measured(box: BoxLike, view: Size) {
  const width = box.max.x - box.min.x
  const height = box.max.y - box.min.y
  const aspect = view.width / view.height
  if (!(width >= 0 && height >= 0 && width + height > 0 && aspect > 0 && aspect < Infinity)) return null
  const centre = { x: box.min.x + width / 2, y: box.min.y + height / 2, z: (box.min.z + box.max.z) / 2 }
  return { width, height, aspect, centre }
}

const padded = (extent: number, { amount, unit }: Margin) => extent + 2 * amount * (unit === 'fraction' ? extent : 1)

/** Places a perspective camera straight above the box, so that the box fills the view. `fieldOfView` is in radians. */
export function calculatePoseFromAbove(
  box: BoxLike,
  view: Size,
  fieldOfView: number,
  margin: Margin,
): CameraPose | null {
  const size = measured(box, view)
  if (!size) return null
  const { width, height, aspect, centre } = size
  const slope = Math.tan(fieldOfView / 2)
  const distance =
    aspect * height > width ? padded(height, margin) / 2 / slope : padded(width, margin) / 2 / (slope * aspect)
  return { position: { ...centre, z: box.max.z + distance }, target: centre }
}

/**
 * Places an orthographic camera straight above the box. With `squareByHeight`, a square box always fills the view's
 * height: in a narrower view, its sides are cut off.
 */
export function calculateOrthographicPose(
  box: BoxLike,
  view: Size,
  margin: Margin,
  squareByHeight = false,
): (CameraPose & { frustum: Frustum }) | null {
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

/** Adapts the width of the frustum to a resized view. The visible height and the centre stay the same. */
export function fitFrustumToView({ left, right, top, bottom }: Frustum, view: Size): Frustum {
  const middle = (left + right) / 2
  const half = ((top - bottom) * view.width) / view.height / 2
  const hasSize = Number.isFinite(half) && half > 0
  return hasSize ? { left: middle - half, right: middle + half, top, bottom } : { left, right, top, bottom }
}

/**
 * Places a perspective camera diagonally above the box, as close as possible with the whole box in view. `azimuth` is
 * the direction from which the camera looks, 0 is from the south; `polar` is the angle between its line of sight and
 * the vertical. All angles are in radians.
 */
export function calculateDiagonalPose(
  box: BoxLike,
  view: Size,
  fieldOfView: number,
  margin: Margin,
  { azimuth, polar }: { azimuth: number; polar: number },
): CameraPose | null {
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
  const along = (axis: Vector3Like) => corners.map(corner => dot(corner, axis))

  // Fit the width and the height of the view separately, then use the larger distance.
  const [rights, ups, backs] = [along(right), along(up), along(back)]
  const slopeDown = slopeUp * Math.max(1 - (2 * (margin.bottomPixels ?? 0)) / view.height, 0)
  const across = fitAlongAxis(rights, backs, slopeRight, slopeRight)
  const upright = fitAlongAxis(ups, backs, slopeUp, slopeDown)
  const share = 1 + 2 * (margin.unit === 'fraction' ? margin.amount : 0)
  const room = margin.unit === 'metres' ? margin.amount : 0
  const depth = dot(size.centre, back)
  const distance = Math.max(
    (across.distance - depth) * share + room / slopeRight,
    (upright.distance - depth) * share + room / slopeUp,
  )
  const target = sum([right, across.middle], [up, upright.middle], [back, depth])
  return { target, position: sum([target, 1], [back, distance]) }
}

/**
 * Finds the camera position from which the outermost corners touch both edges of the view, along one of its axes.
 * `points` and `backs` are the coordinates of the corners along this axis and along `back`, the direction from the
 * target to the camera. `middle` and `distance` are those of the camera. The slopes are those of the two edges.
 */
function fitAlongAxis(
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

const dot = (a: Vector3Like, b: Vector3Like) => a.x * b.x + a.y * b.y + a.z * b.z

function sum(...parts: [Vector3Like, number][]): Vector3Like {
  const total = { x: 0, y: 0, z: 0 }
  for (const [point, times] of parts) {
    total.x += point.x * times
    total.y += point.y * times
    total.z += point.z * times
  }
  return total
}

function cornersOf({ min, max }: BoxLike): Vector3Like[] {
  return [min.x, max.x].flatMap(x => [min.y, max.y].flatMap(y => [min.z, max.z].map(z => ({ x, y, z }))))
}
