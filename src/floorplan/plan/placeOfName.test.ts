import { expect, test } from 'vitest'
import { placeOfName, widthAt } from './placeOfName.ts'

test.each([
  ['in the middle of a room', 'M0 0L8 0L8 6L0 6L0 0', [4, 3]],
  ['in the middle of a room whose outline names only what changes', 'M10.5 20H35.5V40H10.5Z', [23, 30]],
  ['within a bent room, where it is widest', 'M0 0L6 0L6 2L2 2L2 6L0 6L0 0', [1.1, 1.1]],
  [
    'in the middle of an outline that runs around twice and so encloses nothing',
    'M0 0L2 0L2 2L0 2L0 0L2 0L2 2L0 2',
    [1, 1],
  ],
  ['nowhere in a line', 'M0 0L2 0L0 0', undefined],
])('a name stands %s', (_where, outline, place) => {
  const found = placeOfName(outline)
  expect(found && [found.x, found.y]).toEqual(place?.map(value => expect.closeTo(value, 1)))
})

test.each([
  ['between the walls beside it', 'M0 0L4 0L4 2L0 2L0 0', { x: 2, y: 1 }, 3.5],
  ['as far as to the nearer one', 'M0 0L4 0L4 2L0 2L0 0', { x: 1, y: 1 }, 1.5],
  ['as far as a slanting one reaches there', 'M0 0L4 0L0 4L0 0', { x: 1, y: 1 }, 1.5],
  ['half of a shaft', 'M0 0L0.4 0L0.4 2L0 2L0 0', { x: 0.2, y: 1 }, 0.2],
])('a name can be as wide as the room is %s', (_how, outline, place, width) => {
  expect(widthAt(place, outline)).toBeCloseTo(width)
})
