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

/** The model of the stairs or the lift in a room. */
interface StairsOrLift {
  /** The opaque surfaces. */
  solids: Surface[]
  /** The glass surfaces. */
  panes: Surface[]
  /** The symbol in the 2D view. */
  lines: Line[]
}

export function createStairAndLiftGeometries(rooms: readonly Room[], heights: StoreyHeights): Geometry[] {
  const stairsAndLifts = rooms.map(room => createStairsOrLift(room, heights)).filter(model => model !== undefined)
  const solids = stairsAndLifts.flatMap(model => model.solids)
  const panes = stairsAndLifts.flatMap(model => model.panes)
  const lines = stairsAndLifts.flatMap(model => model.lines)
  const geometries = [
    createFaceGeometry({ materialName: 'painted', hasVertexColors: true, viewMode: viewModes.only3D }, [
      { shapes: solids },
    ]),
    createFaceGeometry({ materialName: 'glass', viewMode: viewModes.only3D }, [{ shapes: panes }]),
    createLineGeometry({ materialName: 'lines', viewMode: viewModes.only2D }, [{ shapes: lines }]),
  ]
  return geometries.filter(({ vertices }) => vertices.length > 0)
}

/** Creates the stairs or the lift in a room, or returns undefined if the room has neither. */
function createStairsOrLift(room: Room, { nextFloor, ceiling }: StoreyHeights): StairsOrLift | undefined {
  const measuredRoom = room.doorPosition && measureRoom(room, room.doorPosition)
  if (!measuredRoom) return undefined
  if (room.type === 'Lift') return createLift(measuredRoom)
  if (room.type !== 'Stairs') return undefined
  return nextFloor === null ? createStairsDown(measuredRoom) : createStairsUp(measuredRoom, nextFloor, ceiling)
}

/**
 * The size of a room, and its coordinates as seen from its door. `along` is the distance along the wall with the door,
 * from the left, and `across` the distance into the room.
 */
interface MeasuredRoom {
  coordinates: WallCoordinates
  width: number
  depth: number
}

function measureRoom({ outline }: Room, door: Point): MeasuredRoom | undefined {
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

function divideIntoFlights({ width, depth }: MeasuredRoom, treadCount: number): StairFlights {
  const treadDepth = Math.min(maxTreadDepth, (depth - 2 * landingDepth) / treadCount)
  return {
    firstFlight: [halfWallThickness, width / 2 - halfGap],
    secondFlight: [width / 2 + halfGap, width - halfWallThickness],
    treadDepth,
    flightEnd: landingDepth + treadCount * treadDepth,
  }
}

/** Creates stairs with two flights and a landing between them, half a storey above the floor. */
function createStairsUp(measuredRoom: MeasuredRoom, storeyHeight: number, ceiling: number): StairsOrLift {
  const { coordinates, width } = measuredRoom
  const landingHeight = storeyHeight / 2
  const stepCount = Math.round(landingHeight / 0.17)
  const flights = divideIntoFlights(measuredRoom, stepCount - 1)
  const { firstFlight, secondFlight, treadDepth, flightEnd } = flights
  const steps = createSteps(flights, stepCount, landingHeight, ceiling)
  const blocks = [...steps, createLanding(measuredRoom, flights, landingHeight)]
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

interface VisibleBlock {
  block: Block
  /** The sides that can be seen. */
  sides: Side[]
}

/** Creates the steps of both flights. */
function createSteps(flights: StairFlights, stepCount: number, landingHeight: number, ceiling: number): VisibleBlock[] {
  const steps: VisibleBlock[] = []
  for (let step = 1; step < stepCount; step++) {
    const heightInFlight = (step * landingHeight) / stepCount
    const heightInSecondFlight = landingHeight + heightInFlight
    steps.push(createStepOfFirstFlight(flights, step, heightInFlight))
    // The second flight ends at the ceiling, like the walls.
    if (heightInSecondFlight < ceiling) steps.push(createStepOfSecondFlight(flights, step, heightInSecondFlight))
  }
  return steps
}

/** Creates a step of the first flight. It is solid down to the floor. */
function createStepOfFirstFlight({ firstFlight, treadDepth }: StairFlights, step: number, top: number): VisibleBlock {
  const start = landingDepth + (step - 1) * treadDepth
  const block: Block = { along: firstFlight, across: [start, start + treadDepth], height: [0, top] }
  return { block, sides: ['right', 'top', 'start', 'end'] }
}

/** Creates a step of the second flight, which leads back towards the door. */
function createStepOfSecondFlight(
  { secondFlight, treadDepth, flightEnd }: StairFlights,
  step: number,
  top: number,
): VisibleBlock {
  const thickness = 0.3
  const start = flightEnd - step * treadDepth
  const block: Block = { along: secondFlight, across: [start, start + treadDepth], height: [top - thickness, top] }
  return { block, sides: ['left', 'right', 'top', 'start', 'end'] }
}

function createLanding({ depth }: MeasuredRoom, flights: StairFlights, height: number): VisibleBlock {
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
 * Creates stairs to the floor below. They are flat, because scenes don't show what is below a floor. Instead, each step
 * is darker than the previous one.
 */
function createStairsDown(measuredRoom: MeasuredRoom): StairsOrLift {
  const { coordinates } = measuredRoom
  const stepColors = [
    ...['#cfcdc7', '#c2c1bc', '#b5b5b1', '#a8a9a6', '#9b9d9b'],
    ...['#8e9190', '#818585', '#74797a', '#676d6f'],
  ]
  const flights = divideIntoFlights(measuredRoom, stepColors.length)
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

interface LiftCabin {
  left: number
  right: number
  front: number
  back: number
}

function createLift({ coordinates, width, depth }: MeasuredRoom): StairsOrLift {
  const distanceToWall = 0.16
  const cabin: LiftCabin = {
    left: distanceToWall,
    right: width - distanceToWall,
    front: distanceToWall,
    back: depth - distanceToWall,
  }
  return { solids: createLiftPanels(coordinates, cabin), panes: [], lines: createLiftSymbol(coordinates, cabin) }
}

/** Creates the three sides of a cabin without a front, and a handrail at the back. */
function createLiftPanels(coordinates: WallCoordinates, { left, right, front, back }: LiftCabin): Surface[] {
  const panelThickness = 0.04
  const height = [0, 2.2] as const
  const leftPanel: Block = { along: [left - panelThickness, left], across: [front, back], height }
  const rightPanel: Block = { along: [right, right + panelThickness], across: [front, back], height }
  const backPanel: Block = { along: [left, right], across: [back, back + panelThickness], height }
  const handrail: Block = { along: [left + 0.1, right - 0.1], across: [back - 0.08, back - 0.05], height: [0.9, 0.94] }
  return [
    ...createBlockSides(coordinates, leftPanel, ['end', 'top', 'start'], colors.steel),
    ...createBlockSides(coordinates, rightPanel, ['start', 'top', 'end'], colors.steel),
    ...createBlockSides(coordinates, backPanel, ['right', 'top'], '#cfdbe0'),
    ...createBlockSides(coordinates, handrail, ['right', 'top'], colors.graphite),
  ]
}

/** Creates a rectangle with its two diagonals. */
function createLiftSymbol(coordinates: WallCoordinates, { left, right, front, back }: LiftCabin): Line[] {
  const cornerAt = (along: number, across: number) => toVector(coordinates, along, across, symbolHeight)
  const [a, b, c, d] = [cornerAt(left, front), cornerAt(right, front), cornerAt(right, back), cornerAt(left, back)]
  return [
    { color: symbolColor, points: [a, b, c, d, a] },
    { color: symbolColor, points: [a, c] },
    { color: symbolColor, points: [b, d] },
  ]
}
