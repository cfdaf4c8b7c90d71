/** Places the symbols of components on a floor, and merges them: a whole floor is drawn with few objects. */

import type { Vector2Like } from 'three'
import type { PlacedComponentInfo } from '../../catalogue/records.ts'
import type { BlockForm } from './blockForm.ts'
import { IdMap } from './idMap.ts'
import type { ColoredVertices, ComponentSymbol, SymbolBounds } from './symbols.ts'

type PlacementField = 'x' | 'y' | 'rotation' | `${'scale' | 'flip' | 'trans'}${'X' | 'Y'}`

/** The position, size and direction of a component on its floor. */
export type Placement = { [Field in PlacementField]: NonNullable<PlacedComponentInfo[Field]> }

/** A component of a floor, with the symbol of its type. */
export interface PlacedSymbol {
  info: Placement & { id: number }
  symbol: ComponentSymbol
}

/** Servers can leave out all fields of a placement except `x` and `y`. */
export const withDefaultPlacement = <Info extends PlacedComponentInfo>(info: Info): Info & Placement => ({
  ...info,
  rotation: info.rotation ?? 0,
  scaleX: info.scaleX ?? 1,
  scaleY: info.scaleY ?? 1,
  flipX: info.flipX ?? false,
  flipY: info.flipY ?? false,
  transX: info.transX ?? 0,
  transY: info.transY ?? 0,
})

type PointTransform = (point: Vector2Like) => Vector2Like

/** Returns a function that converts a point of the component's symbol to a point on the floor. */
export function createSymbolTransform(
  placement: Placement,
  { rotatesOffset, rotatesFlipped }: BlockForm,
): PointTransform {
  const { x, y, transX, transY } = placement
  const { scaleX, scaleY, cosine, sine } = scaleAndRotationOf(placement, rotatesFlipped)
  const offsetBeforeRotation = rotatesOffset ? { x: transX, y: transY } : { x: 0, y: 0 }
  const position = rotatesOffset ? { x, y } : { x: x - transX, y: y - transY }
  return point => {
    const scaledX = point.x * scaleX - offsetBeforeRotation.x
    const scaledY = point.y * scaleY - offsetBeforeRotation.y
    return {
      x: scaledX * cosine - scaledY * sine + position.x,
      y: scaledX * sine + scaledY * cosine + position.y,
    }
  }
}

function scaleAndRotationOf({ rotation, scaleX, scaleY, flipX, flipY }: Placement, rotatesFlipped: boolean) {
  const degrees = flipY && rotatesFlipped ? rotation + 180 : rotation
  const angle = (degrees * Math.PI) / 180
  return {
    scaleX: flipX ? -scaleX : scaleX,
    scaleY: flipY ? -scaleY : scaleY,
    cosine: Math.cos(angle),
    sine: Math.sin(angle),
  }
}

/** The height of 3D models above the floor, in metres: they are above the symbols of other components. */
const modelHeight = 0.1

/**
 * Returns the matrix that places a component's 3D model on the floor, column by column. Unlike the offset of a symbol,
 * the offset of a model is never rotated.
 */
export function modelMatrixOf(placement: Placement, { rotatesFlipped }: BlockForm): number[] {
  const { x, y, transX, transY } = placement
  const { scaleX, scaleY, cosine, sine } = scaleAndRotationOf(placement, rotatesFlipped)
  // biome-ignore format: each line is a column of the matrix
  return [
    scaleX * cosine, scaleX * sine, 0, 0,
    -scaleY * sine, scaleY * cosine, 0, 0,
    0, 0, 1, 0,
    x - transX, y - transY, modelHeight, 1,
  ]
}

/** Merges the lines and fills of all components, in the coordinates of the floor. */
export function mergeSymbols(
  components: readonly PlacedSymbol[],
  form: BlockForm,
): Pick<ComponentSymbol, 'lines' | 'fills'> {
  const lines: ColoredVertices = { positions: [], colors: [] }
  const fills: ColoredVertices = { positions: [], colors: [] }
  for (const { info, symbol } of components) {
    const toFloor = createSymbolTransform(info, form)
    addTransformed(lines, symbol.lines, toFloor)
    addTransformed(fills, isMirrored(info) ? reverseTriangles(symbol.fills) : symbol.fills, toFloor)
  }
  return { lines, fills }
}

function addTransformed(target: ColoredVertices, source: ColoredVertices, toFloor: PointTransform): void {
  const { positions, colors } = source
  for (let start = 0; start < positions.length; start += 3) {
    const { x, y } = toFloor({ x: positions[start]!, y: positions[start + 1]! })
    target.positions.push(x, y, positions[start + 2]!)
  }
  for (const value of colors) target.colors.push(value)
}

function isMirrored({ scaleX, scaleY, flipX, flipY }: Placement): boolean {
  const isMirroredByScale = scaleX * scaleY < 0
  const isMirroredByFlip = flipX !== flipY
  return isMirroredByScale !== isMirroredByFlip
}

/** Reverses the order of each triangle's vertices. A mirrored triangle would otherwise face down, and be invisible. */
function reverseTriangles({ positions, colors }: ColoredVertices): ColoredVertices {
  return { positions: swapVertices(positions), colors: swapVertices(colors) }
}

/** Swaps the second and third vertex of each triangle. Each vertex has three values. */
function swapVertices(values: readonly number[]): number[] {
  const swapped: number[] = []
  for (let start = 0; start < values.length; start += 9) {
    const [first, second, third] = [start, start + 3, start + 6].map(index => values.slice(index, index + 3))
    swapped.push(...first!, ...third!, ...second!)
  }
  return swapped
}

/** The centre of a component on its floor, and the size of its symbol before it was scaled and rotated. */
export interface ComponentLocation {
  centre: Vector2Like
  width: number
  height: number
}

/** The areas in which components can be tapped. */
export interface HitAreas {
  /** The positions of two triangles for each component. */
  positions: number[]
  /** The component id of each triangle. */
  ids: number[]
}

/** Components whose symbol has no area have no hit area. */
export function mergeHitAreas(components: readonly PlacedSymbol[], form: BlockForm): HitAreas {
  const hitAreas: HitAreas = { positions: [], ids: [] }
  for (const { info, symbol } of components) {
    if (!symbol.bounds) continue
    const [a, b, c, d] = cornersOf(symbol.bounds).map(createSymbolTransform(info, form)) as FourPoints
    for (const { x, y } of [a, b, c, a, c, d]) hitAreas.positions.push(x, y, 0)
    hitAreas.ids.push(info.id, info.id)
  }
  return hitAreas
}

type FourPoints = [Vector2Like, Vector2Like, Vector2Like, Vector2Like]

function cornersOf({ width, height, centre }: SymbolBounds): FourPoints {
  const [left, right] = [centre.x - width / 2, centre.x + width / 2]
  const [bottom, top] = [centre.y - height / 2, centre.y + height / 2]
  return [
    { x: left, y: bottom },
    { x: right, y: bottom },
    { x: right, y: top },
    { x: left, y: top },
  ]
}

/** Components whose symbol has no area have no location. */
export function locateComponents(components: readonly PlacedSymbol[], form: BlockForm): IdMap<ComponentLocation> {
  const locations = new IdMap<ComponentLocation>()
  for (const { info, symbol } of components) {
    if (!symbol.bounds) continue
    const { width, height, centre } = symbol.bounds
    locations.set(info.id, { centre: createSymbolTransform(info, form)(centre), width, height })
  }
  return locations
}
