import { expect, test } from 'vitest'
import { arrangeTextBlock, minReadableFontPixels, type TextLine } from './textBlocks.ts'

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

test('hides a line until all lines above it are readable, so that it never appears without them', () => {
  const minScalesOf = (...textLines: TextLine[]) =>
    arrangeLines(...textLines).map(({ text, minPixelsPerMetre }) => [text, minPixelsPerMetre])
  const area = { text: '12', fontSize: 0.5 }
  expect(minScalesOf({ text: 'Hall', fontSize: 0.2, maxScale: 5 }, area)).toEqual([
    ['12', minReadableFontPixels / 0.5],
    ['Hall', minReadableFontPixels / 1],
  ])
  expect(minScalesOf({ text: 'Hall', fontSize: 0.2, maxScale: 2 }, area)).toEqual([
    ['12', minReadableFontPixels / 0.4],
    ['Hall', minReadableFontPixels / 0.4],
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
