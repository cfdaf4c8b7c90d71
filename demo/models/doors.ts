/** Creates the doors of a floor: the doors themselves for the 3D view, and their symbols for the 2D view. */

import type { Door, Wall } from '../organisation/plan/floorPlan.ts'
import { isHingeAtEnd, type WallCoordinates } from '../organisation/plan/wallCoordinates.ts'
import type { Line } from './geometries.ts'
import { type Geometry, objectType } from './graphModel.ts'
import { colors } from './materials.ts'
import {
  createFrame,
  createOpeningGeometries,
  createOpeningSurface,
  createPaneGeometries,
  lineHeight,
  measureOpening,
  openingLineColor,
  type PlacedOpening,
  surfaceHeight,
} from './openings.ts'
import type { Surface } from './surfaces.ts'
import { type Block, createBlockSides, toVector } from './wallBlocks.ts'

const doorObjectTypes = {
  body: objectType.door,
  line: objectType.doorLine,
  surface: objectType.doorSurface,
  trigger: objectType.doorTrigger,
}

/**
 * Creates the geometries of all doors of a floor. `isSimplified` leaves out details that nobody would see on floors
 * with thousands of doors.
 */
export function createDoorGeometries(doors: readonly PlacedOpening<Door>[], isSimplified: boolean): Geometry[] {
  const renderer = {
    createBody: (wall: Wall, door: Door) => createDoorBody(wall, door, isSimplified),
    createSurface: createDoorSurface,
    createLines: createDoorLines,
  }
  const glassDoors = doors.filter(({ opening }) => isGlassDoor(opening))
  return [...createOpeningGeometries(doorObjectTypes, doors, renderer), ...createPaneGeometries(glassDoors)]
}

/** The entrances of buildings are glass doors. They are wider than all other sliding doors. */
const isGlassDoor = (door: Door) => door.isSliding && door.width > 1

/** Creates the door and its frame. A glass door only has a frame here, because its pane has a geometry of its own. */
function createDoorBody(wall: Wall, door: Door, isSimplified: boolean): Surface[] {
  const frameDepth = wall.thickness / 2 + 0.01
  if (isGlassDoor(door)) return createFrame(wall, door, frameDepth)
  if (isSimplified) return createClosedDoor(wall, door)
  const doorLeaf = door.isSliding ? createClosedDoor(wall, door) : createOpenDoor(wall, door)
  return [...doorLeaf, ...createFrame(wall, door, frameDepth)]
}

function createClosedDoor(wall: Wall, door: Door): Surface[] {
  const { coordinates, span, heights } = measureOpening(wall, door)
  const block: Block = { along: span, across: [-0.02, 0.02], height: heights }
  return createBlockSides(coordinates, block, ['left', 'right'], door.isSliding ? colors.steel : colors.oak)
}

/** Creates a door with a handle. It is slightly open, so that the user sees to which side it opens. */
function createOpenDoor(wall: Wall, door: Door): Surface[] {
  const { width, height, sillHeight } = door
  const gap = 0.01
  const coordinates = openDoorCoordinates(wall, door, 25)
  const leaf: Block = {
    along: [0, width - gap],
    across: [-0.02, 0.02],
    height: [sillHeight, sillHeight + height - gap],
  }
  const handle: Block = { along: [width - 0.2, width - 0.08], across: [-0.07, 0.07], height: [1, 1.03] }
  return [
    ...createBlockSides(coordinates, leaf, ['left', 'right', 'end', 'top'], colors.oak),
    ...createBlockSides(coordinates, handle, ['left', 'right', 'top'], colors.graphite),
  ]
}

/** Returns where a door's hinges are, and the directions in which the closed and the open door extend from there. */
function measureSwing(wall: Wall, door: Door) {
  const [start, end] = measureOpening(wall, door).span
  return {
    hingePosition: isHingeAtEnd(door) ? end : start,
    /** 1 if the closed door extends towards the wall's end, -1 if it extends towards the start. */
    closedDirection: isHingeAtEnd(door) ? -1 : 1,
    /** 1 if the door opens to the left side of the wall, -1 if it opens to the right side. */
    openDirection: door.opensTo === 'LEFT' ? 1 : -1,
  }
}

/** Returns coordinates along an open door instead of along the wall. They begin at the hinges. */
function openDoorCoordinates(wall: Wall, door: Door, openingAngle: number): WallCoordinates {
  const { coordinates } = measureOpening(wall, door)
  const { hingePosition, closedDirection, openDirection } = measureSwing(wall, door)
  const cosine = closedDirection * Math.cos((openingAngle * Math.PI) / 180)
  const sine = openDirection * Math.sin((openingAngle * Math.PI) / 180)
  return {
    ...coordinates,
    pointAt: (along, across) =>
      coordinates.pointAt(hingePosition + along * cosine - across * sine, along * sine + across * cosine),
  }
}

/** Creates the coloured surface in the 2D view. Sliding doors are shown closed, all others open. */
function createDoorSurface(wall: Wall, door: Door): Surface[] {
  const { coordinates, span, halfThickness } = measureOpening(wall, door)
  const height = [0, surfaceHeight + 0.005] as const
  const threshold = createOpeningSurface(wall, door, colors.linen)
  if (door.isSliding) {
    const closedDoor: Block = { along: span, across: [-0.03, 0.03], height }
    return [...threshold, ...createBlockSides(coordinates, closedDoor, ['top'], colors.steel)]
  }
  const [start, end] = span
  const doorThickness = 0.05
  const openEnd = halfThickness + door.width
  const openDoor: Block = {
    along: isHingeAtEnd(door) ? [end - doorThickness, end] : [start, start + doorThickness],
    across: door.opensTo === 'LEFT' ? [halfThickness, openEnd] : [-openEnd, -halfThickness],
    height,
  }
  return [...threshold, ...createBlockSides(coordinates, openDoor, ['top'], colors.oak)]
}

function createDoorLines(wall: Wall, door: Door): Line[] {
  return door.isSliding ? createSlidingDoorLines(wall, door) : [createSwingLine(wall, door)]
}

/** Creates two parallel lines along the wall. */
function createSlidingDoorLines(wall: Wall, door: Door): Line[] {
  const {
    coordinates,
    span: [start, end],
  } = measureOpening(wall, door)
  return [-0.03, 0.03].map(across => ({
    color: openingLineColor,
    points: [toVector(coordinates, start, across, lineHeight), toVector(coordinates, end, across, lineHeight)],
  }))
}

/** Creates the arc on which a door swings. From its end, the line leads along the open door to the hinges. */
function createSwingLine(wall: Wall, door: Door): Line {
  const { coordinates, halfThickness } = measureOpening(wall, door)
  const { hingePosition, closedDirection, openDirection } = measureSwing(wall, door)
  const pointAt = (along: number, across: number) => toVector(coordinates, along, across, lineHeight)
  const stepCount = 8
  const arc = Array.from({ length: stepCount + 1 }, (_, step) => {
    const angle = (step / stepCount) * (Math.PI / 2)
    const along = hingePosition + closedDirection * door.width * Math.cos(angle)
    return pointAt(along, openDirection * (halfThickness + door.width * Math.sin(angle)))
  })
  const hinge = pointAt(hingePosition, openDirection * halfThickness)
  return { color: openingLineColor, points: [...arc, hinge] }
}
