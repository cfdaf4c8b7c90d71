/** How a floor is divided before its rooms are built: the outer walls, one corridor, and strips of rooms along it. */
import { type Box, boxOutline, type Point, toCentimetre } from '../geometry.ts'

/**
 * A strip for rooms with doors to the corridor. `origin` is the corner at its back wall from which the rooms are
 * counted; `turn` turns the strip from "back wall below, doors above" into its place.
 */
export interface Strip {
  origin: Point
  turn: 0 | 90 | 180 | 270
  length: number
  depth: number
  /** Lies between corridors, away from the outer walls. */
  isInner?: boolean
}

export interface Layout {
  outline: Point[]
  corridor: { outline: Point[]; holes: Point[][]; label: Point; door: Point }
  strips: Strip[]
}

const aisle = 2.4

function strip({ left, bottom, right, top }: Box, doors: 'above' | 'below' | 'left' | 'right'): Strip {
  const width = toCentimetre(right - left)
  const height = toCentimetre(top - bottom)
  if (doors === 'above') return { origin: { x: left, y: bottom }, turn: 0, length: width, depth: height }
  if (doors === 'below') return { origin: { x: right, y: top }, turn: 180, length: width, depth: height }
  if (doors === 'left') return { origin: { x: right, y: bottom }, turn: 90, length: height, depth: width }
  return { origin: { x: left, y: top }, turn: 270, length: height, depth: width }
}

/** One corridor from end to end, rooms on both sides. */
export function barLayout(width: number, roomDepth: number): Layout {
  const top = roomDepth + aisle
  const depth = top + roomDepth
  return {
    outline: boxOutline({ left: 0, bottom: 0, right: width, top: depth }),
    corridor: {
      outline: boxOutline({ left: 0, bottom: roomDepth, right: width, top }),
      holes: [],
      label: { x: width / 2, y: roomDepth + aisle / 2 },
      door: { x: 0, y: roomDepth + aisle / 2 },
    },
    strips: [
      strip({ left: 0, bottom: 0, right: width, top: roomDepth }, 'above'),
      strip({ left: 0, bottom: top, right: width, top: depth }, 'below'),
    ],
  }
}

/** A corridor around a core: rooms with windows outside, rooms without them in the core. */
export function ringLayout(width: number, roomDepth: number, coreDepth: number): Layout {
  const core = { left: aisle, bottom: roomDepth + aisle, right: width - aisle, top: roomDepth + aisle + coreDepth }
  const top = core.top + aisle
  const depth = top + roomDepth
  return {
    outline: boxOutline({ left: 0, bottom: 0, right: width, top: depth }),
    corridor: {
      outline: boxOutline({ left: 0, bottom: roomDepth, right: width, top }),
      holes: [boxOutline(core)],
      label: { x: width / 2, y: roomDepth + aisle / 2 },
      door: { x: 0, y: depth / 2 },
    },
    strips: [
      { ...strip(core, 'below'), isInner: true },
      strip({ left: 0, bottom: 0, right: width, top: roomDepth }, 'above'),
      strip({ left: 0, bottom: top, right: width, top: depth }, 'below'),
    ],
  }
}

/** A bar with a wing that rises from its right end. */
export function wingLayout(width: number, roomDepth: number, wing: number): Layout {
  const top = roomDepth + aisle
  const depth = top + roomDepth
  const wingLeft = width - depth
  const wingTop = depth + wing
  const inner = wingLeft + roomDepth
  const outer = inner + aisle
  return {
    outline: [
      { x: 0, y: 0 },
      { x: width, y: 0 },
      { x: width, y: wingTop },
      { x: wingLeft, y: wingTop },
      { x: wingLeft, y: depth },
      { x: 0, y: depth },
    ],
    corridor: {
      outline: [
        { x: 0, y: roomDepth },
        { x: width, y: roomDepth },
        { x: width, y: top },
        { x: outer, y: top },
        { x: outer, y: wingTop },
        { x: inner, y: wingTop },
        { x: inner, y: top },
        { x: 0, y: top },
      ],
      holes: [],
      label: { x: width / 3, y: roomDepth + aisle / 2 },
      door: { x: 0, y: roomDepth + aisle / 2 },
    },
    strips: [
      strip({ left: 0, bottom: 0, right: width, top: roomDepth }, 'above'),
      strip({ left: 0, bottom: top, right: inner, top: depth }, 'below'),
      strip({ left: outer, bottom: top, right: width, top: wingTop }, 'left'),
      strip({ left: wingLeft, bottom: depth, right: inner, top: wingTop }, 'right'),
    ],
  }
}

/** A hall of parallel aisles that branch off a passage at its left side. */
export function hallLayout(width: number, roomDepth: number, aisles: number): Layout {
  const pitch = 2 * roomDepth + aisle
  const depth = aisles * pitch
  const starts = Array.from({ length: aisles }, (_, index) => index * pitch)
  return {
    outline: boxOutline({ left: 0, bottom: 0, right: width, top: depth }),
    corridor: {
      outline: [
        { x: 0, y: 0 },
        { x: aisle, y: 0 },
        ...starts.flatMap(start => [
          { x: aisle, y: start + roomDepth },
          { x: width, y: start + roomDepth },
          { x: width, y: start + roomDepth + aisle },
          { x: aisle, y: start + roomDepth + aisle },
        ]),
        { x: aisle, y: depth },
        { x: 0, y: depth },
      ],
      holes: [],
      label: { x: aisle / 2, y: depth / 2 },
      door: { x: 0, y: depth / 2 },
    },
    strips: starts.flatMap(start => [
      strip({ left: aisle, bottom: start, right: width, top: start + roomDepth }, 'above'),
      strip({ left: aisle, bottom: start + roomDepth + aisle, right: width, top: start + pitch }, 'below'),
    ]),
  }
}
