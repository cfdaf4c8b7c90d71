import { expect, test } from 'vitest'
import { iconScaleFor, typicalSpacing } from './markerSizes.ts'

const row = (...xs: number[]) => xs.map(x => ({ x, y: 5 }))

test.each([
  ['a single one', row(7), 48],
  ['two with room for both', row(0, 48), 48],
  ['two that lie closer', row(40, 0), 32],
  ['two that lie closer still', row(0, 23), 20],
  ['two in one spot, which no size would part', row(7, 7), 48],
  ['a pair beside a single one', row(0, 5, 65), 20],
  ['a pair beside two single ones', row(0, 5, 65, 125), 48],
  ['many in one spot beside a pair', row(0, 0, 0, 0, 100, 140), 32],
  [
    'neighbours above each other, with others between them from left to right',
    [0, 1, 2, 3, 4, 5].map(x => ({ x, y: x % 2 ? 40 * x : -40 * x })),
    48,
  ],
])('the size of %s', (_, points, size) => {
  expect(Math.round(48 * iconScaleFor(typicalSpacing(points), 48))).toBe(size)
})
