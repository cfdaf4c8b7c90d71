import { expect, test } from 'vitest'
import { clampOffset, endOffset } from './rowOffset.ts'

test.each([
  // width of the strip, width of the row, end offset, offset after a drag, clamped offset
  [300, 200, 0, 40, 0],
  [300, 200, 0, -40, 0],
  [300, 500, -200, 30, 0],
  [300, 500, -200, -120, -120],
  [300, 500, -200, -260, -200],
])(
  'in a strip of %i pixels, a row of %i has the end offset %i, and the offset %i is clamped to %i',
  (strip, row, end, dragged, clamped) => {
    expect(endOffset({ strip, row })).toBe(end)
    expect(clampOffset(dragged, { strip, row })).toBe(clamped)
  },
)
