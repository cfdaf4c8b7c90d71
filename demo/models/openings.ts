/** What doors and windows have in common: their geometries, frames, glass panes and tap areas. */

import type { Opening, Wall } from '../organisation/plan/floorPlan.ts'
import { spanOfOpening, type WallCoordinates, wallCoordinates } from '../organisation/plan/wallCoordinates.ts'
import { createFaceGeometry, createLineGeometry, type GeometryPart, type Line } from './geometries.ts'
import { type Geometry, viewModes } from './graphModel.ts'
import { colors } from './materials.ts'
import type { Surface } from './surfaces.ts'
import { type Block, createBlockSides, createTapBlock, type Side } from './wallBlocks.ts'

export interface PlacedOpening<SomeOpening extends Opening> {
  id: number
  wall: Wall
  opening: SomeOpening
}

/** The object types of the geometries that belong to a door or window. */
export interface OpeningObjectTypes {
  /** The object in the 3D view. */
  body: number
  /** The lines in the 2D view. */
  line: number
  /** The coloured surface in the 2D view. */
  surface: number
  /** The invisible object that reacts to taps. */
  trigger: number
}

/** The functions that create the visible geometries of a door or window. */
export interface OpeningRenderer<SomeOpening> {
  createBody(wall: Wall, opening: SomeOpening): Surface[]
  createSurface(wall: Wall, opening: SomeOpening): Surface[]
  createLines(wall: Wall, opening: SomeOpening): Line[]
}

export const openingLineColor = '#5d6a75'
/** The height of the coloured surfaces in the 2D view. They must be above the floors of the rooms. */
export const surfaceHeight = 0.015
export const lineHeight = surfaceHeight + 0.01

export function createOpeningGeometries<SomeOpening extends Opening>(
  objectTypes: OpeningObjectTypes,
  openings: readonly PlacedOpening<SomeOpening>[],
  { createBody, createSurface, createLines }: OpeningRenderer<SomeOpening>,
): Geometry[] {
  if (openings.length === 0) return []
  const painted = { materialName: 'painted', hasVertexColors: true }
  const bodies = createParts(openings, objectTypes.body, createBody)
  const surfaces = createParts(openings, objectTypes.surface, createSurface)
  const lines = createParts(openings, objectTypes.line, createLines)
  const tapAreas = createParts(openings, objectTypes.trigger, createTapArea)
  return [
    createFaceGeometry({ ...painted, viewMode: viewModes.only3D }, bodies),
    createFaceGeometry({ ...painted, viewMode: viewModes.only2D }, surfaces),
    createLineGeometry({ materialName: 'lines', viewMode: viewModes.only2D }, lines),
    createFaceGeometry({ materialName: 'unseen' }, tapAreas),
  ]
}

/** Creates the part of a geometry that belongs to each opening. */
function createParts<SomeOpening extends Opening, Shape>(
  openings: readonly PlacedOpening<SomeOpening>[],
  objType: number,
  createShapes: (wall: Wall, opening: SomeOpening) => Shape[],
): GeometryPart<Shape>[] {
  return openings.map(({ id, wall, opening }) => ({
    identity: { objType, objId: id },
    shapes: createShapes(wall, opening),
  }))
}

/** Creates the glass of windows and glass doors. */
export function createPaneGeometries(openings: readonly PlacedOpening<Opening>[]): Geometry[] {
  if (openings.length === 0) return []
  const panes = openings.flatMap(({ wall, opening }) => {
    const { coordinates, span, heights } = measureOpening(wall, opening)
    return createBlockSides(coordinates, { along: span, across: [0, 0], height: heights }, ['left'])
  })
  return [createFaceGeometry({ materialName: 'glass', viewMode: viewModes.only3D }, [{ shapes: panes }])]
}

interface OpeningDimensions {
  coordinates: WallCoordinates
  /** The positions of the opening's edges along the wall. */
  span: [start: number, end: number]
  /** The heights of the opening's lower and upper edges. */
  heights: [bottom: number, top: number]
  halfThickness: number
}

export function measureOpening(wall: Wall, opening: Opening): OpeningDimensions {
  const coordinates = wallCoordinates(wall)
  return {
    coordinates,
    span: spanOfOpening(coordinates, opening),
    heights: [opening.sillHeight, opening.sillHeight + opening.height],
    halfThickness: wall.thickness / 2,
  }
}

const frameWidth = 0.06

/** Creates the two sides and the top of a frame. `depth` is the distance from the middle of the wall to its front. */
export function createFrame(wall: Wall, opening: Opening, depth: number): Surface[] {
  const {
    span: [start, end],
    heights: [bottom, top],
  } = measureOpening(wall, opening)
  return [
    ...createFrameBar(wall, depth, [start, start + frameWidth], [bottom, top], 'end'),
    ...createFrameBar(wall, depth, [end - frameWidth, end], [bottom, top], 'start'),
    ...createFrameBar(wall, depth, [start, end], [top - frameWidth, top], 'bottom'),
  ]
}

/** Creates a bar of a frame. Besides its front and back, only the side that faces the opening can be seen. */
export function createFrameBar(
  wall: Wall,
  depth: number,
  along: Block['along'],
  height: Block['height'],
  innerSide: Side,
): Surface[] {
  const block: Block = { along, across: [-depth, depth], height }
  return createBlockSides(wallCoordinates(wall), block, ['left', 'right', innerSide], colors.white)
}

/** Creates a horizontal surface that fills the opening in the 2D view. */
export function createOpeningSurface(wall: Wall, opening: Opening, color: string): Surface[] {
  const { coordinates, span, halfThickness } = measureOpening(wall, opening)
  const block: Block = { along: span, across: [-halfThickness, halfThickness], height: [0, surfaceHeight] }
  return createBlockSides(coordinates, block, ['top'], color)
}

/** Creates the block that reacts to taps. It is thicker than the wall, so that users can tap it from all sides. */
function createTapArea(wall: Wall, opening: Opening): Surface[] {
  const { coordinates, span, heights, halfThickness } = measureOpening(wall, opening)
  const distance = halfThickness + 0.12
  return [createTapBlock(coordinates, { along: span, across: [-distance, distance], height: heights })]
}
