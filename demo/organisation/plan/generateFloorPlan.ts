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
  const nextRoomType = createRoomTypeSequence(use, firstRooms, random)
  for (const strip of layout.strips) {
    const sections = divideStrip(strip, nextRoomType, random)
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

/** Returns a function that returns the type of the next room: first the given ones, then those of the floor's use. */
function createRoomTypeSequence(use: FloorUse, firstRooms: readonly RoomType[], random: Random) {
  const remainingFirstRooms = [...firstRooms]
  let nextIndex = random.integer(0, 9)
  return (strip: Strip): RoomType => {
    const firstRoom = remainingFirstRooms.shift()
    if (firstRoom) return firstRoom
    const sequence: readonly RoomType[] = roomSequences[strip.isInner && use === 'office' ? 'core' : use]
    const roomType = sequence[nextIndex % sequence.length]!
    nextIndex++
    return roomType
  }
}

/** The part of a strip that one room takes, in the strip's coordinates. */
interface StripSection {
  roomType: RoomType
  start: number
  width: number
}

/** Divides the whole length of a strip. The last room also takes the rest if that is too narrow for another room. */
function divideStrip(strip: Strip, nextRoomType: (strip: Strip) => RoomType, random: Random): StripSection[] {
  const sections: StripSection[] = []
  let start = 0
  while (start < strip.length) {
    const remainingLength = roundToCentimetres(strip.length - start)
    const nextType = nextRoomType(strip)
    const doesFit = roomTypes[nextType].width[0] <= remainingLength
    const roomType = doesFit ? nextType : 'Storage room'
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
function createRooms(strip: Strip, { roomType, start, width }: StripSection): Room[] {
  const center = start + width / 2
  const roomDepth = roomTypes[roomType].depth ?? strip.depth
  const shaftDepth = Math.max(0, strip.depth - roomDepth)
  const createRoom = (type: RoomType, bottom: number, top: number, doorPosition: Point | null): Room => ({
    type,
    outline: rectangleCorners({ left: start, bottom, right: start + width, top }).map(({ x, y }) =>
      fromStrip(strip, x, y),
    ),
    holes: [],
    labelPosition: fromStrip(strip, center, (bottom + top) / 2),
    doorPosition,
  })
  const room = createRoom(roomType, shaftDepth, strip.depth, fromStrip(strip, center, strip.depth))
  return shaftDepth > 0 ? [room, createRoom('Shaft', 0, shaftDepth, null)] : [room]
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
  const windowCenters = edgesOf(room.outline).flatMap(([start, end]) => spreadWindows(start, end))
  for (const center of windowCenters) {
    const wall = findWallAt(walls, center)
    const hasDoorThere = wall?.doors.some(door => door.center.x === center.x && door.center.y === center.y)
    if (wall?.isOuter && !hasDoorThere) wall.windows.push({ center, width: 1.2, height: 1.3, sillHeight: 0.9 })
  }
}

/** Returns the centres of as many windows as fit between two corners of a room, at equal distances. */
function spreadWindows(start: Point, end: Point): Point[] {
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
  let lastStart = 0
  for (const { start } of sections) {
    if (start - lastStart < minColumnDistance) continue
    lastStart = start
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
