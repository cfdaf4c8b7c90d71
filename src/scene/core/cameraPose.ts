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
 * Places an orthographic camera straight above the box. With `squareFillsHeight`, a square box always fills the view's
 * height: in a narrower view, its sides are cut off.
 */
export function calculateOrthographicPose(
  box: BoxLike,
  view: Size,
  margin: Margin,
  squareFillsHeight = false,
): (CameraPose & { frustum: Frustum }) | null {
  const dimensions = dimensionsOf(box, view)
  if (!dimensions) return null
  const { width, height, centre, aspect } = dimensions
  const isLimitedByHeight = aspect * height > width || (squareFillsHeight && width === height)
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
  const centre = toCameraCoordinates(dimensions.centre, axes)
  const slopes = edgeSlopesOf(view, fieldOfView, margin.bottomPixels)
  const { position, target } = fitPointsIntoView(corners, centre, slopes, margin)
  return { position: toWorldCoordinates(position, axes), target: toWorldCoordinates(target, axes) }
}

/** How far the edges of the view are from its centre, one metre in front of the camera. */
interface EdgeSlopes {
  top: number
  bottom: number
  side: number
}

function edgeSlopesOf(view: Size, fieldOfView: number, bottomPixels = 0): EdgeSlopes {
  const top = Math.tan(fieldOfView / 2)
  const usableFraction = Math.max(1 - bottomPixels / (view.height / 2), 0)
  return { top, bottom: top * usableFraction, side: (top * view.width) / view.height }
}

/** Returns the camera's position, and the point in the middle of its view that is as far back as the points' `centre`. */
function fitPointsIntoView(
  points: readonly CameraCoordinates[],
  centre: CameraCoordinates,
  slopes: EdgeSlopes,
  margin: Margin,
): Record<'position' | 'target', CameraCoordinates> {
  const widthFit = fitBetweenEdges(points, 'right', slopes.side, slopes.side)
  const heightFit = fitBetweenEdges(points, 'up', slopes.top, slopes.bottom)
  const distanceForWidth = addMarginToDistance(widthFit.back - centre.back, margin, slopes.side)
  const distanceForHeight = addMarginToDistance(heightFit.back - centre.back, margin, slopes.top)
  const distance = Math.max(distanceForWidth, distanceForHeight)
  const target = { right: widthFit.offset, up: heightFit.offset, back: centre.back }
  return { position: { ...target, back: centre.back + distance }, target }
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
 * `axis`, and its position on the `back` axis. Seen from the side, the edges are two lines that meet at the camera.
 */
function fitBetweenEdges(
  points: readonly CameraCoordinates[],
  axis: 'right' | 'up',
  upperSlope: number,
  lowerSlope: number,
): { offset: number; back: number } {
  const upperIntercepts = points.map(point => point[axis] + upperSlope * point.back)
  const lowerIntercepts = points.map(point => point[axis] - lowerSlope * point.back)
  const upperEdge = { slope: -upperSlope, intercept: Math.max(...upperIntercepts) }
  const lowerEdge = { slope: lowerSlope, intercept: Math.min(...lowerIntercepts) }
  return intersectionOf(upperEdge, lowerEdge)
}

/** A straight line: `offset = intercept + slope * back`. */
interface Line {
  slope: number
  intercept: number
}

function intersectionOf(a: Line, b: Line): { offset: number; back: number } {
  const back = (a.intercept - b.intercept) / (b.slope - a.slope)
  return { offset: a.intercept + a.slope * back, back }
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
