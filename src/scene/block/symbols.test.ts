import type { Vector2Like } from 'three'
import { expect, test } from 'vitest'
import { frameworkOf } from '../../core/framework.ts'
import { blockForm } from './blockForm.ts'
import { roomFloor, selectionRing } from './rooms.ts'
import {
  type DrawnComponent,
  mergeOutlines,
  mergeSymbols,
  modelPlacement,
  type Placement,
  placer,
  type Rgb,
  symbolOf,
} from './symbols.ts'

const form = blockForm(frameworkOf('1.30'))
const oldest = blockForm(frameworkOf('1.21'))
const colors: Record<string, Rgb> = { red: [1, 0, 0], blue: [0, 0, 1], '#000000': [0, 0, 0] }
const symbol = (...graphics: [style: string, ...coords: [number, number][]][]) =>
  symbolOf(
    graphics.map(([style, ...coords]) => ({ style, coords: coords.map(([x, y]) => ({ x, y })) })),
    color => colors[color]!,
  )
const square: [number, number][] = [
  [0, 0],
  [2, 0],
  [2, 1],
  [0, 1],
  [0, 0],
]
const at: Placement = {
  x: 0,
  y: 0,
  rotation: 0,
  scaleX: 1,
  scaleY: 1,
  flipX: false,
  flipY: false,
  transX: 0,
  transY: 0,
}
const rounded = (numbers: readonly number[]) => numbers.map(value => Number(value.toFixed(4)) || 0)

test('a symbol has the lines and fills that its style tells, and the box around all its points', () => {
  const lined = symbol(['strokeColor:red;strokeWidth:0.5', [0, 0], [2, 0], [2, 1]])
  expect(lined.lines).toEqual({
    positions: [0, 0, 0, 2, 0, 0, 2, 0, 0, 2, 1, 0],
    colors: [1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0],
  })
  expect(lined.fills.positions).toEqual([])
  expect(lined.outline).toEqual({ width: 2, height: 1, middle: { x: 1, y: 0.5 } })

  const filled = symbol(
    ['fillPattern:SOLID;fillFgColor:red', ...square],
    ['', [5, 5]],
    ['fillPattern:DOTS;fillFgColor:blue; strokeWidth:1', ...square],
  )
  const heights = filled.fills.positions.filter((_, index) => index % 3 === 2)
  expect([...new Set(heights)]).toEqual([0, 0.001])
  expect(filled.fills.colors.slice(-3)).toEqual([0, 0, 1])
  expect(filled.lines.positions).toEqual([])
  expect(filled.outline).toMatchObject({ width: 5, height: 5 })
})

test.each<[string, [number, number][], number]>([
  [
    'a triangle',
    [
      [0, 0],
      [1, 0],
      [2, 2],
    ],
    1,
  ],
  [
    'a line there and back',
    [
      [0, 0],
      [1, 1],
      [0, 0],
    ],
    0,
  ],
  [
    'a right-angled triangle in the form that servers send lines in',
    [
      [0, 0],
      [1, 0],
      [0, 1],
    ],
    0,
  ],
  [
    'two points',
    [
      [0, 0],
      [1, 1],
    ],
    0,
  ],
])('filled are only areas: %s', (_, coords, triangles) => {
  expect(symbol(['fillPattern:SOLID', ...coords]).fills.positions.length).toBe(triangles * 9)
})

test.each<[string, Partial<Placement>, [number, number], [number, number], [number, number]]>([
  ['turned', { rotation: 90, x: 10, y: 5 }, [1, 0], [10, 6], [10, 6]],
  ['turned, with an offset', { rotation: 90, x: 10, y: 5, transX: 1 }, [1, 0], [10, 5], [9, 6]],
  ['mirrored from front to back', { flipY: true }, [1, 2], [-1, 2], [1, -2]],
  ['mirrored from left to right and stretched', { flipX: true, scaleX: 2, scaleY: 3 }, [1, 2], [-2, 6], [-2, 6]],
])('a point of a symbol that is %s', (_, placement, [x, y], placed, placedAtFirst) => {
  const points = [form, oldest].map(form => placer({ ...at, ...placement }, form)({ x, y }))
  expect(points.map(point => rounded([point.x, point.y]))).toEqual([placed, placedAtFirst])
})

test("a model's offset is the floor's", () => {
  const matrix = modelPlacement({ ...at, rotation: 90, x: 10, y: 5, transX: 1, scaleX: 2 }, form)
  expect(rounded(matrix)).toEqual([0, 2, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 9, 5, 0.1, 1])
})

test('a floor has all lines, fills and hit areas in one, seen from above also where they are mirrored', () => {
  const desk = symbol(['fillPattern:SOLID;fillFgColor:red;strokeWidth:1', ...square])
  const flatLine = symbol(['strokeWidth:1', [0, 0], [0, 1]])
  const components: DrawnComponent[] = [
    { info: { ...at, id: 7, x: 10 }, symbol: desk },
    { info: { ...at, id: 8, flipX: true }, symbol: desk },
    { info: { ...at, id: 9 }, symbol: flatLine },
  ]
  const { lines, fills } = mergeSymbols(components, form)
  expect(lines.positions.length / 6).toBe(4 + 4 + 1)
  const facesUp = Array.from({ length: fills.positions.length / 9 }, (_, triangle) => {
    const [ax, ay, , bx, by, , cx, cy] = fills.positions.slice(triangle * 9) as [
      number,
      number,
      number,
      number,
      number,
      number,
      number,
      number,
    ]
    return (bx - ax) * (cy - ay) > (by - ay) * (cx - ax)
  })
  expect(facesUp).toEqual([true, true, true, true])

  const { ids, positions, locations } = mergeOutlines(components, form)
  expect(ids).toEqual([7, 7, 8, 8])
  expect(positions.length / 9).toBe(ids.length)
  expect([7, 8, 9].map(id => locations.get(id))).toEqual([
    { middleX: 11, middleY: 0.5, width: 2, height: 1 },
    { middleX: -1, middleY: 0.5, width: 2, height: 1 },
    undefined,
  ])
})

test('a room leaves its holes open', () => {
  const coordsOf = (from: number, to: number) => ({
    coords: [
      [from, from],
      [to, from],
      [to, to],
      [from, to],
      [from, from],
    ].map(([x, y]) => ({ x: x!, y: y! })),
  })
  const { positions } = roomFloor({ outline: coordsOf(0, 10), outlineHoles: [coordsOf(4, 6)] })
  let area = 0
  for (let at = 0; at < positions.length; at += 9) {
    const [ax, ay, , bx, by, , cx, cy] = positions.slice(at) as [
      number,
      number,
      number,
      number,
      number,
      number,
      number,
      number,
    ]
    area += ((bx - ax) * (cy - ay) - (by - ay) * (cx - ax)) / 2
  }
  expect(area).toBeCloseTo(96, 9)
})

test.each([
  ['1.30', 4, 2, [2, 1.9, 1, 0.95]],
  ['1.30', 0.4, undefined, [0.5, 0.475, 0.5, 0.475]],
  ['1.21', 10, 1, [5, 4.6, 0.5, 0.3]],
])('in %s, a ring around %s by %s is as wide as it was drawn there', (version, sizeX, sizeY, radii) => {
  const { outer, inner } = selectionRing({ x: 0, y: 0 }, sizeX, sizeY, blockForm(frameworkOf(version)).ringWidth)
  const reach = (edge: Vector2Like[], axis: 'x' | 'y') => Math.max(...edge.map(point => point[axis]))
  expect([reach(outer, 'x'), reach(inner, 'x'), reach(outer, 'y'), reach(inner, 'y')]).toEqual(
    radii.map(radius => expect.closeTo(radius)),
  )
})
