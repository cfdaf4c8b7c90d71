/** Calculates the camera poses in which a box fills the view. The z axis points up. */

import { Euler, Quaternion, Vector3, type Vector3Like } from 'three'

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
   * Pixels to keep free at the bottom of the view, for buttons that cover it. Only `calculateTiltedPose` uses this.
   */
  freePixelsAtBottom?: number | undefined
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
 * Places an orthographic camera straight above the box. With `fitsSquaresByHeight`, a square box always fills the
 * view's height: in a narrower view, its sides are cut off.
 */
export function calculateOrthographicPose(
  box: BoxLike,
  view: Size,
  margin: Margin,
  fitsSquaresByHeight = false,
): (CameraPose & { frustum: Frustum }) | null {
  const dimensions = dimensionsOf(box, view)
  if (!dimensions) return null
  const { width, height, centre, aspect } = dimensions
  const isSquare = width === height
  const isLimitedByHeight = aspect * height > width || (isSquare && fitsSquaresByHeight)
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

/** The direction from which a camera looks at a box. Both angles are in radians. */
export interface ViewDirection {
  /** The compass direction: 0 is from the south. */
  azimuth: number
  /** The angle between the camera's line of sight and the vertical: 0 is from straight above. */
  polar: number
}

/**
 * Places a perspective camera as close to the box as possible, so that the whole box is in view from this direction.
 */
export function calculateTiltedPose(
  box: BoxLike,
  view: Size,
  fieldOfView: number,
  margin: Margin,
  { azimuth, polar }: ViewDirection,
): CameraPose | null {
  const dimensions = dimensionsOf(box, view)
  if (!dimensions) return null
  const cameraRotation = new Quaternion().setFromEuler(new Euler(polar, 0, azimuth, 'ZXY'))
  const worldToCamera = cameraRotation.clone().invert()
  const corners = cornersOf(box).map(corner => corner.applyQuaternion(worldToCamera))
  const centre = new Vector3().copy(dimensions.centre).applyQuaternion(worldToCamera)
  const { position, target } = fitPointsIntoView(corners, centre, edgeSlopesOf(view, fieldOfView, margin), margin)
  return { position: position.applyQuaternion(cameraRotation), target: target.applyQuaternion(cameraRotation) }
}

function cornersOf({ min, max }: BoxLike): Vector3[] {
  const corners: Vector3[] = []
  for (const x of [min.x, max.x]) {
    for (const y of [min.y, max.y]) corners.push(new Vector3(x, y, min.z), new Vector3(x, y, max.z))
  }
  return corners
}

/** How far the edges of the view are from its centre, in metres for each metre of distance from the camera. */
interface EdgeSlopes {
  top: number
  bottom: number
  leftAndRight: number
}

function edgeSlopesOf(view: Size, fieldOfView: number, { freePixelsAtBottom = 0 }: Margin): EdgeSlopes {
  const top = Math.tan(fieldOfView / 2)
  const usableFraction = Math.max(1 - freePixelsAtBottom / (view.height / 2), 0)
  return { top, bottom: top * usableFraction, leftAndRight: (top * view.width) / view.height }
}

/**
 * Returns the closest position from which the camera sees all points with the margin, and a target in the middle of the
 * view. The target has the same z coordinate as `centre`. All coordinates are along the camera's axes: x points to the
 * right, y up, and z from the target to the camera.
 */
function fitPointsIntoView(
  points: readonly Vector3[],
  centre: Vector3,
  edgeSlopes: EdgeSlopes,
  margin: Margin,
): { position: Vector3; target: Vector3 } {
  const cameraForWidth = findClosestCamera(points, 'x', edgeSlopes.leftAndRight, edgeSlopes.leftAndRight)
  const cameraForHeight = findClosestCamera(points, 'y', edgeSlopes.top, edgeSlopes.bottom)
  const distanceForWidth = addMarginToDistance(cameraForWidth.z - centre.z, margin, edgeSlopes.leftAndRight)
  const distanceForHeight = addMarginToDistance(cameraForHeight.z - centre.z, margin, edgeSlopes.top)
  const distance = Math.max(distanceForWidth, distanceForHeight)
  const target = new Vector3(cameraForWidth.offset, cameraForHeight.offset, centre.z)
  const position = target.clone().setZ(centre.z + distance)
  return { position, target }
}

/**
 * Finds the closest camera position from which all points are between two opposite edges of the view: its `offset`
 * along `axis`, and its z coordinate. Seen from the side, the edges are two lines that touch the outermost points and
 * meet at the camera.
 */
function findClosestCamera(
  points: readonly Vector3[],
  axis: 'x' | 'y',
  upperSlope: number,
  lowerSlope: number,
): { offset: number; z: number } {
  const upperEdgeAtZ0 = Math.max(...points.map(point => point[axis] + upperSlope * point.z))
  const lowerEdgeAtZ0 = Math.min(...points.map(point => point[axis] - lowerSlope * point.z))
  const zWhereEdgesMeet = (upperEdgeAtZ0 - lowerEdgeAtZ0) / (upperSlope + lowerSlope)
  const offsetWhereEdgesMeet = upperEdgeAtZ0 - upperSlope * zWhereEdgesMeet
  return { offset: offsetWhereEdgesMeet, z: zWhereEdgesMeet }
}

function addMarginToDistance(distance: number, { amount, unit }: Margin, slope: number): number {
  return unit === 'fraction' ? distance * (1 + 2 * amount) : distance + amount / slope
}
