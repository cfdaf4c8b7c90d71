import { expect, test } from 'vitest'
import { arrangeTextBlock, type TextLine } from './textBlocks.ts'

/** Measures letters that are as high as the font size and half as wide. */
const measureText = (text: string, size: number) =>
  text ? { left: 0, right: (text.length * size) / 2, bottom: 0, top: size } : null

const arrangeLines = (...textLines: TextLine[]) => arrangeTextBlock({ x: 10, y: 20, z: 0.3, textLines }, measureText)

const positionsOf = (...textLines: TextLine[]) => arrangeLines(...textLines).map(({ text, x, y }) => [text, x, y])

test('centres the lines of a block, with the first line on top', () => {
  expect(positionsOf({ text: 'Hall' }, { text: '12' })).toEqual([
    ['12', 9.75, 19.375],
    ['Hall', 9.5, 20.125],
  ])
})

test('limits the size of a line to that of the lines above it, so that it never appears without them', () => {
  const maxSizesOf = (...textLines: TextLine[]) =>
    arrangeLines(...textLines).map(({ text, maxSizeWithLinesAbove }) => [text, maxSizeWithLinesAbove])
  const area = { text: '12', fontSize: 0.5 }
  expect(maxSizesOf({ text: 'Hall', fontSize: 0.2, maxScale: 5 }, area)).toEqual([
    ['12', 0.5],
    ['Hall', 1],
  ])
  expect(maxSizesOf({ text: 'Hall', fontSize: 0.2, maxScale: 2 }, area)).toEqual([
    ['12', 0.4],
    ['Hall', 0.4],
  ])
})

test('leaves out lines whose text is null, and leaves space for those with an empty text', () => {
  expect(positionsOf({ text: 'Hall', fontSize: 2 }, { text: null })).toEqual([['Hall', 8, 19]])
  expect(positionsOf({ text: 'Hall' }, { text: '', fontSize: 2 }, { text: '12' })).toEqual([
    ['12', 9.75, 17.875],
    ['Hall', 9.5, 21.625],
  ])
  expect(positionsOf({ text: null }, { text: '' })).toEqual([])
})
