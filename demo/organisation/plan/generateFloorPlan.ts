/** Generates floor plans: divides the strips of a layout into rooms, and adds furniture, walls, doors and windows. */

import {
  edgesOf,
  lengthOf,
  type Point,
  rectangleCorners,
  roundPoint,
  roundToCentimetres,
  toPlanPoint,
} from '../geometry.ts'
import type { Random } from '../random.ts'
import type { FloorPlan, Furniture, Room, Wall } from './floorPlan.ts'
import { createLayout, type FloorShape, type Layout, type Strip } from './layout.ts'
import { type FloorUse, type RoomType, roomSequences, roomTypes } from './roomTypes.ts'
import { createWalls, findWallAt, sideOfWall } from './walls.ts'

/** Rooms are wider than the minimum of their type by a multiple of this length. */
const roomWidthStep = 0.6
const minRoomWidth = 1.8
const minColumnDistance = 6
const minWindowDistance = 2.4
const roomTypesWithoutWindows: RoomType[] = [
  'Toilets',
  'Lift',
  'Shaft',
  'Cleaning room',
  'Technical room',
  'Storage box',
  'Archive box',
  'Terrace',
]

export interface FloorPlanOptions {
  shape: FloorShape
  use: FloorUse
  /** The first rooms of the floor. They are in the same place on all floors with the same first rooms. */
  firstRooms: readonly RoomType[]
  hasEntrance: boolean
  random: Random
}

export function generateFloorPlan({ shape, use, firstRooms, hasEntrance, random }: FloorPlanOptions): FloorPlan {
  const layout = createLayout(shape)
  const rooms: Room[] = [createCorridor(layout, hasEntrance)]
  const furniture: Furniture[] = []
  const columns: Point[][] = []
  const pickRoomType = createRoomTypePicker(use, firstRooms, random)
  for (const strip of layout.strips) {
    const sections = divideStrip(strip, pickRoomType, random)
    for (const section of sections) {
      furniture.push(...furnishSection(strip, section, rooms.length))
      rooms.push(...createRooms(strip, section))
    }
    columns.push(...createColumns(strip, sections))
  }
  const walls = createWalls(rooms)
  for (const room of rooms) {
    addDoor(walls, room, random)
    addWindows(walls, room)
  }
  return { outline: layout.outline.map(roundPoint), rooms, walls, columns, furniture }
}

function createCorridor({ corridor }: Layout, hasEntrance: boolean): Room {
  return {
    type: 'Corridor',
    outline: corridor.outline.map(roundPoint),
    holes: corridor.holes.map(hole => hole.map(roundPoint)),
    labelPosition: roundPoint(corridor.labelPosition),
    doorPosition: hasEntrance ? roundPoint(corridor.doorPosition) : null,
  }
}

/** Returns a function that picks the type of the next room: first `firstRooms`, then the rooms for the floor's use. */
function createRoomTypePicker(use: FloorUse, firstRooms: readonly RoomType[], random: Random) {
  const remainingFirstRooms = [...firstRooms]
  let nextIndex = random.integer(0, 9)
  return function pickRoomType(strip: Strip): RoomType {
    const firstRoom = remainingFirstRooms.shift()
    if (firstRoom) return firstRoom
    const isOfficeCore = strip.isInner && use === 'office'
    const sequence: readonly RoomType[] = roomSequences[isOfficeCore ? 'core' : use]
    const roomType = sequence[nextIndex % sequence.length]!
    nextIndex++
    return roomType
  }
}

/** The part of a strip that one room occupies, in the strip's coordinates. */
interface StripSection {
  roomType: RoomType
  start: number
  width: number
}

/** Divides a strip into rooms. If the rest is too narrow for another room, the last room is extended by it. */
function divideStrip(strip: Strip, pickRoomType: (strip: Strip) => RoomType, random: Random): StripSection[] {
  const sections: StripSection[] = []
  let start = 0
  while (start < strip.length) {
    const remainingLength = roundToCentimetres(strip.length - start)
    const pickedType = pickRoomType(strip)
    const [minWidth] = roomTypes[pickedType].width
    const roomType = minWidth <= remainingLength ? pickedType : 'Storage room'
    const roomWidth = randomRoomWidth(roomType, random)
    const isRestTooNarrow = remainingLength - roomWidth < minRoomWidth
    const width = isRestTooNarrow ? remainingLength : roundToCentimetres(roomWidth)
    sections.push({ roomType, start, width })
    start = roundToCentimetres(start + width)
  }
  return sections
}

function randomRoomWidth(roomType: RoomType, random: Random) {
  const [minWidth, maxWidth] = roomTypes[roomType].width
  const maxSteps = Math.round((maxWidth - minWidth) / roomWidthStep)
  return minWidth + roomWidthStep * random.integer(0, maxSteps)
}

/** Converts a point from the strip's coordinates to those of the floor plan. */
function fromStrip({ origin, rotation }: Strip, x: number, y: number): Point {
  return roundPoint(toPlanPoint({ x, y }, origin, rotation))
}

/** Creates the room of a section, and a shaft behind it if the room doesn't reach back to the wall. */
function createRooms(strip: Strip, section: StripSection): Room[] {
  const roomDepth = roomTypes[section.roomType].depth ?? strip.depth
  const shaftDepth = Math.max(0, strip.depth - roomDepth)
  const doorPosition = fromStrip(strip, section.start + section.width / 2, strip.depth)
  const room = { ...createRoomWithoutDoor(strip, section, shaftDepth, strip.depth), doorPosition }
  if (shaftDepth === 0) return [room]
  const shaft = createRoomWithoutDoor(strip, { ...section, roomType: 'Shaft' }, 0, shaftDepth)
  return [room, shaft]
}

/** Creates a room between two distances from the strip's back wall. */
function createRoomWithoutDoor(strip: Strip, section: StripSection, bottom: number, top: number): Room {
  const { roomType, start, width } = section
  const corners = rectangleCorners({ left: start, bottom, right: start + width, top })
  return {
    type: roomType,
    outline: corners.map(({ x, y }) => fromStrip(strip, x, y)),
    holes: [],
    labelPosition: fromStrip(strip, start + width / 2, (bottom + top) / 2),
    doorPosition: null,
  }
}

function furnishSection(strip: Strip, { roomType, start, width }: StripSection, roomIndex: number): Furniture[] {
  const pieces = roomTypes[roomType].furnish({ width, depth: strip.depth })
  return pieces.map(({ type, x, y, rotation }) => ({
    type,
    center: fromStrip(strip, start + x, y),
    rotation: (rotation + strip.rotation) % 360,
    roomIndex,
  }))
}

function addDoor(walls: Wall[], room: Room, random: Random) {
  const wall = room.doorPosition && findWallAt(walls, room.doorPosition)
  if (!wall) return
  const isEntrance = room.type === 'Corridor'
  wall.doors.push({
    center: room.doorPosition!,
    width: isEntrance ? 1.8 : 0.9,
    height: 2.1,
    sillHeight: 0,
    isSliding: isEntrance || room.type === 'Lift',
    opensTo: sideOfWall(wall, room.labelPosition),
    hinge: random.pick(['LEFT', 'RIGHT'] as const),
  })
}

/** Adds windows to the room's outer walls, except where the building's entrance is. */
function addWindows(walls: Wall[], room: Room) {
  if (roomTypesWithoutWindows.includes(room.type)) return
  const windowCenters = edgesOf(room.outline).flatMap(([start, end]) => windowCentersBetween(start, end))
  for (const center of windowCenters) {
    const wall = findWallAt(walls, center)
    const hasDoorThere = wall?.doors.some(door => door.center.x === center.x && door.center.y === center.y)
    if (wall?.isOuter && !hasDoorThere) wall.windows.push({ center, width: 1.2, height: 1.3, sillHeight: 0.9 })
  }
}

/** Returns the centres of as many windows as fit between two corners of a room, at equal distances. */
function windowCentersBetween(start: Point, end: Point): Point[] {
  const count = Math.floor(lengthOf(start, end) / minWindowDistance)
  return Array.from({ length: count }, (_, index) => {
    const fraction = (index + 0.5) / count
    return roundPoint({ x: start.x + (end.x - start.x) * fraction, y: start.y + (end.y - start.y) * fraction })
  })
}

/** Creates square columns beside the corridor. They are at the walls between two rooms. */
function createColumns(strip: Strip, sections: readonly StripSection[]): Point[][] {
  const halfWidth = 0.2
  const columns: Point[][] = []
  let previousColumnStart = 0
  for (const { start } of sections) {
    if (start - previousColumnStart < minColumnDistance) continue
    previousColumnStart = start
    const { x, y } = fromStrip(strip, start, strip.depth)
    const corners = rectangleCorners({
      left: x - halfWidth,
      bottom: y - halfWidth,
      right: x + halfWidth,
      top: y + halfWidth,
    })
    columns.push(corners.map(roundPoint))
  }
  return columns
}
