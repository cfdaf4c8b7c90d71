/**
 * A floor as it is drawn once: metres, one origin, x to the right and y upwards. Areas, labels, outlines, lists and
 * placements, and every picture or model of the floor, follow from this description.
 *
 * The plan knows no ids. The organisation's rows point into it instead: a workspace to its room, a component to its
 * piece of furniture, a door or a window to its wall and its place there.
 */
import type { Point } from '../geometry.ts'
import type { FurnitureType } from './furniture.ts'
import type { RoomType } from './roomTypes.ts'

/** The rooms fill the outline, up to the middle of the walls between them. An outline's last corner meets its first. */
export interface FloorPlan {
  outline: Point[]
  rooms: Room[]
  walls: Wall[]
  columns: Point[][]
  furniture: Furniture[]
  /** SVG that somebody else has left in the floor's drawing. */
  foreignMarkup?: string
}

export interface Room {
  type: RoomType
  outline: Point[]
  holes: Point[][]
  /** Where the room's name stands: always inside the room. */
  label: Point
  /** The middle of the room's door, on its wall; a shaft has none. */
  door: Point | null
}

/** A wall along its middle line. It runs to the right or upwards, so that its left is above it or left of it. */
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
  /** Slides into the wall, and has neither hinge nor side. */
  isSliding: boolean
  /** The side of the wall that the door swings to, seen from the wall's start. */
  opensTo: 'LEFT' | 'RIGHT'
  /** The end of the opening that the door hangs at, seen from the side that it swings to. */
  hinge: 'LEFT' | 'RIGHT'
}

/** A piece of furniture; its type tells its size. */
export interface Furniture {
  type: FurnitureType
  /** The middle of the piece. */
  at: Point
  /** Degrees, counter-clockwise: at 0 its front looks upwards in the plan. */
  turn: number
  /** The room it stands in, by its place in the plan's list. */
  room: number
}
