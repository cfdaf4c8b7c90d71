/*
 * Checks the padding by its effect at the resulting scale: the buttons get exactly their 72
 * pixels, and the padded floor fills the height of the view within its margins. Where no padding
 * is due, both values must be 0.
 */
import { expect, test } from 'vitest'
import { calculateFloorPadding } from './floorPadding.ts'

const noPadding = { below: 0, above: 0 }
const buttonsHeight = 72

test.each([
  ['a wide floor', { width: 100, height: 80 }, { width: 400, height: 400 }],
  ['a high floor', { width: 20, height: 100 }, { width: 800, height: 400 }],
  ['a floor that is only too high with the padding', { width: 40, height: 38 }, { width: 400, height: 400 }],
  ['a floor with some free space', { width: 100, height: 50 }, { width: 360, height: 300 }],
])('keeps the space for the buttons free below %s, and adds the remaining space above it', (_, floor, view) => {
  const { below, above } = calculateFloorPadding(floor, view, buttonsHeight)
  const pixelsPerMetre = Math.min(view.width / floor.width, view.height / (floor.height + below + above)) / 1.1
  expect(below * pixelsPerMetre).toBeCloseTo(buttonsHeight)
  expect((floor.height + below + above) * pixelsPerMetre).toBeCloseTo(view.height / 1.1)
})

test('adds nothing if there is enough free space below the floor', () => {
  expect(calculateFloorPadding({ width: 100, height: 20 }, { width: 400, height: 800 }, buttonsHeight)).toEqual(
    noPadding,
  )
})

test('adds nothing if the view is lower than the buttons or has no size', () => {
  // Within the margins, 45.5 of the 50 pixels remain, which is less than the 72 of the buttons.
  // The height left above them is negative, and so is the scale.
  expect(calculateFloorPadding({ width: 0, height: 10 }, { width: 400, height: 50 }, buttonsHeight)).toEqual(noPadding)
  expect(calculateFloorPadding({ width: 10, height: 10 }, { width: 0, height: 0 }, buttonsHeight)).toEqual(noPadding)
})
