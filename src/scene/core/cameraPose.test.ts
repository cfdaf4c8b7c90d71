import type { Vector3Like } from 'three'
import { expect, test } from 'vitest'
import {
  type BoxLike,
  calculateOrthographicPose,
  calculatePoseFromAbove,
  calculateTiltedPose,
  fitFrustumToView,
  type Margin,
} from './cameraPose.ts'

const boxOf = (width: number, height: number, depth = 3): BoxLike => ({
  min: { x: 0, y: 0, z: 0 },
  max: { x: width, y: height, z: depth },
})
const fraction = (amount: number): Margin => ({ amount, unit: 'fraction' })
const metres = (amount: number): Margin => ({ amount, unit: 'metres' })
const landscape = { width: 800, height: 600 }
const portrait = { width: 400, height: 800 }
const toRadians = (degrees: number) => (degrees * Math.PI) / 180
const rounded = (point: Vector3Like | undefined) =>
  point && [point.x, point.y, point.z].map(coordinate => Math.round(coordinate * 100) / 100)

test.each([
  ['limited by the width', boxOf(20, 10), landscape, 65, fraction(0.05), [10, 5, 15.95]],
  ['limited by the height', boxOf(10, 20), landscape, 75, fraction(0.05), [5, 10, 17.34]],
  ['with a margin in metres', boxOf(10, 20), landscape, 90, metres(1), [5, 10, 14]],
])('the pose of a camera above a box: %s', (_, box, view, angle, margin, position) => {
  const pose = calculatePoseFromAbove(box, view, toRadians(angle), margin)
  expect(rounded(pose?.position)).toEqual(position)
  expect(rounded(pose?.target)).toEqual([position[0], position[1], 1.5])
})

test.each([
  ['limited by the width', boxOf(20, 10), landscape, fraction(0.05), false, [11, 8.25]],
  ['with a wider margin', boxOf(20, 10), portrait, fraction(0.1), false, [12, 24]],
  ['a square box in a narrow view is entirely visible', boxOf(10, 10), portrait, fraction(0), false, [5, 10]],
  ['a square box fills the height with `fitsSquaresByHeight`', boxOf(10, 10), portrait, fraction(0), true, [2.5, 5]],
  ['with a margin in metres', boxOf(10, 20), landscape, metres(2), false, [16, 12]],
])('the frustum of an orthographic camera: %s', (_, box, view, margin, fitsSquaresByHeight, [right, top]) => {
  const pose = calculateOrthographicPose(box, view, margin, fitsSquaresByHeight)!
  expect(pose.frustum.right).toBeCloseTo(right!)
  expect(pose.frustum.top).toBeCloseTo(top!)
  expect([pose.frustum.left, pose.frustum.bottom]).toEqual([-pose.frustum.right, -pose.frustum.top])
  expect(pose.position).toEqual({ x: box.max.x / 2, y: box.max.y / 2, z: 30 })
})

test('returns null for a box or a view without a size', () => {
  const empty: BoxLike = {
    min: { x: Infinity, y: Infinity, z: Infinity },
    max: { x: -Infinity, y: -Infinity, z: -Infinity },
  }
  for (const [box, view] of [
    [empty, landscape],
    [boxOf(0, 0), landscape],
    [boxOf(20, 10), { width: 0, height: 0 }],
    [boxOf(20, 10), { width: 300, height: 0 }],
  ] as const) {
    expect(calculatePoseFromAbove(box, view, 1, fraction(0.05))).toBeNull()
    expect(calculateOrthographicPose(box, view, fraction(0.05))).toBeNull()
    expect(calculateTiltedPose(box, view, 1, fraction(0.05), { azimuth: 0, polar: 1 })).toBeNull()
  }
})

test('keeps the visible height when the view is resized', () => {
  const frustum = { left: -30, right: 30, top: 20, bottom: -20 }
  expect(fitFrustumToView(frustum, { width: 300, height: 400 })).toEqual({ ...frustum, left: -15, right: 15 })
  expect(fitFrustumToView(frustum, { width: 0, height: 400 })).toEqual(frustum)
})

test.each([0, 150])(
  'a tilted view shows the whole box as large as possible, and keeps %i pixels free at the bottom',
  freePixelsAtBottom => {
    const angle = toRadians(65)
    for (const view of [landscape, portrait]) {
      for (const [azimuth, polar] of [
        [0, 0.9],
        [0.6, 0.9],
        [-2, 0.3],
        [1, 1.4],
      ] as const) {
        const box = boxOf(40, 18, 4)
        const { position, target } = calculateTiltedPose(
          box,
          view,
          angle,
          { ...fraction(0), freePixelsAtBottom },
          { azimuth, polar },
        )!
        const viewFractions = cornersRelativeToCamera(box, position, target, azimuth, polar).map(
          ({ right, up, ahead }) => {
            const top = ahead * Math.tan(angle / 2)
            const bottom = top * (1 - (2 * freePixelsAtBottom) / view.height)
            return Math.max(Math.abs(right) / (top * (view.width / view.height)), up / top, -up / bottom)
          },
        )
        expect(Math.max(...viewFractions)).toBeLessThanOrEqual(1.000001)
        expect(Math.max(...viewFractions)).toBeGreaterThan(0.999)
      }
    }
  },
)

/** Returns the corners of the box relative to the camera: how far to the right, up and ahead they are. */
function cornersRelativeToCamera(
  box: BoxLike,
  position: Vector3Like,
  target: Vector3Like,
  azimuth: number,
  polar: number,
) {
  const distance = Math.hypot(target.x - position.x, target.y - position.y, target.z - position.z)
  const ahead = (['x', 'y', 'z'] as const).map(axis => (target[axis] - position[axis]) / distance)
  expect(ahead[2]).toBeCloseTo(-Math.cos(polar))
  const right = [Math.cos(azimuth), Math.sin(azimuth), 0]
  const up = [
    right[1]! * ahead[2]! - right[2]! * ahead[1]!,
    right[2]! * ahead[0]! - right[0]! * ahead[2]!,
    right[0]! * ahead[1]! - right[1]! * ahead[0]!,
  ]
  const distanceAlong = (axis: number[], corner: number[]) =>
    axis[0]! * (corner[0]! - position.x) + axis[1]! * (corner[1]! - position.y) + axis[2]! * (corner[2]! - position.z)
  const corners = [0, box.max.x].flatMap(x => [0, box.max.y].flatMap(y => [0, box.max.z].map(z => [x, y, z])))
  return corners.map(corner => ({
    right: distanceAlong(right, corner),
    up: distanceAlong(up, corner),
    ahead: distanceAlong(ahead, corner),
  }))
}
