/** Reads the symbols of component types, which show furniture from above. A symbol consists of coloured polygons. */

import type { Vector2Like } from 'three'
import type { ComponentTypeWithGraphics } from '../../catalogue/records.ts'
import { validRecords } from '../../catalogue/responseContent.ts'
import { cornersOf } from '../geometry/outlines.ts'
import { triangulate } from '../geometry/triangles.ts'

export type Rgb = readonly [red: number, green: number, blue: number]

/** Two lists with three numbers for each vertex: x, y and z, and red, green and blue. */
export interface ColoredVertices {
  positions: number[]
  colors: number[]
}

/** The symbol of a component type. Its coordinates aren't those of the floor: see `createSymbolTransform`. */
export interface ComponentSymbol {
  /** The lines of all polygons. Each line has two vertices. */
  lines: ColoredVertices
  /** The triangles of all filled polygons. Each triangle has three vertices. */
  fills: ColoredVertices
  /** The rectangle around all points of the symbol, or null if it has no area. */
  bounds: SymbolBounds | null
}

export interface SymbolBounds {
  width: number
  height: number
  centre: Vector2Like
}

/** The height in metres of each filled polygon above the previous one, so that later polygons cover earlier ones. */
const fillSpacing = 0.001

export function createSymbol(
  graphics: ComponentTypeWithGraphics['graphics'],
  parseColor: (color: string) => Rgb,
): ComponentSymbol {
  const polygons = validRecords(graphics).map(polygon => ({
    style: parseStyle(polygon.style ?? ''),
    points: cornersOf(polygon),
  }))
  const lines: ColoredVertices = { positions: [], colors: [] }
  const fills: ColoredVertices = { positions: [], colors: [] }
  let fillHeight = 0
  for (const { style, points } of polygons) {
    if (style.strokeWidth > 0) addLines(lines, points, parseColor(style.strokeColor))
    const isFilled = style.fillPattern !== 'TRANSPARENT' && isArea(points)
    const triangles = isFilled ? triangulate(points) : []
    if (triangles.length === 0) continue
    addFill(fills, triangles, fillHeight, parseColor(style.fillFgColor))
    fillHeight += fillSpacing
  }
  return { lines, fills, bounds: boundsOf(polygons.flatMap(({ points }) => points)) }
}

const defaultStyle = {
  strokeColor: '#000000',
  strokeWidth: '0',
  fillPattern: 'TRANSPARENT',
  fillFgColor: '#000000',
}

/** Reads a style such as "strokeColor:#ff0000;strokeWidth:0.5". Unknown names are ignored. */
function parseStyle(text: string) {
  const style = { ...defaultStyle }
  for (const declaration of text.split(';')) {
    const [name, value] = declaration.split(':')
    const isKnown = Object.hasOwn(defaultStyle, name!)
    if (isKnown && value !== undefined) style[name as keyof typeof style] = value
  }
  return { ...style, strokeWidth: Number.parseFloat(style.strokeWidth) }
}

/**
 * Returns whether the points are a polygon that can be filled. Servers also send lines as three points: the first and
 * the last point then have the same x or the same y.
 */
function isArea(points: readonly Vector2Like[]): boolean {
  const [first, , third] = points
  return points.length > 3 || (points.length === 3 && first!.x !== third!.x && first!.y !== third!.y)
}

function addLines({ positions, colors }: ColoredVertices, points: readonly Vector2Like[], color: Rgb): void {
  for (let index = 1; index < points.length; index++) {
    const [from, to] = [points[index - 1]!, points[index]!]
    positions.push(from.x, from.y, 0, to.x, to.y, 0)
    colors.push(...color, ...color)
  }
}

function addFill(
  { positions, colors }: ColoredVertices,
  triangles: readonly (readonly Vector2Like[])[],
  height: number,
  color: Rgb,
): void {
  for (const { x, y } of triangles.flat()) {
    positions.push(x, y, height)
    colors.push(...color)
  }
}

function boundsOf(points: readonly Vector2Like[]): SymbolBounds | null {
  let [left, right, bottom, top] = [Infinity, -Infinity, Infinity, -Infinity]
  for (const { x, y } of points) {
    left = Math.min(left, x)
    right = Math.max(right, x)
    bottom = Math.min(bottom, y)
    top = Math.max(top, y)
  }
  const width = right - left
  const height = top - bottom
  const hasArea = width > 0 && height > 0
  return hasArea ? { width, height, centre: { x: left + width / 2, y: bottom + height / 2 } } : null
}
