/** Creates the stairs and lifts of a floor. The 2D view shows them as symbols. */

import { edgesOf, lengthOf, type Point } from '../organisation/geometry.ts'
import type { Room } from '../organisation/plan/floorPlan.ts'
import { type WallCoordinates, wallCoordinates } from '../organisation/plan/wallCoordinates.ts'
import { createFaceGeometry, createLineGeometry, type Line } from './geometries.ts'
import { type Geometry, type Vector3, viewModes } from './graphModel.ts'
import { colors } from './materials.ts'
import { flatSurface, materialColor, type Surface } from './surfaces.ts'
import { type Block, createBlockSides, type Side, toVector } from './wallBlocks.ts'

export interface StoreyHeights {
  /** The height of the next floor above this one, or null on the top floor. */
  nextFloor: number | null
  ceiling: number
}

interface Fitting {
  /** The opaque surfaces. */
  solids: Surface[]
  /** The glass surfaces. */
  panes: Surface[]
  /** The symbol in the 2D view. */
  lines: Line[]
}

export function createStairAndLiftGeometries(rooms: readonly Room[], heights: StoreyHeights): Geometry[] {
  const fittings = rooms.map(room => createFitting(room, heights)).filter(fitting => fitting !== undefined)
  const solids = fittings.flatMap(fitting => fitting.solids)
  const panes = fittings.flatMap(fitting => fitting.panes)
  const lines = fittings.flatMap(fitting => fitting.lines)
  const geometries = [
    createFaceGeometry({ materialName: 'painted', hasVertexColors: true, viewMode: viewModes.only3D }, [
      { shapes: solids },
    ]),
    createFaceGeometry({ materialName: 'glass', viewMode: viewModes.only3D }, [{ shapes: panes }]),
    createLineGeometry({ materialName: 'lines', viewMode: viewModes.only2D }, [{ shapes: lines }]),
  ]
  return geometries.filter(({ vertices }) => vertices.length > 0)
}

function createFitting(room: Room, { nextFloor, ceiling }: StoreyHeights): Fitting | undefined {
  const roomFrame = room.doorPosition && createRoomFrame(room, room.doorPosition)
  if (!roomFrame) return undefined
  if (room.type === 'Lift') return createLift(roomFrame)
  if (room.type !== 'Stairs') return undefined
  return nextFloor === null ? createStairsDown(roomFrame) : createStairsUp(roomFrame, nextFloor, ceiling)
}

/**
 * The size and coordinates of a room as seen from its door. `along` is the distance along the wall with the door, from
 * the left, and `across` the distance into the room.
 */
interface RoomFrame {
  coordinates: WallCoordinates
  width: number
  depth: number
}

function createRoomFrame({ outline }: Room, door: Point): RoomFrame | undefined {
  const edges = edgesOf(outline)
  const doorEdgeIndex = edges.findIndex(([start, end]) => isBetween(door, start, end))
  if (doorEdgeIndex < 0) return undefined
  // Outlines are counter-clockwise, so the room is on the left side of all its edges.
  const [start, end] = edges[doorEdgeIndex]!
  const [sideStart, sideEnd] = edges[(doorEdgeIndex + 1) % edges.length]!
  return {
    coordinates: wallCoordinates({ start, end }),
    width: lengthOf(start, end),
    depth: lengthOf(sideStart, sideEnd),
  }
}

/** Whether the point is on the line between two corners, which runs along the x or y axis. */
function isBetween({ x, y }: Point, start: Point, end: Point): boolean {
  const isInRange = (value: number, a: number, b: number) => Math.min(a, b) < value && value < Math.max(a, b)
  if (start.y === end.y) return y === start.y && isInRange(x, start.x, end.x)
  return x === start.x && isInRange(y, start.y, end.y)
}

const stoneColor = '#dcd9d2'
const symbolColor = '#7b868e'
/** The height of the symbols' lines above the floor. */
const symbolHeight = 0.03
/** The space between the door and the first step. */
const landingDepth = 1.2
const maxTreadDepth = 0.29
/** Half the distance between the two flights of stairs. */
const halfGap = 0.1
const halfWallThickness = 0.06

interface StairFlights {
  /** The left and right edges of the flight that begins at the door. */
  firstFlight: readonly [left: number, right: number]
  /** The edges of the flight beside it, which leads from the back of the room towards the door. */
  secondFlight: readonly [left: number, right: number]
  treadDepth: number
  /** The distance of the last step from the door. */
  flightEnd: number
}

function divideIntoFlights({ width, depth }: RoomFrame, treadCount: number): StairFlights {
  const treadDepth = Math.min(maxTreadDepth, (depth - 2 * landingDepth) / treadCount)
  return {
    firstFlight: [halfWallThickness, width / 2 - halfGap],
    secondFlight: [width / 2 + halfGap, width - halfWallThickness],
    treadDepth,
    flightEnd: landingDepth + treadCount * treadDepth,
  }
}

/** Creates stairs with two flights and a landing between them, half a storey above the floor. */
function createStairsUp(roomFrame: RoomFrame, storeyHeight: number, ceiling: number): Fitting {
  const { coordinates, width } = roomFrame
  const landingHeight = storeyHeight / 2
  const stepCount = Math.round(landingHeight / 0.17)
  const flights = divideIntoFlights(roomFrame, stepCount - 1)
  const { firstFlight, secondFlight, treadDepth, flightEnd } = flights
  const blocks: FittingBlock[] = []
  for (let step = 1; step < stepCount; step++) {
    const stepTop = (step * landingHeight) / stepCount
    blocks.push(createLowerStep(flights, step, stepTop))
    // The second flight ends at the ceiling, like the walls.
    if (landingHeight + stepTop < ceiling) blocks.push(createUpperStep(flights, step, landingHeight + stepTop))
  }
  blocks.push(createLanding(roomFrame, flights, landingHeight))
  const treadStarts = Array.from({ length: stepCount }, (_, step) => landingDepth + step * treadDepth)
  const treadLines = treadStarts.flatMap(start => [
    createTreadLine(coordinates, firstFlight, start),
    createTreadLine(coordinates, secondFlight, start),
  ])
  return {
    solids: blocks.flatMap(({ block, sides }) => createBlockSides(coordinates, block, sides, stoneColor)),
    panes: [createRailing(coordinates, width / 2, flightEnd, landingHeight, 0.9)],
    lines: [...treadLines, ...createArrow(coordinates, flights)],
  }
}

interface FittingBlock {
  block: Block
  /** The sides that can be seen. */
  sides: Side[]
}

/** Creates a step of the first flight. It is solid down to the floor. */
function createLowerStep({ firstFlight, treadDepth }: StairFlights, step: number, top: number): FittingBlock {
  const start = landingDepth + (step - 1) * treadDepth
  const block: Block = { along: firstFlight, across: [start, start + treadDepth], height: [0, top] }
  return { block, sides: ['right', 'top', 'start', 'end'] }
}

/** Creates a step of the second flight, which leads back towards the door. */
function createUpperStep(
  { secondFlight, treadDepth, flightEnd }: StairFlights,
  step: number,
  top: number,
): FittingBlock {
  const thickness = 0.3
  const start = flightEnd - step * treadDepth
  const block: Block = { along: secondFlight, across: [start, start + treadDepth], height: [top - thickness, top] }
  return { block, sides: ['left', 'right', 'top', 'start', 'end'] }
}

function createLanding({ depth }: RoomFrame, flights: StairFlights, height: number): FittingBlock {
  const { firstFlight, secondFlight, flightEnd } = flights
  const thickness = 0.2
  const block: Block = {
    along: [firstFlight[0], secondFlight[1]],
    across: [flightEnd, depth - halfWallThickness],
    height: [height - thickness, height],
  }
  return { block, sides: ['right', 'top', 'bottom'] }
}

/**
 * Creates stairs to the floor below. They are flat, because scenes don't show what is below a floor, but get darker.
 */
function createStairsDown(roomFrame: RoomFrame): Fitting {
  const { coordinates } = roomFrame
  const stepColors = [
    ...['#cfcdc7', '#c2c1bc', '#b5b5b1', '#a8a9a6', '#9b9d9b'],
    ...['#8e9190', '#818585', '#74797a', '#676d6f'],
  ]
  const flights = divideIntoFlights(roomFrame, stepColors.length)
  const { firstFlight, treadDepth, flightEnd } = flights
  const stepStarts = stepColors.map((_, step) => landingDepth + step * treadDepth)
  const solids = stepStarts.flatMap((start, step) => {
    const block: Block = { along: firstFlight, across: [start, start + treadDepth], height: [0, 0.02] }
    return createBlockSides(coordinates, block, ['top'], stepColors[step])
  })
  const treadLines = stepStarts.map(start => createTreadLine(coordinates, firstFlight, start))
  const railing = createRailing(coordinates, firstFlight[1] + halfGap / 2, flightEnd, 0, 0.95)
  return { solids, panes: [railing], lines: [...treadLines, ...createArrow(coordinates, flights)] }
}

/** Creates the line of a step in the 2D view. `distance` is the distance from the door. */
function createTreadLine(
  coordinates: WallCoordinates,
  [left, right]: readonly [left: number, right: number],
  distance: number,
): Line {
  return {
    color: symbolColor,
    points: [toVector(coordinates, left, distance, symbolHeight), toVector(coordinates, right, distance, symbolHeight)],
  }
}

/** Creates the glass railing beside a flight. It rises from the floor to `endHeight`. */
function createRailing(
  coordinates: WallCoordinates,
  along: number,
  flightEnd: number,
  endHeight: number,
  railingHeight: number,
): Surface {
  return flatSurface(materialColor, [
    toVector(coordinates, along, landingDepth, 0),
    toVector(coordinates, along, flightEnd, endHeight),
    toVector(coordinates, along, flightEnd, endHeight + railingHeight),
    toVector(coordinates, along, landingDepth, railingHeight),
  ])
}

/** Creates an arrow on the first flight, which points away from the door. */
function createArrow(coordinates: WallCoordinates, { firstFlight: [left, right], flightEnd }: StairFlights): Line[] {
  const middle = (left + right) / 2
  const pointAt = (offset: number, distance: number): Vector3 =>
    toVector(coordinates, middle + offset, distance, symbolHeight)
  const tip = pointAt(0, flightEnd)
  return [
    { color: symbolColor, points: [pointAt(0, landingDepth - 0.3), tip] },
    { color: symbolColor, points: [pointAt(-0.15, flightEnd - 0.25), tip, pointAt(0.15, flightEnd - 0.25)] },
  ]
}

/** Creates a cabin without a front, with a handrail at the back. The symbol is a crossed rectangle. */
function createLift({ coordinates, width, depth }: RoomFrame): Fitting {
  const distanceToWall = 0.16
  const panelThickness = 0.04
  const [left, right] = [distanceToWall, width - distanceToWall]
  const [front, back] = [distanceToWall, depth - distanceToWall]
  const height = [0, 2.2] as const
  const leftPanel: Block = { along: [left - panelThickness, left], across: [front, back], height }
  const rightPanel: Block = { along: [right, right + panelThickness], across: [front, back], height }
  const backPanel: Block = { along: [left, right], across: [back, back + panelThickness], height }
  const handrail: Block = { along: [left + 0.1, right - 0.1], across: [back - 0.08, back - 0.05], height: [0.9, 0.94] }
  const solids = [
    ...createBlockSides(coordinates, leftPanel, ['end', 'top', 'start'], colors.steel),
    ...createBlockSides(coordinates, rightPanel, ['start', 'top', 'end'], colors.steel),
    ...createBlockSides(coordinates, backPanel, ['right', 'top'], '#cfdbe0'),
    ...createBlockSides(coordinates, handrail, ['right', 'top'], colors.graphite),
  ]
  const cornerAt = (along: number, across: number) => toVector(coordinates, along, across, symbolHeight)
  const [a, b, c, d] = [cornerAt(left, front), cornerAt(right, front), cornerAt(right, back), cornerAt(left, back)]
  const lines = [
    { color: symbolColor, points: [a, b, c, d, a] },
    { color: symbolColor, points: [a, c] },
    { color: symbolColor, points: [b, d] },
  ]
  return { solids, panes: [], lines }
}
