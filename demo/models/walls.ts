/** Creates the walls and columns of a floor. Each wall consists of blocks between, above and below its openings. */

import { boundsOf, isInsidePolygon, type Point } from '../organisation/geometry.ts'
import type { FloorPlan, Opening } from '../organisation/plan/floorPlan.ts'
import { spanOfOpening, type WallCoordinates, wallCoordinates } from '../organisation/plan/wallCoordinates.ts'
import { findWallAt } from '../organisation/plan/walls.ts'
import { createFaceGeometry, createLineGeometry, createOutline } from './geometries.ts'
import { type Geometry, viewModes } from './graphModel.ts'
import { boxSides, boxTop, materialColor, type Surface } from './surfaces.ts'
import { type Block, createBlockSide, type Side } from './wallBlocks.ts'
import { createWallEdges, wallEdgeColor } from './wallEdges.ts'
import { addWallHeights, type WallHeights, type WallWithHeight } from './wallHeights.ts'

interface WallSurface {
  surface: Surface
  materialName: string
  viewMode: number
}

export function createWallGeometries(plan: FloorPlan, heights: WallHeights): Geometry[] {
  const walls = addWallHeights(plan, heights)
  // The columns are slightly higher than the inner walls, so that their tops are visible.
  const columnHeight = heights.inner + 0.02
  const surfaces = [
    ...walls.flatMap(wall => createWallSurfaces(plan, walls, wall)),
    ...plan.columns.flatMap(column => createColumnSurfaces(column, columnHeight)),
  ]
  const columnEdges = plan.columns.map(column => createOutline(column, columnHeight + 0.01, wallEdgeColor))
  const edges = [...createWallEdges(walls), ...columnEdges]
  return [
    ...createGeometriesByMaterial(surfaces),
    createLineGeometry({ materialName: 'lines', viewMode: viewModes.only2D }, [{ shapes: edges }]),
  ]
}

/** Creates one geometry for all surfaces that have the same material and view mode. */
function createGeometriesByMaterial(wallSurfaces: readonly WallSurface[]): Geometry[] {
  const groups = new Map<string, { materialName: string; viewMode: number; shapes: Surface[] }>()
  for (const { surface, materialName, viewMode } of wallSurfaces) {
    const key = `${materialName} ${viewMode}`
    const group = groups.get(key) ?? { materialName, viewMode, shapes: [] }
    group.shapes.push(surface)
    groups.set(key, group)
  }
  return [...groups.values()].map(({ shapes, ...options }) => createFaceGeometry(options, [{ shapes }]))
}

function createColumnSurfaces(column: readonly Point[], height: number): WallSurface[] {
  const { left, right, bottom, top } = boundsOf(column)
  const size = [right - left, top - bottom, height] as const
  const position = [(left + right) / 2, (bottom + top) / 2, 0] as const
  const sides = boxSides(materialColor, size, position)
  return [
    { surface: boxTop(materialColor, size, position), materialName: 'wall top', viewMode: viewModes.all },
    ...sides.map(surface => ({ surface, materialName: 'wall', viewMode: viewModes.all })),
  ]
}

function createWallSurfaces(plan: FloorPlan, walls: readonly WallWithHeight[], wall: WallWithHeight): WallSurface[] {
  const coordinates = wallCoordinates(wall)
  const surfaces: WallSurface[] = []
  for (const block of divideIntoBlocks(walls, wall, coordinates)) {
    const viewMode = block.isAtOpening ? viewModes.only3D : viewModes.all
    for (const side of block.sides) {
      const surface = createBlockSide(coordinates, block, side)
      surfaces.push({ surface, materialName: materialOf(plan, wall, coordinates, block, side), viewMode })
    }
  }
  return surfaces
}

interface WallBlock extends Block {
  /** The sides that can be seen. */
  sides: Side[]
  /** Whether the block is above or below a door or window. The 2D view shows the openings instead. */
  isAtOpening: boolean
}

/** Divides a wall into blocks: the parts between its openings, and the parts around each opening. */
function divideIntoBlocks(
  walls: readonly WallWithHeight[],
  wall: WallWithHeight,
  coordinates: WallCoordinates,
): WallBlock[] {
  const meetsWallAtStart = findWallAt(walls, wall.start) !== undefined
  const meetsWallAtEnd = findWallAt(walls, wall.end) !== undefined
  // Where two inner walls meet at a corner, both extend to fill it.
  const cornerExtension = wall.isOuter ? 0 : wall.thickness / 2
  const wallStart = meetsWallAtStart ? 0 : -cornerExtension
  const wallEnd = coordinates.wallLength + (meetsWallAtEnd ? 0 : cornerExtension)
  const blocks: WallBlock[] = []
  let solidStart = wallStart
  for (const opening of sortedOpeningsOf(wall, coordinates)) {
    const [openingStart, openingEnd] = spanOfOpening(coordinates, opening)
    blocks.push(createSolidBlock(wall, solidStart, openingStart))
    blocks.push(...createBlocksAtOpening(wall, coordinates, opening))
    solidStart = openingEnd
  }
  blocks.push(createSolidBlock(wall, solidStart, wallEnd))
  // Ends that meet another wall can't be seen.
  if (!meetsWallAtStart) blocks[0]!.sides.push('start')
  if (!meetsWallAtEnd) blocks.at(-1)!.sides.push('end')
  return blocks.filter(({ height: [bottom, top] }) => top > bottom)
}

/** Returns the doors and windows in their order along the wall. */
function sortedOpeningsOf({ doors, windows }: WallWithHeight, coordinates: WallCoordinates): Opening[] {
  const startOf = (opening: Opening) => spanOfOpening(coordinates, opening)[0]
  return [...doors, ...windows].sort((a, b) => startOf(a) - startOf(b))
}

/** Creates a part of the wall without openings. */
function createSolidBlock({ thickness, height }: WallWithHeight, start: number, end: number): WallBlock {
  return {
    along: [start, end],
    across: [-thickness / 2, thickness / 2],
    height: [0, height],
    sides: ['left', 'right', 'top'],
    isAtOpening: false,
  }
}

/** Creates the parts of the wall below and above an opening, and the two sides of the opening. */
function createBlocksAtOpening(wall: WallWithHeight, coordinates: WallCoordinates, opening: Opening): WallBlock[] {
  const [start, end] = spanOfOpening(coordinates, opening)
  const bottom = opening.sillHeight
  const top = opening.sillHeight + opening.height
  // The parts overlap with the wall beside the opening. Otherwise, light would shine through between them.
  const overlap = 0.01
  const commonFields = { across: [-wall.thickness / 2, wall.thickness / 2], isAtOpening: true } as const
  const startSide: WallBlock = {
    ...commonFields,
    along: [start, start],
    height: [bottom, Math.min(top, wall.height)],
    sides: ['end'],
  }
  const endSide: WallBlock = { ...startSide, along: [end, end], sides: ['start'] }
  const partBelow: WallBlock = {
    ...commonFields,
    along: [start - overlap, end + overlap],
    height: [0, Math.min(bottom, wall.height)],
    sides: ['left', 'right', 'top'],
  }
  const partAbove: WallBlock = {
    ...partBelow,
    height: [top, wall.height],
    sides: ['left', 'right', 'top', 'bottom'],
  }
  return [startSide, endSide, partBelow, partAbove]
}

/**
 * Returns the name of the material. The sides of outer walls that can be seen from outside have the facade's material.
 */
function materialOf(
  { outline }: FloorPlan,
  wall: WallWithHeight,
  coordinates: WallCoordinates,
  block: WallBlock,
  side: Side,
): string {
  const isTopOfWall = side === 'top' && block.height[1] >= wall.height
  if (isTopOfWall) return 'wall top'
  const pointOutside = pointBesideWall(wall, coordinates, block, side)
  const isFacade = wall.isOuter && pointOutside && !isInsidePolygon(outline, pointOutside)
  return isFacade ? 'facade' : 'wall'
}

/** Returns a point in front of this side of the wall, or undefined if the side is within an opening. */
function pointBesideWall(
  { thickness }: WallWithHeight,
  { wallLength, pointAt }: WallCoordinates,
  { along: [start, end] }: WallBlock,
  side: Side,
): Point | undefined {
  const distance = 0.1
  if (side === 'left') return pointAt(wallLength / 2, thickness / 2 + distance)
  if (side === 'right') return pointAt(wallLength / 2, -thickness / 2 - distance)
  if (side === 'start' && start <= 0) return pointAt(-distance, 0)
  if (side === 'end' && end >= wallLength) return pointAt(wallLength + distance, 0)
  return undefined
}
