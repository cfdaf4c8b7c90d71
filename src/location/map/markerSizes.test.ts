import { expect, test } from 'vitest'
import { iconScaleFor, typicalSpacing } from './markerSizes.ts'

const pointsInRow = (...xs: number[]) => xs.map(x => ({ x, y: 5 }))

test.each([
  ['a single marker', pointsInRow(7), 48],
  ['two markers with enough space', pointsInRow(0, 48), 48],
  ['two close markers', pointsInRow(40, 0), 32],
  ['two very close markers', pointsInRow(0, 23), 20],
  ['two markers at the same point, which no size could separate', pointsInRow(7, 7), 48],
  ['a close pair and one separate marker', pointsInRow(0, 5, 65), 20],
  ['a close pair and two separate markers', pointsInRow(0, 5, 65, 125), 48],
  ['many markers at the same point and a pair', pointsInRow(0, 0, 0, 0, 100, 140), 32],
  [
    'markers whose nearest neighbour is above or below, with others between them from left to right',
    [0, 1, 2, 3, 4, 5].map(x => ({ x, y: x % 2 ? 40 * x : -40 * x })),
    48,
  ],
])('chooses the size of %s', (_, points, size) => {
  expect(Math.round(48 * iconScaleFor(typicalSpacing(points), 48))).toBe(size)
})
