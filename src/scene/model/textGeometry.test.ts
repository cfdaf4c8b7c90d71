/*
 * Reads back the attributes of text geometries and compares them with `measureText` or with fixed
 * values. `createText` supplies defaults, so a test names only the fields it is about. Loading
 * glyphs changes what later calls draw, so the test of rare letters has to count the vertices of
 * 'š' before it loads them.
 */
import { expect, test } from 'vitest'
import { boldFont, loadGlyphs } from './fonts.ts'
import { createTextGeometry, measureText, type PlacedText } from './textGeometry.ts'

const createText = (text: string, fields: Partial<PlacedText> = {}): PlacedText => ({
  text,
  size: 1,
  x: 0,
  y: 0,
  z: 0,
  color: [0, 0, 0],
  ...fields,
})

test('creates a text with the given size at the given position', () => {
  const geometry = createTextGeometry(boldFont, [createText('Hall 4', { size: 0.5, x: 10, y: 20, z: 0.3 })])
  geometry.computeBoundingBox()
  const { left, right, top } = measureText(boldFont, 'Hall 4', 0.5)!
  const { min, max } = geometry.boundingBox!
  // Positions are stored as 32-bit floats, so they only come close to the sums, which are
  // calculated with 64 bits.
  expect([min.x, max.x, max.y]).toEqual([10 + left, 10 + right, 20 + top].map(value => expect.closeTo(value, 4)))
  expect([min.z, max.z]).toEqual([expect.closeTo(0.3), expect.closeTo(0.3)])
  // Capital letters are about 0.7 times as high as the font size.
  expect(top).toBeCloseTo(0.36, 1)
})

test('stores the pivot, the size and the maximum scale of a text at each vertex', () => {
  const scalableText = createText('A', { size: 0.5, scaling: { pivotX: 4, pivotY: 6, maxScale: 3 } })
  const scaling = createTextGeometry(boldFont, [createText('B'), scalableText]).getAttribute('scaling')
  // 'B' has no scaling, but shares the attribute with 'A', so its vertices get the neutral pivot 0
  // and scale 1.
  expect([scaling.getX(0), scaling.getW(0)]).toEqual([0, 1])
  const last = scaling.count - 1
  expect([scaling.getX(last), scaling.getY(last), scaling.getZ(last), scaling.getW(last)]).toEqual([4, 6, 0.5, 3])
})

test('stores outline offsets that point away from a letter, and into its hole', () => {
  const scaling = { pivotX: 0, pivotY: 0, maxScale: 1 }
  const geometry = createTextGeometry(boldFont, [createText('O', { scaling })])
  const position = geometry.getAttribute('position')
  const outline = geometry.getAttribute('outline')
  const { left, right, top } = measureText(boldFont, 'O', 1)!
  const pointsAwayFromLetter = Array.from({ length: position.count }, (_, vertex) => {
    const x = position.getX(vertex) - (left + right) / 2
    const y = position.getY(vertex) - top / 2
    // The size is 1 and the centre of the letter is the origin here, so the distance tells the
    // outer edge from the edge of the hole.
    const isOnOuterEdge = Math.hypot(x, y) > 0.27
    const pointsAwayFromCentre = x * outline.getX(vertex) + y * outline.getY(vertex) > 0
    return pointsAwayFromCentre === isOnOuterEdge
  })
  expect(pointsAwayFromLetter).not.toContain(false)
  // This reads the raw signed bytes, whereas `getX` above returns normalized values, of which only
  // the sign matters.
  expect(Math.max(...outline.array)).toBe(64)
})

test('merges several texts into one geometry and keeps their colours', () => {
  const texts = [createText('A', { color: [1, 0, 0] }), createText('B', { color: [0, 0, 1] })]
  const geometry = createTextGeometry(boldFont, texts)
  const color = geometry.getAttribute('color')
  expect([color.getX(0), color.getZ(0)]).toEqual([1, 0])
  expect([color.getX(color.count - 1), color.getZ(color.count - 1)]).toEqual([0, 1])
  // Indices of 'B' are shifted by the vertex count of 'A'. Without the shift, the highest index
  // would stay below the last vertex.
  expect(Math.max(...geometry.getIndex()!.array)).toBe(color.count - 1)
})

test('draws the letters of the northern languages, some of them after loading their glyphs', async () => {
  const countVertices = (text: string) =>
    createTextGeometry(boldFont, [createText(text)]).getAttribute('position').count
  const questionMark = countVertices('?')
  // `undefined` instead of a promise means that there is nothing to load. Until its glyph is
  // loaded, 'š' is drawn as a question mark.
  expect([loadGlyphs(['Bjørk 4']), countVertices('š')]).toEqual([undefined, questionMark])
  await loadGlyphs(['Hall', 'Šibenik'])
  for (const letter of 'åäöæøéšđŋŧžÅÄÖÆØ') expect(countVertices(letter), letter).not.toBe(questionMark)
  expect(countVertices('火')).toBe(questionMark)
})

test('leaves space for blanks, which have no bounds of their own', () => {
  expect(measureText(boldFont, ' ', 1)).toBeNull()
  // The blank adds no bounds, but its advance still moves the second 'I' to the right.
  expect(measureText(boldFont, 'I I', 1)!.right).toBeGreaterThan(measureText(boldFont, 'II', 1)!.right)
})
