import { expect, test } from 'vitest'
import { placeOfName } from './placeOfName.ts'

test.each([
  ['in the middle of a room', 'M0 0L8 0L8 6L0 6L0 0', [4, 3]],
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
