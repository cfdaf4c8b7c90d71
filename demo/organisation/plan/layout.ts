/** Divides a floor into a corridor and strips of rooms. Lengths are in metres. */

import { type Point, type Rectangle, rectangleCorners, roundToCentimetres } from '../geometry.ts'

/**
 * The shape of a floor:
 * - "straight": a corridor with rooms on both sides.
 * - "ring": a corridor around a core of inner rooms, with more rooms around it.
 * - "lShaped": a straight part, and a wing at its right end.
 * - "hall": parallel aisles with rooms on both sides, as in a storage building.
 */
export type FloorShape = { width: number; roomDepth: number } & (
  | { kind: 'straight' }
  | { kind: 'ring'; coreDepth: number }
  | { kind: 'lShaped'; wingLength: number }
  | { kind: 'hall'; aisleCount: number }
)

export interface Layout {
  outline: Point[]
  corridor: Corridor
  strips: Strip[]
}

interface Corridor {
  outline: Point[]
  holes: Point[][]
  labelPosition: Point
  /** The position of the building's entrance. */
  doorPosition: Point
}

/**
 * A strip of rooms beside the corridor, with coordinates of its own. The origin is a corner at the strip's back wall. x
 * is measured along the back wall, and y from the back wall to the doors at the corridor.
 */
export interface Strip {
  origin: Point
  /** The angle of the strip's x axis in degrees, counter-clockwise. */
  rotation: 0 | 90 | 180 | 270
  length: number
  depth: number
  /** Whether the strip has no outer wall, and so no windows. */
  isInner?: boolean
}

const corridorWidth = 2.4

export function createLayout(shape: FloorShape): Layout {
  switch (shape.kind) {
    case 'straight':
      return createStraightLayout(shape.width, shape.roomDepth)
    case 'ring':
      return createRingLayout(shape.width, shape.roomDepth, shape.coreDepth)
    case 'lShaped':
      return createLShapedLayout(shape.width, shape.roomDepth, shape.wingLength)
    case 'hall':
      return createHallLayout(shape.width, shape.roomDepth, shape.aisleCount)
  }
}

/** Creates a strip that fills a rectangle. The doors are on the named side of it. */
function createStrip(rectangle: Rectangle, doorSide: 'top' | 'bottom' | 'left' | 'right'): Strip {
  const { left, bottom, right, top } = rectangle
  const width = roundToCentimetres(right - left)
  const height = roundToCentimetres(top - bottom)
  switch (doorSide) {
    case 'top':
      return { origin: { x: left, y: bottom }, rotation: 0, length: width, depth: height }
    case 'bottom':
      return { origin: { x: right, y: top }, rotation: 180, length: width, depth: height }
    case 'left':
      return { origin: { x: right, y: bottom }, rotation: 90, length: height, depth: width }
    case 'right':
      return { origin: { x: left, y: top }, rotation: 270, length: height, depth: width }
  }
}

function createStraightLayout(width: number, roomDepth: number): Layout {
  const corridorTop = roomDepth + corridorWidth
  const top = corridorTop + roomDepth
  const corridorMiddle = roomDepth + corridorWidth / 2
  return {
    outline: rectangleCorners({ left: 0, bottom: 0, right: width, top }),
    corridor: {
      outline: rectangleCorners({ left: 0, bottom: roomDepth, right: width, top: corridorTop }),
      holes: [],
      labelPosition: { x: width / 2, y: corridorMiddle },
      doorPosition: { x: 0, y: corridorMiddle },
    },
    strips: [
      createStrip({ left: 0, bottom: 0, right: width, top: roomDepth }, 'top'),
      createStrip({ left: 0, bottom: corridorTop, right: width, top }, 'bottom'),
    ],
  }
}

function createRingLayout(width: number, roomDepth: number, coreDepth: number): Layout {
  const core = {
    left: corridorWidth,
    bottom: roomDepth + corridorWidth,
    right: width - corridorWidth,
    top: roomDepth + corridorWidth + coreDepth,
  }
  const corridorTop = core.top + corridorWidth
  const top = corridorTop + roomDepth
  return {
    outline: rectangleCorners({ left: 0, bottom: 0, right: width, top }),
    corridor: {
      outline: rectangleCorners({ left: 0, bottom: roomDepth, right: width, top: corridorTop }),
      holes: [rectangleCorners(core)],
      labelPosition: { x: width / 2, y: roomDepth + corridorWidth / 2 },
      doorPosition: { x: 0, y: top / 2 },
    },
    strips: [
      { ...createStrip(core, 'bottom'), isInner: true },
      createStrip({ left: 0, bottom: 0, right: width, top: roomDepth }, 'top'),
      createStrip({ left: 0, bottom: corridorTop, right: width, top }, 'bottom'),
    ],
  }
}

/** The wing is at the right end of the main part, above it in the plan. */
function createLShapedLayout(width: number, roomDepth: number, wingLength: number): Layout {
  const corridorTop = roomDepth + corridorWidth
  const mainPartTop = corridorTop + roomDepth
  const wingTop = mainPartTop + wingLength
  const wingLeft = width - mainPartTop
  const wingCorridorLeft = wingLeft + roomDepth
  const wingCorridorRight = wingCorridorLeft + corridorWidth
  const corridorMiddle = roomDepth + corridorWidth / 2
  return {
    outline: [
      { x: 0, y: 0 },
      { x: width, y: 0 },
      { x: width, y: wingTop },
      { x: wingLeft, y: wingTop },
      { x: wingLeft, y: mainPartTop },
      { x: 0, y: mainPartTop },
    ],
    corridor: {
      outline: [
        { x: 0, y: roomDepth },
        { x: width, y: roomDepth },
        { x: width, y: corridorTop },
        { x: wingCorridorRight, y: corridorTop },
        { x: wingCorridorRight, y: wingTop },
        { x: wingCorridorLeft, y: wingTop },
        { x: wingCorridorLeft, y: corridorTop },
        { x: 0, y: corridorTop },
      ],
      holes: [],
      labelPosition: { x: width / 3, y: corridorMiddle },
      doorPosition: { x: 0, y: corridorMiddle },
    },
    strips: [
      createStrip({ left: 0, bottom: 0, right: width, top: roomDepth }, 'top'),
      createStrip({ left: 0, bottom: corridorTop, right: wingCorridorLeft, top: mainPartTop }, 'bottom'),
      createStrip({ left: wingCorridorRight, bottom: corridorTop, right: width, top: wingTop }, 'left'),
      createStrip({ left: wingLeft, bottom: mainPartTop, right: wingCorridorLeft, top: wingTop }, 'right'),
    ],
  }
}

/** The aisles are connected by a passage at the left side of the floor. Aisles and passage form one corridor. */
function createHallLayout(width: number, roomDepth: number, aisleCount: number): Layout {
  const sectionDepth = 2 * roomDepth + corridorWidth
  const top = aisleCount * sectionDepth
  /** Each section consists of an aisle and the rooms on both sides of it. */
  const sections = Array.from({ length: aisleCount }, (_, index) => {
    const bottom = index * sectionDepth
    const aisleBottom = bottom + roomDepth
    return { bottom, aisleBottom, aisleTop: aisleBottom + corridorWidth, top: bottom + sectionDepth }
  })
  return {
    outline: rectangleCorners({ left: 0, bottom: 0, right: width, top }),
    corridor: {
      outline: [
        { x: 0, y: 0 },
        { x: corridorWidth, y: 0 },
        ...sections.flatMap(({ aisleBottom, aisleTop }) => [
          { x: corridorWidth, y: aisleBottom },
          { x: width, y: aisleBottom },
          { x: width, y: aisleTop },
          { x: corridorWidth, y: aisleTop },
        ]),
        { x: corridorWidth, y: top },
        { x: 0, y: top },
      ],
      holes: [],
      labelPosition: { x: corridorWidth / 2, y: top / 2 },
      doorPosition: { x: 0, y: top / 2 },
    },
    strips: sections.flatMap(section => [
      createStrip({ left: corridorWidth, bottom: section.bottom, right: width, top: section.aisleBottom }, 'top'),
      createStrip({ left: corridorWidth, bottom: section.aisleTop, right: width, top: section.top }, 'bottom'),
    ]),
  }
}
