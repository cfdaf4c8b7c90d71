/**
 * Converts the colours that scripts and servers choose for objects to three.js colours. An object can have one colour,
 * a colour with a hatch, or several colours that are shown as stripes.
 */

import { Color } from 'three'
import './threeSetup.ts'

export interface PatternColor {
  color: Color
  /** The name of a hatch from `fillPattern.ts`, drawn over the colour. */
  fillPatternName: string | null
}

/** The colour of an object, or several colours that are shown as stripes. */
export type ColorOrStripes = PatternColor | PatternColor[]

/** A CSS colour, a number such as 0xff0000, or a three.js `Color`. */
export type PlainColor = string | number | Color

/** One colour. A string can also be the JSON of a colour with a hatch, as servers store it. */
type SingleFillColor = PlainColor | { color?: PlainColor | null; fillPatternName?: string | null } | null | undefined

/** One colour, or several colours that are shown as stripes. */
export type FillColor = SingleFillColor | readonly FillColor[]

/** Scripts may load their own copy of three.js. Its colours aren't instances of our `Color` class. */
const isColorLike = (value: unknown): value is { r: number; g: number; b: number } =>
  typeof value === 'object' &&
  value !== null &&
  ['r', 'g', 'b'].every(component => Number.isFinite(Reflect.get(value, component)))

/** Returns null for a string that isn't a colour, and black for other unreadable values. Both are logged. */
function readColor(value: unknown): Color | null {
  if (value instanceof Color) return value
  if (isColorLike(value)) return new Color(value.r, value.g, value.b)
  if (typeof value === 'number' && Number.isFinite(value)) return new Color(value)
  if (typeof value === 'string') return readCssColor(value)
  console.error('This could not be converted to a scene colour:')
  console.error(value)
  return new Color('black')
}

function readCssColor(text: string): Color | null {
  const impossibleColor = new Color(-1, -1, -1)
  // `setStyle` leaves the colour unchanged if it can't read the text.
  const color = impossibleColor.clone().setStyle(text.trim())
  return color.equals(impossibleColor) ? null : color
}

type Converted<Value> = Value extends readonly unknown[] ? Color[] : Color | null

/**
 * Converts a colour, or each colour of a list, to a three.js `Color`. Undefined becomes null. Other falsy values,
 * including the number 0, are returned unchanged.
 */
export function checkAndConvertColorToSceneColor<Value>(value: Value): Converted<Value> {
  if (Array.isArray(value)) return value.map(item => checkAndConvertColorToSceneColor(item)) as Converted<Value>
  if (value) return readColor(value) as Converted<Value>
  return (value ?? null) as Converted<Value>
}

const isList = (value: FillColor): value is readonly FillColor[] => Array.isArray(value)

/** Converts a colour to the form in which objects store it. Unreadable strings and empty lists become null. */
export function checkAndCorrectFillColor(value: FillColor): ColorOrStripes | null {
  if (!isList(value)) return readSingleColor(value)
  const colors = value.flatMap(item => checkAndCorrectFillColor(item)).filter(color => color !== null)
  return colors.length > 0 ? colors : null
}

function readSingleColor(value: SingleFillColor): PatternColor | null {
  if (value === null || value === undefined || value === '') return null
  if (typeof value === 'string' && value.startsWith('{')) return readJson(value)
  const hasPattern = typeof value === 'object' && !isColorLike(value)
  const color = readColor(hasPattern ? value.color : value)
  if (!color) return null
  return { color, fillPatternName: (hasPattern && value.fillPatternName) || null }
}

function readJson(text: string): PatternColor | null {
  try {
    return readSingleColor(JSON.parse(text))
  } catch {
    console.error('This text could not be read as a colour:', text)
    return null
  }
}

const isTriple = (value: unknown): value is [number, number, number] =>
  Array.isArray(value) && value.length === 3 && value.every(component => typeof component === 'number')

/** Reads a colour given as `[red, green, blue]`, from 0 to 1, or a list of them. Other values are ignored. */
export function readColorTriples(value: unknown): FillColor {
  if (isTriple(value)) return new Color(...value)
  return Array.isArray(value) ? value.filter(isTriple).map(color => new Color(...color)) : null
}

/** Whether dark lines are easier to see on the colour than light ones. */
export function isBrightSceneColor({ r, g, b }: { r: number; g: number; b: number }): boolean {
  return 255 * (0.2126 * r + 0.7152 * g + 0.0722 * b) > 150
}
