/** The symbols by which furniture is drawn from above: as records, placed, and merged for a whole floor. */

import type { Vector2Like } from 'three'
import type { ComponentTypeWithGraphics, PlacedComponentInfo } from '../../catalogue/records.ts'
import { validRecords } from '../../catalogue/responseContent.ts'
import { cornersOf } from '../geometry/outlines.ts'
import { triangulate } from '../geometry/triangles.ts'
import type { BlockForm } from './blockForm.ts'
import { IdMap } from './idMap.ts'

export type Rgb = readonly [red: number, green: number, blue: number]

/** Corners or line ends: x, y and z of each, and the colour that goes with it. */
export interface Colored {
  positions: number[]
  colors: number[]
}

export interface ComponentSymbol {
  /** Both ends of each line. */
  lines: Colored
  /** Triangles. */
  fills: Colored
  /** The box around all of the symbol; null where it has no area. */
  outline: Outline | null
}

interface Outline {
  width: number
  height: number
  middle: Vector2Like
}

export interface SymbolStyle {
  strokeColor: string
  strokeWidth: number
  fillPattern: string
  fillFgColor: string
  fillBgColor: string
}

const plain = {
  strokeColor: '#000000',
  strokeWidth: '0',
  fillPattern: 'TRANSPARENT',
  fillFgColor: '#000000',
  fillBgColor: '#000000',
}

/** Reads "strokeColor:#ff0000;strokeWidth:0.5". What it doesn't know it passes over. */
function parsePolygon2DStyle(text: string): SymbolStyle {
  const style = { ...plain }
  for (const part of text.split(';')) {
    const [key, value] = part.split(':')
    if (value !== undefined && Object.hasOwn(plain, key!)) style[key as keyof typeof plain] = value
  }
  return { ...style, strokeWidth: Number.parseFloat(style.strokeWidth) }
}

/** What the second and each further fill lies above the one before. */
const fillStep = 0.001

export function symbolOf(polygons: ComponentTypeWithGraphics['graphics'], rgbOf: (color: string) => Rgb) {
  const graphics = validRecords(polygons).map(polygon => ({ style: polygon.style ?? '', coords: cornersOf(polygon) }))
  const symbol: ComponentSymbol = {
    lines: { positions: [], colors: [] },
    fills: { positions: [], colors: [] },
    outline: outlineOf(graphics.flatMap(({ coords }) => coords)),
  }
  let fillCount = 0
  for (const { style: text, coords } of graphics) {
    const style = parsePolygon2DStyle(text)
    if (style.strokeWidth > 0) addLines(symbol.lines, coords, rgbOf(style.strokeColor))
    if (style.fillPattern === 'TRANSPARENT' || !hasArea(coords)) continue
    const triangles = triangulate(coords)
    if (triangles.length > 0) addFill(symbol.fills, triangles, fillStep * fillCount++, rgbOf(style.fillFgColor))
  }
  return symbol
}

/** Of three points, the first and the last have to differ both ways: servers send lines in this form. */
function hasArea(coords: readonly Vector2Like[]) {
  const [first, , third] = coords
  return coords.length > 3 || (coords.length === 3 && first!.x !== third!.x && first!.y !== third!.y)
}

function outlineOf(points: readonly Vector2Like[]): Outline | null {
  const box = { left: Infinity, right: -Infinity, bottom: Infinity, top: -Infinity }
  for (const { x, y } of points) {
    box.left = Math.min(box.left, x)
    box.right = Math.max(box.right, x)
    box.bottom = Math.min(box.bottom, y)
    box.top = Math.max(box.top, y)
  }
  const [width, height] = [box.right - box.left, box.top - box.bottom]
  if (!(width > 0 && height > 0)) return null
  return { width, height, middle: { x: box.left + width / 2, y: box.bottom + height / 2 } }
}

function addLines({ positions, colors }: Colored, coords: readonly Vector2Like[], color: Rgb) {
  for (let index = 1; index < coords.length; index++) {
    const [from, to] = [coords[index - 1]!, coords[index]!]
    positions.push(from.x, from.y, 0, to.x, to.y, 0)
    colors.push(...color, ...color)
  }
}

function addFill({ positions, colors }: Colored, triangles: readonly Vector2Like[][], height: number, color: Rgb) {
  for (const { x, y } of triangles.flat()) {
    positions.push(x, y, height)
    colors.push(...color)
  }
}

/** The fields of a record that tell where and how its symbol stands, none of them missing. */
export type Placement = {
  [Name in 'x' | 'y' | 'rotation' | `${'scale' | 'flip' | 'trans'}${'X' | 'Y'}`]: NonNullable<PlacedComponentInfo[Name]>
}

/** With what a record may leave out: then the component stands as its symbol is drawn. */
export const placed = <Info extends PlacedComponentInfo>(info: Info): Info & Placement => ({
  ...info,
  rotation: info.rotation ?? 0,
  scaleX: info.scaleX ?? 1,
  scaleY: info.scaleY ?? 1,
  flipX: info.flipX ?? false,
  flipY: info.flipY ?? false,
  transX: info.transX ?? 0,
  transY: info.transY ?? 0,
})

/** Moves points from a symbol's own coordinates to the floor's. */
export function placer(
  placement: Placement,
  { isOffsetTurned, turnsWhenFlipped }: BlockForm,
): (point: Vector2Like) => Vector2Like {
  const { x, y, transX, transY } = placement
  const { scaleX, scaleY, cosine, sine } = turnOf(placement, turnsWhenFlipped)
  const [ownX, ownY] = isOffsetTurned ? [transX, transY] : [0, 0]
  const [floorX, floorY] = isOffsetTurned ? [x, y] : [x - transX, y - transY]
  return point => {
    const across = point.x * scaleX - ownX
    const up = point.y * scaleY - ownY
    return { x: across * cosine - up * sine + floorX, y: across * sine + up * cosine + floorY }
  }
}

function turnOf({ rotation, scaleX, scaleY, flipX, flipY }: Placement, turnsWhenFlipped: boolean) {
  const angle = ((rotation + (flipY && turnsWhenFlipped ? 180 : 0)) * Math.PI) / 180
  return {
    scaleX: flipX ? -scaleX : scaleX,
    scaleY: flipY ? -scaleY : scaleY,
    cosine: Math.cos(angle),
    sine: Math.sin(angle),
  }
}

/** The height at which models stand, so that they hide the symbols of what lies below them. */
const modelHeight = 0.1

/** Places a type's model: 16 numbers, column by column. Unlike a symbol's, its offset is the floor's in every version. */
export function modelPlacement(placement: Placement, { turnsWhenFlipped }: BlockForm): number[] {
  const { x, y, transX, transY } = placement
  const { scaleX, scaleY, cosine, sine } = turnOf(placement, turnsWhenFlipped)
  return [
    ...[scaleX * cosine, scaleX * sine, 0, 0],
    ...[-scaleY * sine, scaleY * cosine, 0, 0],
    ...[0, 0, 1, 0],
    ...[x - transX, y - transY, modelHeight, 1],
  ]
}

export interface DrawnComponent {
  info: Placement & { id: number }
  symbol: ComponentSymbol
}

/** All lines and fills of the components, where they stand. */
export function mergeSymbols(
  components: readonly DrawnComponent[],
  form: BlockForm,
): Pick<ComponentSymbol, 'lines' | 'fills'> {
  const merged = { lines: { positions: [], colors: [] }, fills: { positions: [], colors: [] } }
  for (const { info, symbol } of components) {
    const place = placer(info, form)
    addPlaced(merged.lines, symbol.lines, place)
    addPlaced(merged.fills, isMirrored(info) ? turnedOver(symbol.fills) : symbol.fills, place)
  }
  return merged
}

function addPlaced({ positions, colors }: Colored, own: Colored, place: (point: Vector2Like) => Vector2Like) {
  for (let at = 0; at < own.positions.length; at += 3) {
    const { x, y } = place({ x: own.positions[at]!, y: own.positions[at + 1]! })
    positions.push(x, y, own.positions[at + 2]!)
  }
  for (const part of own.colors) colors.push(part)
}

const isMirrored = ({ scaleX, scaleY, flipX, flipY }: Placement) => scaleX * scaleY < 0 !== (flipX !== flipY)

/** With the corners of each triangle the other way round: mirrored, they face up again. */
function turnedOver({ positions, colors }: Colored): Colored {
  const exchanged = (numbers: readonly number[]) => {
    return numbers.map((_, at) => {
      const corner = Math.floor(at / 3) % 3
      return numbers[at + (corner === 1 ? 3 : corner === 2 ? -3 : 0)]!
    })
  }
  return { positions: exchanged(positions), colors: exchanged(colors) }
}

/** Where a component stands, and the size of its symbol as it was drawn. */
export interface ComponentLocation {
  middleX: number
  middleY: number
  width: number
  height: number
}

export interface HitArea {
  /** Two triangles for each component that can be hit. */
  positions: number[]
  /** The component of each triangle. */
  ids: number[]
  locations: IdMap<ComponentLocation>
}

export function mergeOutlines(components: readonly DrawnComponent[], form: BlockForm): HitArea {
  const area: HitArea = { positions: [], ids: [], locations: new IdMap() }
  for (const { info, symbol } of components) {
    if (!symbol.outline) continue
    const { width, height, middle } = symbol.outline
    const place = placer(info, form)
    const corner = (x: -1 | 1, y: -1 | 1) => place({ x: middle.x + (x * width) / 2, y: middle.y + (y * height) / 2 })
    const [a, b, c, d] = [corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)]
    for (const { x, y } of [a, b, c, a, c, d]) area.positions.push(x, y, 0)
    area.ids.push(info.id, info.id)
    const placed = place(middle)
    area.locations.set(info.id, { middleX: placed.x, middleY: placed.y, width, height })
  }
  return area
}
