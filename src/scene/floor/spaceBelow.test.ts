import { expect, test } from 'vitest'
import { spaceBelow } from './spaceBelow.ts'

test.each([
  ['a wide floor', { x: 100, y: 80 }, { width: 400, height: 400 }],
  ['a high floor', { x: 20, y: 100 }, { width: 800, height: 400 }],
  ['one that only becomes too high with the space', { x: 40, y: 38 }, { width: 400, height: 400 }],
])('%s leaves the pixels free', (_which, box, view) => {
  const space = spaceBelow(box, view, 72)
  const pixelsPerMetre = Math.min(view.width / box.x, view.height / (box.y + space)) / 1.1
  expect(space * pixelsPerMetre).toBeCloseTo(72)
})

test('a floor with enough room below it stays in the middle', () => {
  expect(spaceBelow({ x: 100, y: 20 }, { width: 400, height: 800 }, 72)).toBe(0)
})

test('a view that is lower than the space, or has no size, asks for no impossible one', () => {
  expect(spaceBelow({ x: 0, y: 10 }, { width: 400, height: 50 }, 72)).toBe(0)
  expect(spaceBelow({ x: 10, y: 10 }, { width: 0, height: 0 }, 72)).toBe(0)
})
