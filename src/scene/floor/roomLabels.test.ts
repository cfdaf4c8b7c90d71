/*
 * Checks how large room labels are, what they say and where they stand, without a scene or a real
 * font. Plain room objects go through createRoomLabels or fontSizeFor, and measureWidth replaces
 * glyph widths, so that expected sizes can be worked out by hand. The last cases add outlines,
 * whose walls limit the title.
 */
import { expect, test } from 'vitest'
import { createRoomLabels, fontSizeFor } from './roomLabels.ts'

/** Letters are half as wide as the font size. */
const measureWidth = (text: string) => text.length / 2

const room = { id: 1, name: 'Fjord', netarea: 50, grossarea: 1234.5, utilityCoord: { x: 4, y: 5 } }

// Between 3 and 50 the size rises linearly: 49 gives 0.2 + 0.6 × 46 / 47 = 0.787. Outside that
// range it is clamped, and a missing area counts as 0.
test.each([
  [undefined, 0.2],
  [3, 0.2],
  [26.5, 0.5],
  [49, 0.787],
  [200, 0.8],
])('returns the font size for a net area of %s: %s', (area, fontSize) => {
  expect(fontSizeFor(area)).toBeCloseTo(fontSize, 3)
})

test('labels a room with its name and area, at the position that the server sends', () => {
  const roomWithoutPosition = { ...room, utilityCoord: undefined }
  const [label, ...otherLabels] = createRoomLabels([room, roomWithoutPosition] as (typeof room)[], measureWidth)
  expect(label).toMatchObject({ x: 4, y: 5, textLines: [{ text: 'Fjord' }, { text: '1234.50 kvm' }] })
  expect(label!.textLines.map(({ fontSize }) => fontSize)).toEqual([expect.closeTo(1.04), expect.closeTo(0.64)])
  expect(otherLabels).toEqual([])
  // The area moves up into the title and takes its size, 1.3 × 0.8 = 1.04, which leaves the second
  // line null. A name of spaces counts as none.
  for (const name of [null as never, '', ' ']) {
    const [labelWithoutName] = createRoomLabels([{ ...room, name }], measureWidth)
    expect(labelWithoutName!.textLines).toMatchObject([{ text: '1234.50 kvm', fontSize: 1.04 }, { text: null }])
  }
  for (const grossarea of [null as never, '' as never]) {
    const [labelWithoutArea] = createRoomLabels([{ ...room, grossarea }], measureWidth)
    expect(labelWithoutArea!.textLines[1]!.text).toBeNull()
  }
  const roomWithSwappedTypes = { ...room, name: 101 as never, grossarea: '12.5' as never }
  const [convertedLabel] = createRoomLabels([roomWithSwappedTypes], measureWidth)
  expect(convertedLabel!.textLines).toMatchObject([{ text: '101' }, { text: '12.50 kvm' }])
})

const outlineOf = (...corners: [number, number][]) => ({ coords: corners.map(([x, y]) => ({ x, y })) })

/**
 * The first corner isn't repeated at the end, because the wall from the last corner back to the
 * first is added when the font size is calculated.
 */
const rectangle = (left: number, bottom: number, right: number, top: number) =>
  outlineOf([left, bottom], [right, bottom], [right, top], [left, top])

/** Returns a rectangle with the label in its centre. */
const rectangleAroundLabel = (width: number, depth: number) =>
  rectangle(4 - width / 2, 5 - depth / 2, 4 + width / 2, 5 + depth / 2)

/** Two metres wide, with branches to the east at its north and south end. */
const corridor = outlineOf([3, 0], [15, 0], [15, 2], [5, 2], [5, 8], [15, 8], [15, 10], [3, 10])

// Fjord measures 2.5, so a room 13 wide allows 0.9 × 13 / 2.5 = 4.68, which is 4.5 times the
// preferred 1.04. In both corridors the walls beside the label are at x = 3 and x = 5, which gives
// 0.9 × 2 / 2.5 = 0.72.
test.each([
  ['keeps a long name within its room', 'The Fjord Room', { outline: rectangleAroundLabel(4, 12) }, 0.514, 1],
  ['lets a short name grow until it fills the room', 'Fjord', { outline: rectangleAroundLabel(13, 12) }, 1.04, 4.5],
  ['keeps half of a low room free', 'Fjord', { outline: rectangleAroundLabel(130, 12) }, 1.04, 8.242],
  ['keeps a name within the narrow part of a corridor', 'Fjord', { outline: corridor }, 0.72, 1],
  [
    'keeps a name within a corridor around a core',
    'Fjord',
    { outline: rectangle(3, 0, 30, 30), outlineHoles: [rectangle(5, 2, 28, 28)] },
    0.72,
    1,
  ],
])('%s', (_, name, shape, fontSize, maxScale) => {
  const [label] = createRoomLabels([{ ...room, name, ...shape }], measureWidth)
  expect(label!.textLines[0]).toEqual({
    text: name,
    fontSize: expect.closeTo(fontSize, 3),
    maxScale: expect.closeTo(maxScale, 3),
  })
})
