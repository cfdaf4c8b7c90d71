import { expect, test } from 'vitest'
import { endOffset, nearestOffset } from './rowOffset.ts'

test.each([
  // strip, row, offset at the row's end, offset of the drag's end, where the row comes to rest
  [300, 200, 0, 40, 0],
  [300, 200, 0, -40, 0],
  [300, 500, -200, 30, 0],
  [300, 500, -200, -120, -120],
  [300, 500, -200, -260, -200],
])(
  'in a strip of %i a row of %i ends at %i, and dragged to %i it comes to rest at %i',
  (strip, row, end, from, rest) => {
    expect(endOffset({ strip, row })).toBe(end)
    expect(nearestOffset(from, { strip, row })).toBe(rest)
  },
)
