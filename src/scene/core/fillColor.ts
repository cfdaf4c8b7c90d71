/** The colours that a scene's things take: a plain one, one with a hatch, or several as stripes. */
import { Color } from 'three'
import './toolkit.ts'

export interface PatternColor {
  color: Color
  /** The name of a hatch, drawn over the colour. */
  fillPatternName: string | null
}

/** What is kept for each level of a thing. Null shows what lies below. */
export type LevelColor = PatternColor | PatternColor[] | null

/** A colour as text, as the number 0xRRGGBB, or as the toolkit has it. */
export type PlainColor = string | number | Color

/** What callers may give. A text can also be the JSON of a colour with a hatch, as servers keep it. */
export type FillColor =
  PlainColor | { color?: PlainColor | null; fillPatternName?: string | null } | readonly FillColor[] | null | undefined

/** Scripts bring a toolkit of their own, whose colours aren't of our class. */
const hasParts = (value: unknown): value is { r: number; g: number; b: number } =>
  typeof value === 'object' &&
  value !== null &&
  ['r', 'g', 'b'].every(part => Number.isFinite(Reflect.get(value, part)))

/** Null, with a word to the log, for what names no colour. */
function readColor(value: unknown): Color | null {
  if (value instanceof Color) return value
  if (hasParts(value)) return new Color(value.r, value.g, value.b)
  if (typeof value === 'number' && Number.isFinite(value)) return new Color(value)
  if (typeof value === 'string') {
    // The toolkit leaves a colour as it is when it can't read the text.
    const color = new Color(-1, -1, -1).setStyle(value.trim())
    return color.r < 0 ? null : color
  }
  console.error('This could not be converted to a scene colour:')
  console.error(value)
  return new Color(0, 0, 0)
}

type Converted<Value> = Value extends readonly unknown[] ? Color[] : Color | null

/** A colour as the toolkit has it; of a list, each. Nothing stays nothing. */
export function checkAndConvertColorToSceneColor<Value>(value: Value): Converted<Value> {
  if (Array.isArray(value)) return value.map(each => checkAndConvertColorToSceneColor(each)) as Converted<Value>
  return (value ? readColor(value) : (value ?? null)) as Converted<Value>
}

/** "#ff0000". */
export function sceneColorToHexColor(color: Color): string {
  return `#${color.getHexString()}`
}

/** The one form in which levels are kept. What can't be read counts as no colour, and so does an empty list. */
export function checkAndCorrectFillColor(value: FillColor): LevelColor {
  if (!Array.isArray(value)) return readFill(value as Exclude<FillColor, readonly FillColor[]>)
  const colors = value.flatMap(each => checkAndCorrectFillColor(each) ?? [])
  return colors.length > 0 ? colors : null
}

function readFill(value: Exclude<FillColor, readonly FillColor[]>): PatternColor | null {
  if (value === null || value === undefined || value === '') return null
  if (typeof value === 'string' && value.startsWith('{')) return readJson(value)
  const isRecord = typeof value === 'object' && !hasParts(value)
  const color = readColor(isRecord ? value.color : value)
  return color && { color, fillPatternName: (isRecord && value.fillPatternName) || null }
}

function readJson(text: string): PatternColor | null {
  try {
    return readFill(JSON.parse(text))
  } catch {
    console.error('This text names no colour:', text)
    return null
  }
}

const isTriple = (value: unknown): value is [number, number, number] =>
  Array.isArray(value) && value.length === 3 && value.every(part => typeof part === 'number')

/** For callers whose colours are lists of red, green and blue, from 0 to 1. Nothing else is a colour to them. */
export function colorsOfLists(value: unknown): FillColor {
  if (isTriple(value)) return new Color(...value)
  return Array.isArray(value) ? value.filter(isTriple).map(color => new Color(...color)) : null
}

/** Whether dark lines show better on the colour than light ones. */
export function isBrightSceneColor({ r, g, b }: { r: number; g: number; b: number }): boolean {
  return 255 * (0.2126 * r + 0.7152 * g + 0.0722 * b) > 150
}
