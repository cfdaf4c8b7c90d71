import { expect, test } from 'vitest'
import { type Box, boxAround, nearestTo, pathOf, scaleFor } from './outlineGeometry.ts'

const square = (from: number, to: number) => ({
  coords: [
    { x: from, y: from },
    { x: to, y: from },
    { x: to, y: to },
    { x: from, y: to },
  ],
})

test('a plan is drawn with its top up and its holes cut out', () => {
  expect(pathOf(square(0, 4), [square(1, 2)])).toBe('M0 0L4 0L4 -4L0 -4ZM1 -1L2 -1L2 -2L1 -2Z')
  expect(boxAround(square(1, 4).coords)).toEqual({ left: 1, top: -4, width: 3, height: 3 })
  expect(boxAround([])).toEqual({ left: 0, top: 0, width: 0, height: 0 })
})

const box = (width: number, height: number): Box => ({ left: 0, top: 0, width, height })
const rooms = (...sides: number[]) => sides.map(side => box(side, 9))

test.each([
  ['fits the frame where its rooms are large enough', box(20, 10), rooms(4, 5), 20],
  ['grows until most of its rooms can be tapped', box(100, 50), rooms(0.1, 4, 5), 11],
  ['is shown whole where it almost fits', box(40, 20), rooms(4), 10],
  ['stays drawable with a room of no size', box(100, 50), rooms(0), 60],
  ['stays drawable without rooms', box(2, 2), [], 60],
])('a plan %s', (_case, plan, sizes, scale) => {
  expect(scaleFor(plan, sizes, { width: 400, height: 400 })).toBe(scale)
})

test('a tap means the nearest of the places within reach', () => {
  const places = [0, 3, 4].map(x => ({ x, y: 0 }))
  expect(nearestTo({ x: 3.4, y: 0 }, places, 1)).toBe(places[1])
  expect(nearestTo({ x: 1.5, y: 0 }, places, 1)).toBeUndefined()
})
