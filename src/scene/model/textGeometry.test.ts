import { expect, test } from 'vitest'
import { boldFont, loadGlyphs } from './fonts.ts'
import { createTextGeometry, measureText, type PlacedText } from './textGeometry.ts'

const line = (text: string, more: Partial<PlacedText> = {}): PlacedText => ({
  text,
  size: 1,
  x: 0,
  y: 0,
  z: 0,
  color: [0, 0, 0],
  ...more,
})

test('a text has the size and the place that it is given', () => {
  const geometry = createTextGeometry(boldFont, [line('Hall 4', { size: 0.5, x: 10, y: 20, z: 0.3 })])
  geometry.computeBoundingBox()
  const { left, right, top } = measureText(boldFont, 'Hall 4', 0.5)!
  const { min, max } = geometry.boundingBox!
  expect([min.x, max.x, max.y]).toEqual([10 + left, 10 + right, 20 + top].map(each => expect.closeTo(each, 4)))
  expect([min.z, max.z]).toEqual([expect.closeTo(0.3), expect.closeTo(0.3)])
  // Capitals take about 0.7 of the size.
  expect(top).toBeCloseTo(0.36, 1)
})

test('each corner of a text that may grow knows from where, its size and how many times', () => {
  const growing = line('A', { size: 0.5, growth: { x: 4, y: 6, most: 3 } })
  const growth = createTextGeometry(boldFont, [line('B'), growing]).getAttribute('growth')
  expect([growth.getX(0), growth.getW(0)]).toEqual([0, 1])
  const last = growth.count - 1
  expect([growth.getX(last), growth.getY(last), growth.getZ(last), growth.getW(last)]).toEqual([4, 6, 0.5, 3])
})

test('each corner of such a text knows the way out of its letter: away from it, and into its hole', () => {
  const geometry = createTextGeometry(boldFont, [line('O', { growth: { x: 0, y: 0, most: 1 } })])
  const [position, outline] = [geometry.getAttribute('position'), geometry.getAttribute('outline')]
  const { left, right, top } = measureText(boldFont, 'O', 1)!
  const ways = Array.from({ length: position.count }, (_, corner) => {
    const [x, y] = [position.getX(corner) - (left + right) / 2, position.getY(corner) - top / 2]
    const isOutside = Math.hypot(x, y) > 0.27
    return Math.sign(x * outline.getX(corner) + y * outline.getY(corner)) === (isOutside ? 1 : -1)
  })
  expect(ways).not.toContain(false)
  expect(Math.max(...outline.array)).toBe(64)
})

test('several lines are one geometry, each in its colour', () => {
  const geometry = createTextGeometry(boldFont, [line('A', { color: [1, 0, 0] }), line('B', { color: [0, 0, 1] })])
  const color = geometry.getAttribute('color')
  expect([color.getX(0), color.getZ(0)]).toEqual([1, 0])
  expect([color.getX(color.count - 1), color.getZ(color.count - 1)]).toEqual([0, 1])
  expect(Math.max(...geometry.getIndex()!.array)).toBe(color.count - 1)
})

test('the typeface has the letters of the northern languages, some of them once they were fetched', async () => {
  const cornersOf = (text: string) => createTextGeometry(boldFont, [line(text)]).getAttribute('position').count
  const unknown = cornersOf('?')
  expect([loadGlyphs(['Bjørk 4']), cornersOf('š')]).toEqual([undefined, unknown])
  await loadGlyphs(['Hall', 'Šibenik'])
  for (const letter of 'åäöæøéšđŋŧžÅÄÖÆØ') expect(cornersOf(letter), letter).not.toBe(unknown)
  expect(cornersOf('火')).toBe(unknown)
})

test('a blank takes its place and shows nothing', () => {
  expect(measureText(boldFont, ' ', 1)).toBeNull()
  expect(measureText(boldFont, 'I I', 1)!.right).toBeGreaterThan(measureText(boldFont, 'II', 1)!.right)
})
