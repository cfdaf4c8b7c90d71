import type { CanvasTexture, Mesh, MeshBasicMaterial } from 'three'
import { expect, test } from 'vitest'
import { makeCircleNumber, makeComponentTextPlane, makeTextPlane } from './labels.ts'

const canvasOf = (label: Mesh) =>
  ((label.material as MeshBasicMaterial).map as CanvasTexture).image as HTMLCanvasElement

test('the number of lines decides the height of a text label', () => {
  expect(canvasOf(makeTextPlane(['Room'])).height).toBe(72)
  expect(canvasOf(makeTextPlane(['Room', 'Room', 'Room'])).height).toBe(152)
  expect(canvasOf(makeTextPlane([])).width).toBe(32)
  expect(canvasOf(makeComponentTextPlane(['A', 'B', 'C'])).height).toBe(132)
})

test('circles are wider for long numbers', () => {
  const shortNumber = canvasOf(makeCircleNumber('1', '#000000'))
  const longNumber = canvasOf(makeCircleNumber('1234', '#000000'))
  expect([shortNumber.height, longNumber.height]).toEqual([144, 144])
  expect(longNumber.width).toBeGreaterThan(shortNumber.width)
})
