/**
 * The description of a floor, from which all its drawings, 3D models and lists are generated. Lengths are in metres, x
 * points to the right, and y points upwards.
 *
 * Floor plans contain no ids. Instead, the organisation's rows contain indices of rooms, walls, doors, windows and
 * furniture in the plan.
 */

import type { Point } from '../geometry.ts'
import type { FurnitureType } from './furniture.ts'
import type { RoomType } from './roomTypes.ts'

export interface FloorPlan {
  /** The corners of the floor, counter-clockwise. */
  outline: Point[]
  /** The rooms. They cover the whole floor: neighbouring rooms meet in the middle of the wall between them. */
  rooms: Room[]
  walls: Wall[]
  /** The outlines of the columns. */
  columns: Point[][]
  furniture: Furniture[]
  /** SVG that is inserted into the floor's drawing unchanged. The app must not run scripts in it. */
  untrustedSvg?: string
}

export interface Room {
  type: RoomType
  outline: Point[]
  /** The outlines of areas that don't belong to the room, such as the rooms that a corridor surrounds. */
  holes: Point[][]
  /** The position of the room's name, which is always inside the room. */
  labelPosition: Point
  /** The centre of the room's door, or null if the room has no door. */
  doorPosition: Point | null
}

/** A wall from its start to its end, measured in the middle of its thickness. It runs to the right or upwards. */
export interface Wall {
  start: Point
  end: Point
  thickness: number
  isOuter: boolean
  doors: Door[]
  windows: Opening[]
}

/** An opening in a wall. Windows have only these fields, and doors have some more. */
export interface Opening {
  /** The centre of the opening, in the middle of the wall. */
  center: Point
  width: number
  height: number
  /** The height of the lower edge above the floor. */
  sillHeight: number
}

export interface Door extends Opening {
  /** Whether the door slides. `opensTo` and `hinge` then have no effect. */
  isSliding: boolean
  /** The side of the wall to which the door opens, as seen from the wall's start towards its end. */
  opensTo: 'LEFT' | 'RIGHT'
  /** The side of the door that has the hinges, as seen from the side to which the door opens. */
  hinge: 'LEFT' | 'RIGHT'
}

/** A piece of furniture. Its size depends on its type. */
export interface Furniture {
  type: FurnitureType
  center: Point
  /** The angle in degrees, counter-clockwise. At 0, the front of the piece points upwards in the plan. */
  rotation: number
  /** The index of the room in the floor plan. */
  roomIndex: number
}
