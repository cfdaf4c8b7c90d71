/**
 * Converts the colours that scripts use. Since framework 2.1, these are three.js colours. Before, they were lists of
 * red, green and blue from 0 to 1.
 */

import { Color } from 'three'
import type { FillColor } from '../core/fillColor.ts'
import type { RgbTriple } from '../model/gModelInst.ts'
import { sceneBehaviour } from './sceneBehaviour.ts'

export type SceneColor = Color | RgbTriple

/** `hexColor` is a colour such as "#ff0000". */
export function hexColorToSceneColor(hexColor: string): SceneColor {
  const color = new Color(Number.parseInt(hexColor.slice(1, 7), 16))
  return sceneBehaviour.hasColorTriples ? [color.r, color.g, color.b] : color
}

/** Returns a colour such as "#ff0000". */
export function sceneColorToHexColor(color: SceneColor | { r: number; g: number; b: number }): string {
  const { r, g, b } = 'r' in color ? color : new Color(...color)
  return `#${new Color(r, g, b).getHexString()}`
}

/** Whether the value is a list of colours. Before framework 2.1, a list of numbers is a single colour. */
export function isColorList(value: unknown): value is FillColor[] {
  if (!Array.isArray(value)) return false
  const startsWithColor = Array.isArray(value[0]) || typeof value[0] === 'string'
  return !sceneBehaviour.hasColorTriples || startsWithColor
}

/**
 * Converts a colour such as "#ff0000", or each colour of a list, to a `SceneColor`. Since framework 2.1, numbers such
 * as 0xff0000 are converted, too. Other values are returned unchanged.
 */
export function checkAndConvertHexColorToSceneColor(value: unknown): FillColor {
  if (isColorList(value)) return value.map(checkAndConvertHexColorToSceneColor)
  if (typeof value === 'string' && value.startsWith('#')) return hexColorToSceneColor(value) as FillColor
  const isColorNumber = typeof value === 'number' && Number.isFinite(value) && !sceneBehaviour.hasColorTriples
  return isColorNumber ? new Color(value) : (value as FillColor)
}
