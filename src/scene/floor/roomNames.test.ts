import { expect, test } from 'vitest'
import { labelSize, roomNames } from './roomNames.ts'

/** Letters half as wide as high. */
const measure = (text: string) => text.length / 2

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
  const [unmeasured] = roomNames([{ ...room, grossarea: null as never }], measure)
  expect(unmeasured!.textLines[1]!.text).toBeNull()
})

test.each([
  ['a long name stays within its room', 'The Fjord Room', 4, 0.514, 1],
  ['a short one may grow until it fills the room', 'Fjord', 13, 1.04, 4.5],
  ['it leaves half of a low room free', 'Fjord', 130, 1.04, 5.769],
])('%s', (_rule, name, width, size, growth) => {
  const outline = { coords: [0, width].flatMap(x => [0, 12].map(y => ({ x, y }))) }
  const [block] = roomNames([{ ...room, name, outline }], measure)
  expect(block!.textLines[0]).toEqual({
    text: name,
    fontSize: expect.closeTo(size, 3),
    growth: expect.closeTo(growth, 3),
  })
})
