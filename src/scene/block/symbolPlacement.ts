/** Places the symbols of components on a floor, and merges them, so that they are drawn with few draw calls. */

import type { Vector2Like } from 'three'
import type { PlacedComponentInfo } from '../../catalogue/records.ts'
import type { BlockBehaviour } from './blockBehaviour.ts'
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

/** Fills in the fields of a placement that servers can leave out: all except `x` and `y`. */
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
  { rotatesOffset, flipYAlsoRotates }: BlockBehaviour,
): PointTransform {
  const { transX: offsetX, transY: offsetY } = placement
  const { scaleX, scaleY, cosine, sine } = scaleAndRotationOf(placement, flipYAlsoRotates)
  const subtractOffset = ({ x, y }: Vector2Like) => ({ x: x - offsetX, y: y - offsetY })
  const rotate = ({ x, y }: Vector2Like) => ({ x: x * cosine - y * sine, y: x * sine + y * cosine })
  return point => {
    const scaledPoint = { x: point.x * scaleX, y: point.y * scaleY }
    const rotatedPoint = rotatesOffset ? rotate(subtractOffset(scaledPoint)) : subtractOffset(rotate(scaledPoint))
    return { x: placement.x + rotatedPoint.x, y: placement.y + rotatedPoint.y }
  }
}

function scaleAndRotationOf({ rotation, scaleX, scaleY, flipX, flipY }: Placement, flipYAlsoRotates: boolean) {
  const degrees = flipY && flipYAlsoRotates ? rotation + 180 : rotation
  const angle = (degrees * Math.PI) / 180
  return {
    scaleX: flipX ? -scaleX : scaleX,
    scaleY: flipY ? -scaleY : scaleY,
    cosine: Math.cos(angle),
    sine: Math.sin(angle),
  }
}

/** The height of 3D models above the floor, in metres. The symbols of other components are lower. */
const modelHeight = 0.1

/**
 * Returns the matrix that places a component's 3D model on the floor, in column-major order. The offset of a model is
 * never rotated, unlike the offset of a symbol.
 */
export function placementMatrixOf(placement: Placement, { flipYAlsoRotates }: BlockBehaviour): number[] {
  const { x, y, transX: offsetX, transY: offsetY } = placement
  const { scaleX, scaleY, cosine, sine } = scaleAndRotationOf(placement, flipYAlsoRotates)
  // biome-ignore format: each line is a column of the matrix
  return [
    scaleX * cosine, scaleX * sine, 0, 0,
    -scaleY * sine, scaleY * cosine, 0, 0,
    0, 0, 1, 0,
    x - offsetX, y - offsetY, modelHeight, 1,
  ]
}

/** Merges the lines and fills of all components, and converts them to the coordinates of the floor. */
export function mergeSymbols(
  components: readonly PlacedSymbol[],
  behaviour: BlockBehaviour,
): Pick<ComponentSymbol, 'lines' | 'fills'> {
  const lines: ColoredVertices = { positions: [], colors: [] }
  const fills: ColoredVertices = { positions: [], colors: [] }
  for (const { info, symbol } of components) {
    const toFloor = createSymbolTransform(info, behaviour)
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

/** Reverses the order of each triangle's vertices. Otherwise, the triangles of mirrored symbols would face down. */
function reverseTriangles({ positions, colors }: ColoredVertices): ColoredVertices {
  return { positions: swapVertices(positions), colors: swapVertices(colors) }
}

/** Swaps the second and third vertex of each triangle. `values` contains three numbers for each vertex. */
function swapVertices(values: readonly number[]): number[] {
  const swapped: number[] = []
  for (let start = 0; start < values.length; start += 9) {
    const [first, second, third] = [start, start + 3, start + 6].map(index => values.slice(index, index + 3))
    swapped.push(...first!, ...third!, ...second!)
  }
  return swapped
}

/** The centre of a component on its floor, and the size of its symbol before scaling and rotation. */
export interface ComponentLocation {
  centre: Vector2Like
  width: number
  height: number
}

/** The triangles that receive the taps on components. */
export interface HitTriangles {
  /** The positions of the corners. There are two triangles for each component. */
  positions: number[]
  /** The component id of each triangle. */
  ids: number[]
}

/** Creates the triangles that receive the taps on components. Components whose symbol has no area are left out. */
export function createHitTriangles(components: readonly PlacedSymbol[], behaviour: BlockBehaviour): HitTriangles {
  const hitTriangles: HitTriangles = { positions: [], ids: [] }
  for (const { info, symbol } of components) {
    if (!symbol.bounds) continue
    const [a, b, c, d] = cornersOf(symbol.bounds).map(createSymbolTransform(info, behaviour)) as FourPoints
    const twoTriangles = [a, b, c, a, c, d]
    for (const { x, y } of twoTriangles) hitTriangles.positions.push(x, y, 0)
    hitTriangles.ids.push(info.id, info.id)
  }
  return hitTriangles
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

/** Returns the locations of the components on their floor. Components whose symbol has no area are left out. */
export function locateComponents(
  components: readonly PlacedSymbol[],
  behaviour: BlockBehaviour,
): IdMap<ComponentLocation> {
  const locations = new IdMap<ComponentLocation>()
  for (const { info, symbol } of components) {
    if (!symbol.bounds) continue
    const { width, height, centre } = symbol.bounds
    locations.set(info.id, { centre: createSymbolTransform(info, behaviour)(centre), width, height })
  }
  return locations
}
