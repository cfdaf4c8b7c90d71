import { expect, test } from 'vitest'
import { markerSizes } from './markerSizes.ts'

test.each<[string, [x: number, y: number][], number[]]>([
  ['alone', [[5, 5]], [48]],
  [
    'with room for both',
    [
      [0, 0],
      [48, 0],
    ],
    [48, 48],
  ],
  [
    'close',
    [
      [0, 0],
      [40, 10],
    ],
    [32, 32],
  ],
  [
    'closer, over the edge of a cell',
    [
      [47, 47],
      [49, 70],
    ],
    [20, 20],
  ],
  [
    'in one place',
    [
      [10, 10],
      [10, 10],
    ],
    [20, 20],
  ],
  [
    'a pair beside a single one',
    [
      [0, 0],
      [5, 0],
      [60, 0],
    ],
    [20, 20, 48],
  ],
  [
    'left of the view',
    [
      [-3, 4],
      [-40, 4],
    ],
    [32, 32],
  ],
])('markers %s', (_, places, sizes) => {
  const found = markerSizes(
    places.map(([x, y]) => ({ x, y })),
    48,
  )
  expect(found.map(part => Math.round(part * 48))).toEqual(sizes)
})
