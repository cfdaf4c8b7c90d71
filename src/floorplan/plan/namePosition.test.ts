/*
 * Checks where a room's name is placed and how wide it may be, on path outlines small enough to
 * work out by hand.
 */
import { expect, test } from 'vitest'
import { availableWidthAt, findNamePosition } from './namePosition.ts'

// The L's centre of gravity, (2.2, 2.2), lies outside it, so this row exercises the search, which
// stops near the optimum.
test.each([
  ['in the centre of a room', 'M0 0L8 0L8 6L0 6L0 0', [4, 3]],
  ['in the centre of a room with horizontal and vertical lines', 'M10.5 20H35.5V40H10.5Z', [23, 30]],
  ['at the widest part of an L-shaped room', 'M0 0L6 0L6 2L2 2L2 6L0 6L0 0', [1.1, 1.1]],
  ['in the centre of an outline that is drawn twice', 'M0 0L2 0L2 2L0 2L0 0L2 0L2 2L0 2', [1, 1]],
  ['nowhere in a line', 'M0 0L2 0L0 0', undefined],
])('places a name %s', (_position, outline, expectedPosition) => {
  // Without a position, both sides stay undefined and match; otherwise each coordinate may differ
  // by less than 0.05.
  const position = findNamePosition(outline)
  expect(position && [position.x, position.y]).toEqual(expectedPosition?.map(value => expect.closeTo(value, 1)))
})

// In the shaft, 0.4 minus both margins is negative, so half the width, 0.2, wins.
test.each([
  ['the distance between the walls beside it', 'M0 0L4 0L4 2L0 2L0 0', { x: 2, y: 1 }, 3.5],
  ['twice the distance to the nearer wall', 'M0 0L4 0L4 2L0 2L0 0', { x: 1, y: 1 }, 1.5],
  ['the distance to a slanting wall at its own height', 'M0 0L4 0L0 4L0 0', { x: 1, y: 1 }, 1.5],
  ['half of a narrow shaft', 'M0 0L0.4 0L0.4 2L0 2L0 0', { x: 0.2, y: 1 }, 0.2],
])('a name can be as wide as %s', (_width, outline, position, expectedWidth) => {
  expect(availableWidthAt(position, outline)).toBeCloseTo(expectedWidth)
})
