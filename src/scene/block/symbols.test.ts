/*
 * Checks how styled polygons become the coloured lines, fills and bounds of a symbol. Polygons are
 * written as compact tuples, which a helper converts to the records that the symbol code takes.
 */
import { expect, test } from 'vitest'
import { createSymbol, type Rgb } from './symbols.ts'

type Polygon = [style: string, ...points: [number, number][]]

/**
 * A colour that is missing here reaches the symbol code as undefined, so new colours in styles
 * need an entry.
 */
const colors: Record<string, Rgb> = { red: [1, 0, 0], blue: [0, 0, 1], '#000000': [0, 0, 0] }

const symbolOf = (...polygons: Polygon[]) =>
  createSymbol(
    polygons.map(([style, ...points]) => ({ style, coords: points.map(([x, y]) => ({ x, y })) })),
    color => colors[color]!,
  )

const square: [number, number][] = [
  [0, 0],
  [2, 0],
  [2, 1],
  [0, 1],
  [0, 0],
]

test('draws the lines and fills of a symbol as its style says, and measures all of its points', () => {
  // Three points that don't return to the start give two lines, not three. Each line stores both
  // of its ends, and each end has its own colour.
  const outlinedSymbol = symbolOf(['strokeColor:red;strokeWidth:0.5', [0, 0], [2, 0], [2, 1]])
  expect(outlinedSymbol.lines).toEqual({
    positions: [0, 0, 0, 2, 0, 0, 2, 0, 0, 2, 1, 0],
    colors: [1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0],
  })
  expect(outlinedSymbol.fills.positions).toEqual([])
  expect(outlinedSymbol.bounds).toEqual({ width: 2, height: 1, centre: { x: 1, y: 0.5 } })

  const filledSymbol = symbolOf(
    ['fillPattern:SOLID;fillFgColor:red', ...square],
    ['', [5, 5]],
    ['fillPattern:DOTS;fillFgColor:blue; strokeWidth:1', ...square],
  )
  // Every third number is a height. The later fill lies slightly higher, so the two don't share a
  // plane where they overlap.
  const heights = filledSymbol.fills.positions.filter((_, index) => index % 3 === 2)
  expect([...new Set(heights)]).toEqual([0, 0.001])
  expect(filledSymbol.fills.colors.slice(-3)).toEqual([0, 0, 1])
  expect(filledSymbol.lines.positions).toEqual([])
  // The lone point at (5, 5) draws nothing, but stretches the bounds from 2 by 1 to 5 by 5.
  expect(filledSymbol.bounds).toMatchObject({ width: 5, height: 5 })
})

// The number is the expected count of triangles. The third case encloses an area of 0.5 and still
// must stay empty, so checking for area alone isn't enough.
test.each<[string, [number, number][], number]>([
  [
    'fills a triangle',
    [
      [0, 0],
      [1, 0],
      [2, 2],
    ],
    1,
  ],
  [
    "doesn't fill a line that returns to its start",
    [
      [0, 0],
      [1, 1],
      [0, 0],
    ],
    0,
  ],
  [
    "doesn't fill three points in the form in which servers send lines",
    [
      [0, 0],
      [1, 0],
      [0, 1],
    ],
    0,
  ],
  [
    "doesn't fill two points",
    [
      [0, 0],
      [1, 1],
    ],
    0,
  ],
])('%s', (_, points, triangleCount) => {
  expect(symbolOf(['fillPattern:SOLID', ...points]).fills.positions.length).toBe(triangleCount * 9)
})
