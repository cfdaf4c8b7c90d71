/**
 * A floor as it is drawn once: metres, one origin, y upwards. Areas, labels, outlines, lists and placements, and every
 * picture or model of the floor, follow from this description.
 */
import type { Point } from '../geometry.ts'
import type { FurnitureType } from './furniture.ts'
import type { RoomType } from './roomTypes.ts'

export interface FloorPlan {
  outline: Point[]
  rooms: Room[]
  walls: Wall[]
  columns: Point[][]
  furniture: Furniture[]
}

export interface Room {
  type: RoomType
  outline: Point[]
  holes: Point[][]
  /** Where the room's name stands: always inside the room. */
  label: Point
  /** The middle of the room's door, on its wall; a lift's shaft or a void has none. */
  door: Point | null
}

export interface Wall {
  from: Point
  to: Point
  thickness: number
  outer: boolean
  doors: Door[]
  windows: Opening[]
}

export interface Opening {
  /** The middle of the opening, on the wall's line. */
  at: Point
  width: number
  height: number
  /** Height of the lower edge above the floor. */
  threshold: number
}

export interface Door extends Opening {
  hinge: 'LEFT' | 'RIGHT'
  opensTo: 'LEFT' | 'RIGHT'
}

export interface Furniture {
  type: FurnitureType
  at: Point
  /** Degrees, counter-clockwise. */
  turn: number
  /** The room it stands in, by its place in the plan's list. */
  room: number
}
