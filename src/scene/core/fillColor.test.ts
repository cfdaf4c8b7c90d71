import { Color } from 'three'
import { afterEach, expect, test, vi } from 'vitest'
import {
  type ColorOrStripes,
  checkAndConvertColorToSceneColor,
  checkAndCorrectFillColor,
  isBrightSceneColor,
} from './fillColor.ts'

afterEach(() => vi.restoreAllMocks())

const toHex = (color: Color) => `#${color.getHexString()}`

/** Returns the colour as `[hexadecimal text, hatch]`, and several colours as a list of these. */
const summarise = (color: ColorOrStripes | null): unknown =>
  Array.isArray(color) ? color.map(summarise) : color && [toHex(color.color), color.fillPatternName]

test.each([
  ['#7aa6d1', ['#7aa6d1', null]],
  ['rgb(122, 166, 209)', ['#7aa6d1', null]],
  [0x7aa6d1, ['#7aa6d1', null]],
  [0, ['#000000', null]],
  [new Color(1, 0, 0), ['#ff0000', null]],
  [{ r: 1, g: 0, b: 0 } as Color, ['#ff0000', null]],
  ['{"fillPatternName":"CROSS_HATCH","color":"#ff0000"}', ['#ff0000', 'CROSS_HATCH']],
  [{ color: '#ff0000', fillPatternName: 'CROSS_HATCH' }, ['#ff0000', 'CROSS_HATCH']],
  [['#ff0000', '{"color":255}'], [['#ff0000', null], ['#0000ff', null]]], // biome-ignore format: one case per line
  [null, null],
  [undefined, null],
  ['', null],
  [[], null],
])('reads %j as %j', (value, expected) => {
  expect(summarise(checkAndCorrectFillColor(value))).toEqual(expected)
})

test('logs unreadable colours and keeps the others of a list', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(summarise(checkAndCorrectFillColor(['{"color":', 'no colour', '#ff0000']))).toEqual([['#ff0000', null]])
  expect(error).toHaveBeenCalledTimes(1)
  expect(summarise(checkAndCorrectFillColor(true as never))).toEqual(['#000000', null])
  expect(error).toHaveBeenCalledTimes(3)
})

test('converts colours and lists of colours to three.js colours', () => {
  expect(checkAndConvertColorToSceneColor(null)).toBeNull()
  const colors = ['#ff0000', 255, { r: 0, g: 1, b: 0 }]
  const hexColors = ['#ff0000', '#0000ff', '#00ff00']
  expect(checkAndConvertColorToSceneColor(colors).map(toHex)).toEqual(hexColors)
})

test.each([
  ['#ffffff', true],
  ['#00ff00', true],
  ['#ff0000', false],
  ['#808080', false],
])('%s is bright: %s', (color, isBright) => expect(isBrightSceneColor(new Color(color))).toBe(isBright))
