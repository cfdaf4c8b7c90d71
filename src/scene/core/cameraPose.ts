/** Calculates the camera poses in which a box fills the view. The z axis points up. */

import type { Vector3Like } from 'three'

export interface CameraPose {
  position: Vector3Like
  /** The point that the camera looks at. */
  target: Vector3Like
}

export interface BoxLike {
  min: Vector3Like
  max: Vector3Like
}

export interface Size {
  width: number
  height: number
}

/** The free space on each side of the box. */
export interface Margin {
  amount: number
  /** `fraction`: the amount is a fraction of the box's size. */
  unit: 'fraction' | 'metres'
  /**
   * Pixels to keep free at the bottom of the view, for buttons that cover it. Only `calculateDiagonalPose` uses this.
   */
  bottomPixels?: number | undefined
}

/** The sides of an orthographic camera's view, relative to the camera. */
export interface Frustum {
  left: number
  right: number
  top: number
  bottom: number
}

/** Returns null if the box or the view has no size, such as an empty box or an element without a layout. */
function dimensionsOf(box: BoxLike, view: Size) {
  const width = box.max.x - box.min.x
  const height = box.max.y - box.min.y
  const aspect = view.width / view.height
  const hasSize = width >= 0 && height >= 0 && width + height > 0 && aspect > 0 && aspect < Infinity
  if (!hasSize) return null
  const centre = { x: box.min.x + width / 2, y: box.min.y + height / 2, z: (box.min.z + box.max.z) / 2 }
  return { width, height, centre, aspect }
}

function addMargins(length: number, { amount, unit }: Margin): number {
  const margin = unit === 'fraction' ? amount * length : amount
  return length + 2 * margin
}

/** Places a perspective camera straight above the box, so that the box fills the view. `fieldOfView` is in radians. */
export function calculatePoseFromAbove(
  box: BoxLike,
  view: Size,
  fieldOfView: number,
  margin: Margin,
): CameraPose | null {
  const dimensions = dimensionsOf(box, view)
  if (!dimensions) return null
  const { width, height, centre, aspect } = dimensions
  const isLimitedByHeight = aspect * height > width
  const visibleHeight = isLimitedByHeight ? addMargins(height, margin) : addMargins(width, margin) / aspect
  const distance = visibleHeight / 2 / Math.tan(fieldOfView / 2)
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
  const dimensions = dimensionsOf(box, view)
  if (!dimensions) return null
  const { width, height, centre, aspect } = dimensions
  const isLimitedByHeight = aspect * height > width || (squareByHeight && width === height)
  const visibleHeight = isLimitedByHeight ? addMargins(height, margin) : addMargins(width, margin) / aspect
  const top = visibleHeight / 2
  const right = top * aspect
  return {
    position: { ...centre, z: 30 },
    target: { ...centre, z: 0 },
    frustum: { left: -right, right, top, bottom: -top },
  }
}

/** Adapts the width of the frustum to a resized view. The visible height and the centre stay the same. */
export function fitFrustumToView({ left, right, top, bottom }: Frustum, view: Size): Frustum {
  const width = ((top - bottom) * view.width) / view.height
  const hasSize = Number.isFinite(width) && width > 0
  if (!hasSize) return { left, right, top, bottom }
  const centre = (left + right) / 2
  return { left: centre - width / 2, right: centre + width / 2, top, bottom }
}

/** The direction of a view that is tilted. Both angles are in radians. */
export interface ViewDirection {
  /** The direction from which the camera looks: 0 is from the south. */
  azimuth: number
  /** The angle between the camera's line of sight and the vertical. */
  polar: number
}

/** Places a perspective camera diagonally above the box, as close as possible with the whole box in view. */
export function calculateDiagonalPose(
  box: BoxLike,
  view: Size,
  fieldOfView: number,
  margin: Margin,
  direction: ViewDirection,
): CameraPose | null {
  const dimensions = dimensionsOf(box, view)
  if (!dimensions) return null
  const axes = cameraAxesOf(direction)
  const corners = cornersOf(box).map(corner => toCameraCoordinates(corner, axes))
  const centreDepth = toCameraCoordinates(dimensions.centre, axes).back
  const slopes = edgeSlopesOf(view, fieldOfView, margin.bottomPixels)
  const widthFit = fitBetweenEdges(corners, 'right', slopes.side, slopes.side)
  const heightFit = fitBetweenEdges(corners, 'up', slopes.top, slopes.bottom)
  // One of the distances shows the whole width of the box, the other one its whole height: the larger one shows both.
  const distance = Math.max(
    addMarginToDistance(widthFit.depth - centreDepth, margin, slopes.side),
    addMarginToDistance(heightFit.depth - centreDepth, margin, slopes.top),
  )
  const target = { right: widthFit.offset, up: heightFit.offset, back: centreDepth }
  const position = { ...target, back: centreDepth + distance }
  return { target: toWorldCoordinates(target, axes), position: toWorldCoordinates(position, axes) }
}

/** Returns how far the edges of the view are from its centre, one metre in front of the camera. */
function edgeSlopesOf(view: Size, fieldOfView: number, bottomPixels = 0) {
  const top = Math.tan(fieldOfView / 2)
  const usableFraction = Math.max(1 - bottomPixels / (view.height / 2), 0)
  return { top, bottom: top * usableFraction, side: (top * view.width) / view.height }
}

/** The directions of a camera's axes in the world. `back` points from the target to the camera. */
type CameraAxes = Record<'right' | 'up' | 'back', Vector3Like>

/** The coordinates of a point along the axes of a camera. The origin is that of the world. */
type CameraCoordinates = Record<keyof CameraAxes, number>

function cameraAxesOf({ azimuth, polar }: ViewDirection): CameraAxes {
  const [sinAzimuth, cosAzimuth] = [Math.sin(azimuth), Math.cos(azimuth)]
  const [sinPolar, cosPolar] = [Math.sin(polar), Math.cos(polar)]
  return {
    right: { x: cosAzimuth, y: sinAzimuth, z: 0 },
    up: { x: -cosPolar * sinAzimuth, y: cosPolar * cosAzimuth, z: sinPolar },
    back: { x: sinPolar * sinAzimuth, y: -sinPolar * cosAzimuth, z: cosPolar },
  }
}

const dot = (a: Vector3Like, b: Vector3Like) => a.x * b.x + a.y * b.y + a.z * b.z

function toCameraCoordinates(point: Vector3Like, { right, up, back }: CameraAxes): CameraCoordinates {
  return { right: dot(point, right), up: dot(point, up), back: dot(point, back) }
}

function toWorldCoordinates({ right, up, back }: CameraCoordinates, axes: CameraAxes): Vector3Like {
  return {
    x: right * axes.right.x + up * axes.up.x + back * axes.back.x,
    y: right * axes.right.y + up * axes.up.y + back * axes.back.y,
    z: right * axes.right.z + up * axes.up.z + back * axes.back.z,
  }
}

/**
 * Finds the camera position from which the outermost points touch two opposite edges of the view: its `offset` along
 * `axis`, and its `depth` along the `back` axis.
 */
function fitBetweenEdges(
  points: readonly CameraCoordinates[],
  axis: 'right' | 'up',
  upperSlope: number,
  lowerSlope: number,
): { offset: number; depth: number } {
  const highest = Math.max(...points.map(point => point[axis] + upperSlope * point.back))
  const lowest = Math.min(...points.map(point => point[axis] - lowerSlope * point.back))
  const depth = (highest - lowest) / (upperSlope + lowerSlope)
  return { offset: highest - upperSlope * depth, depth }
}

function addMarginToDistance(distance: number, { amount, unit }: Margin, edgeSlope: number): number {
  return unit === 'fraction' ? distance * (1 + 2 * amount) : distance + amount / edgeSlope
}

function cornersOf({ min, max }: BoxLike): Vector3Like[] {
  const corners: Vector3Like[] = []
  for (const x of [min.x, max.x]) {
    for (const y of [min.y, max.y]) corners.push({ x, y, z: min.z }, { x, y, z: max.z })
  }
  return corners
}
