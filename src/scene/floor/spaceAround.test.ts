import { expect, test } from 'vitest'
import { spaceAround } from './spaceAround.ts'

const none = { below: 0, above: 0 }

test.each([
  ['a wide floor', { x: 100, y: 80 }, { width: 400, height: 400 }],
  ['a high floor', { x: 20, y: 100 }, { width: 800, height: 400 }],
  ['one that only becomes too high with the space', { x: 40, y: 38 }, { width: 400, height: 400 }],
  ['one with height to spare', { x: 100, y: 50 }, { width: 360, height: 300 }],
])('%s leaves the pixels below free, and above it what else is left', (_which, box, view) => {
  const { below, above } = spaceAround(box, view, 72)
  const pixelsPerMetre = Math.min(view.width / box.x, view.height / (box.y + below + above)) / 1.1
  expect(below * pixelsPerMetre).toBeCloseTo(72)
  expect((box.y + below + above) * pixelsPerMetre).toBeCloseTo(view.height / 1.1)
})

test('a floor with enough room below it stays in the middle', () => {
  expect(spaceAround({ x: 100, y: 20 }, { width: 400, height: 800 }, 72)).toEqual(none)
})

test('a view that is lower than the space, or has no size, asks for no impossible one', () => {
  expect(spaceAround({ x: 0, y: 10 }, { width: 400, height: 50 }, 72)).toEqual(none)
  expect(spaceAround({ x: 10, y: 10 }, { width: 0, height: 0 }, 72)).toEqual(none)
})
