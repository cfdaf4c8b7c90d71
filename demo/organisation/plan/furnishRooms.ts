/** Places furniture in rooms. There is a function for each kind of room. */

import { type FurnitureType, furnitureTypes } from './furniture.ts'

/**
 * A piece of furniture in the coordinates of its room. The door is in the front wall. x is measured along the back
 * wall, and y from the back wall towards the front wall.
 */
export interface PlacedPiece {
  type: FurnitureType
  x: number
  y: number
  /** The angle in degrees, counter-clockwise. At 0, the front of the piece points towards the room's front wall. */
  rotation: number
}

interface RoomSize {
  width: number
  depth: number
}

export type FurnishRoom = (room: RoomSize) => PlacedPiece[]

/** Divides a length into as many equal parts as fit, and returns the centre of each part. */
function spreadEvenly(length: number, minPartLength: number): number[] {
  const count = Math.max(1, Math.floor(length / minPartLength))
  return Array.from({ length: count }, (_, index) => ((index + 0.5) * length) / count)
}

/** Returns the distance from the middle of a wall to the centre of a piece that stands with its back to the wall. */
function distanceFromWall(type: FurnitureType): number {
  const halfWallThickness = 0.15
  return halfWallThickness + furnitureTypes[type].depth / 2
}

const atBackWall = (type: FurnitureType, x: number): PlacedPiece => {
  return { type, x, y: distanceFromWall(type), rotation: 0 }
}
const atLeftWall = (type: FurnitureType, y: number): PlacedPiece => {
  return { type, x: distanceFromWall(type), y, rotation: 270 }
}
const atFrontWall = (type: FurnitureType, x: number, room: RoomSize): PlacedPiece => {
  return { type, x, y: room.depth - distanceFromWall(type), rotation: 180 }
}

const deskWithChair = (x: number, y: number): PlacedPiece[] => [
  { type: 'Desk', x, y, rotation: 0 },
  { type: 'Office chair', x, y: y + 0.75, rotation: 180 },
]

const washbasinWithMirror = (y: number): PlacedPiece[] => [atLeftWall('Washbasin', y), atLeftWall('Mirror', y)]

const tableWithTwoChairs = (x: number, y: number): PlacedPiece[] => [
  { type: 'Table', x, y, rotation: 0 },
  { type: 'Chair', x, y: y - 0.7, rotation: 0 },
  { type: 'Chair', x, y: y + 0.7, rotation: 180 },
]

export const furnishOpenPlanOffice: FurnishRoom = ({ width, depth }) => {
  const rows = spreadEvenly(depth - 1, 2.2)
  return rows.flatMap(y => spreadEvenly(width, 2).flatMap(x => deskWithChair(x, y)))
}

export const furnishOffice: FurnishRoom = room => [
  ...spreadEvenly(room.width, 2.2).flatMap(x => deskWithChair(x, 0.9)),
  atFrontWall('Bookcase', 0.6, room),
]

export const furnishMeetingRoom: FurnishRoom = room => {
  const x = room.width / 2
  const y = room.depth / 2
  return [
    { type: 'Meeting table', x, y, rotation: 0 },
    { type: 'Chair', x: x - 0.6, y: y - 0.9, rotation: 0 },
    { type: 'Chair', x: x - 0.6, y: y + 0.9, rotation: 180 },
    { type: 'Chair', x: x + 0.6, y: y - 0.9, rotation: 0 },
    { type: 'Chair', x: x + 0.6, y: y + 0.9, rotation: 180 },
    atLeftWall('Screen', y),
  ]
}

/** Places rows of desks whose pupils look at the screen on the left wall. */
export const furnishClassroom: FurnishRoom = ({ width, depth }) => {
  const deskWithPupilChair = (x: number, y: number): PlacedPiece[] => [
    { type: 'Pupil desk', x: x + 2, y, rotation: 270 },
    { type: 'Chair', x: x + 2.6, y, rotation: 90 },
  ]
  const rows = spreadEvenly(depth - 1, 1.6)
  return [
    atLeftWall('Screen', depth / 2),
    ...rows.flatMap(y => spreadEvenly(width - 2.4, 1.8).flatMap(x => deskWithPupilChair(x, y))),
  ]
}

export const furnishBedroom: FurnishRoom = room => spreadEvenly(room.width, 1.8).map(x => atBackWall('Bed', x))

export const furnishWardRoom: FurnishRoom = room => [...furnishBedroom(room), atFrontWall('Washbasin', 0.5, room)]

export const furnishExaminationRoom: FurnishRoom = room => [
  atBackWall('Examination couch', 0.6),
  ...deskWithChair(room.width - 1, 0.6),
  atFrontWall('Washbasin', 0.5, room),
]

export const furnishToilets: FurnishRoom = room => [
  ...spreadEvenly(room.width, 0.9).map(x => atBackWall('Toilet', x)),
  ...washbasinWithMirror(room.depth / 2),
  atLeftWall('Hand dryer', room.depth / 2 + 0.8),
]

export const furnishBathroom: FurnishRoom = room => [
  atBackWall('Shower', room.width - 0.6),
  atLeftWall('Toilet', room.depth / 2 - 0.5),
  ...washbasinWithMirror(room.depth / 2 + 0.5),
]

export const furnishStorage: FurnishRoom = room => spreadEvenly(room.width, 1.6).map(x => atBackWall('Shelving', x))

export const furnishArchive: FurnishRoom = room => [
  atBackWall('Shelving', room.width / 2),
  atLeftWall('Shelving', room.depth / 2),
]

export const furnishCleaningRoom: FurnishRoom = room => [
  ...furnishStorage(room),
  atLeftWall('Washbasin', room.depth / 2),
]

export const furnishSittingArea: FurnishRoom = ({ width, depth }) => tableWithTwoChairs(width / 2, depth / 2)

export const furnishLivingRoom: FurnishRoom = room => [...furnishSittingArea(room), atLeftWall('Sofa', room.depth / 2)]

export const furnishReadingRoom: FurnishRoom = room => [
  ...spreadEvenly(room.width, 1).map(x => atBackWall('Bookcase', x)),
  ...furnishSittingArea(room),
]

export const furnishKitchen: FurnishRoom = room => [
  atBackWall('Refrigerator', 0.6),
  atBackWall('Kitchen unit', 2),
  ...furnishSittingArea(room),
]

export const furnishTechnicalRoom: FurnishRoom = room => [atBackWall('Switchboard', room.width / 2)]

export const furnishStairs: FurnishRoom = room => [atFrontWall('Fire extinguisher', 0.4, room)]
