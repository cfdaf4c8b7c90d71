/*
 * Checks the text blocks that roomNames makes from plain room objects, and the sizes from
 * labelSize that they build on. With measure in place of a font, a text's width depends on its
 * length alone. Rooms without an outline show the preferred sizes; the last cases add walls that
 * hold the name back or let it grow.
 */
import { expect, test } from 'vitest'
import { labelSize, roomNames } from './roomNames.ts'

/** Letters half as wide as high. */
const measure = (text: string) => text.length / 2

/**
 * A net area of 50 gives the full size of 0.8, so the name gets 1.04 and the area 0.64.
 */
const room = { id: 1, name: 'Fjord', netarea: 50, grossarea: 1234.5, utilityCoord: { x: 4, y: 5 } }

test.each([
  [undefined, 0.2],
  [3, 0.2],
  [26.5, 0.5],
  [49, 0.787],
  [200, 0.8],
])('a net area of %s gives the label size %s', (area, size) => {
  expect(labelSize(area)).toBeCloseTo(size, 3)
})

test('a room shows its name and its area, where the server places them', () => {
  const [block, ...others] = roomNames([room, { ...room, utilityCoord: undefined }] as (typeof room)[], measure)
  expect(block).toMatchObject({ x: 4, y: 5, textLines: [{ text: 'Fjord' }, { text: '1234.50 kvm' }] })
  expect(block!.textLines.map(({ fontSize }) => fontSize)).toEqual([expect.closeTo(1.04), expect.closeTo(0.64)])
  expect(others).toEqual([])
  for (const name of [null as never, '', ' ']) {
    const [nameless] = roomNames([{ ...room, name }], measure)
    expect(nameless!.textLines).toMatchObject([{ text: '1234.50 kvm', fontSize: 1.04 }, { text: null }])
  }
  // Neither can be parsed as a number, so the second line is null and not 0.00 kvm.
  for (const grossarea of [null as never, '' as never]) {
    const [unmeasured] = roomNames([{ ...room, grossarea }], measure)
    expect(unmeasured!.textLines[1]!.text).toBeNull()
  }
  // Both values go through String first, since a number has no trim and a text has no toFixed.
  const [numbered] = roomNames([{ ...room, name: 101 as never, grossarea: '12.5' as never }], measure)
  expect(numbered!.textLines).toMatchObject([{ text: '101' }, { text: '12.50 kvm' }])
})

const outlineOf = (...corners: [number, number][]) => ({ coords: corners.map(([x, y]) => ({ x, y })) })

const rectangle = (left: number, bottom: number, right: number, top: number) =>
  outlineOf([left, bottom], [right, bottom], [right, top], [left, top])

/** Around the place of the name, 4, 5. */
const sized = (width: number, depth: number) => rectangle(4 - width / 2, 5 - depth / 2, 4 + width / 2, 5 + depth / 2)

/** Two metres wide, with branches to the east in the north and the south. */
const corridor = outlineOf([3, 0], [15, 0], [15, 2], [5, 2], [5, 8], [15, 8], [15, 10], [3, 10])

// The long name measures 7 in a room 4 wide: 0.9 × 4 / 7 = 0.514. That is below the preferred
// 1.04, so it has no room to grow and its scale is 1. At a width of 130 the depth decides: the
// width alone would allow a scale of 45, but half of 12 metres, divided by capitalHeight, allows
// only 8.242.
test.each([
  ['a long name stays within its room', 'The Fjord Room', { outline: sized(4, 12) }, 0.514, 1],
  ['a short one may grow until it fills the room', 'Fjord', { outline: sized(13, 12) }, 1.04, 4.5],
  ['it leaves half of a low room free', 'Fjord', { outline: sized(130, 12) }, 1.04, 8.242],
  ['it stays within the corridor where that is narrow', 'Fjord', { outline: corridor }, 0.72, 1],
  [
    'it stays within a corridor around a core',
    'Fjord',
    { outline: rectangle(3, 0, 30, 30), outlineHoles: [rectangle(5, 2, 28, 28)] },
    0.72,
    1,
  ],
])('%s', (_rule, name, shape, size, maxScale) => {
  const [block] = roomNames([{ ...room, name, ...shape }], measure)
  expect(block!.textLines[0]).toEqual({
    text: name,
    fontSize: expect.closeTo(size, 3),
    maxScale: expect.closeTo(maxScale, 3),
  })
})
