import { expect, test } from 'vitest'
import { placeBlock, type TextLine } from './textBlocks.ts'

/** Letters as high as the size, and half as wide. */
const measure = (text: string, size: number) =>
  text ? { left: 0, right: (text.length * size) / 2, bottom: 0, top: size } : null

const place = (...textLines: TextLine[]) =>
  placeBlock({ x: 10, y: 20, z: 0.3, textLines }, measure).map(({ text, x, y }) => [text, x, y])

test('the lines of a block are centred, the first one on top', () => {
  expect(place({ text: 'Hall' }, { text: '12' })).toEqual([
    ['12', 9.75, 19.375],
    ['Hall', 9.5, 20.125],
  ])
})

test('no line shows before the one above it', () => {
  const reaches = (...textLines: TextLine[]) =>
    placeBlock({ x: 10, y: 20, z: 0.3, textLines }, measure).map(({ text, reach }) => [text, reach])
  const area = { text: '12', fontSize: 0.5 }
  expect(reaches({ text: 'Hall', fontSize: 0.2, growth: 5 }, area)).toEqual([
    ['12', 0.5],
    ['Hall', 1],
  ])
  expect(reaches({ text: 'Hall', fontSize: 0.2, growth: 2 }, area)).toEqual([
    ['12', 0.4],
    ['Hall', 0.4],
  ])
})

test('a line without a text takes no room, and one with an empty text is blank', () => {
  expect(place({ text: 'Hall', fontSize: 2 }, { text: null })).toEqual([['Hall', 8, 19]])
  expect(place({ text: 'Hall' }, { text: '', fontSize: 2 }, { text: '12' })).toEqual([
    ['12', 9.75, 17.875],
    ['Hall', 9.5, 21.625],
  ])
  expect(place({ text: null }, { text: '' })).toEqual([])
})
