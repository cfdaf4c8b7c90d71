/** Colours as scripts hold them: the toolkit's own, or up to framework 2.0 lists of red, green and blue from 0 to 1. */
import { Color } from 'three'
import type { FillColor } from '../core/fillColor.ts'
import type { RgbTriple } from '../model/gModelInst.ts'
import { sceneForm } from './sceneForm.ts'

export type SceneColor = Color | RgbTriple

/** Reads "#" and six digits. */
export function hexColorToSceneColor(hexColor: string): SceneColor {
  const color = new Color(Number.parseInt(hexColor.slice(1, 7), 16))
  return sceneForm.colorsAreLists ? [color.r, color.g, color.b] : color
}

export function sceneColorToHexColor(color: SceneColor | { r: number; g: number; b: number }): string {
  const { r, g, b } = 'r' in color ? color : new Color(...color)
  return `#${new Color(r, g, b).getHexString()}`
}

/** A list of colours, as against a colour that is a list. */
export function isColorList(value: unknown): value is FillColor[] {
  return Array.isArray(value) && (!sceneForm.colorsAreLists || Array.isArray(value[0]) || typeof value[0] === 'string')
}

/** What earlier building scenes make of a colour before they hand it on. What they don't know passes as it is. */
export function checkAndConvertHexColorToSceneColor(value: unknown): FillColor {
  if (isColorList(value)) return value.map(checkAndConvertHexColorToSceneColor)
  if (typeof value === 'string' && value.startsWith('#')) return hexColorToSceneColor(value) as FillColor
  if (typeof value === 'number' && Number.isFinite(value) && !sceneForm.colorsAreLists) return new Color(value)
  return value as FillColor
}
