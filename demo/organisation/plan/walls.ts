/** The walls of a floor follow from its rooms: where one room ends there is an outer wall, between two an inner one. */
import { edges, type Point, toCentimetre } from '../geometry.ts'
import type { Room, Wall } from './floorPlan.ts'

const outerThickness = 0.3
const innerThickness = 0.12

/** Rooms are rectangular, so every edge lies on a line "x = a" or "y = a". */
type Axis = 'x' | 'y'

interface Line {
  axis: Axis
  at: number
  /** How many rooms more have an edge from this place of the line on. */
  changes: Map<number, number>
}

export function wallsOf(rooms: readonly Room[]): Wall[] {
  const lines = new Map<string, Line>()
  for (const room of rooms) {
    for (const outline of [room.outline, ...room.holes]) {
      for (const [from, to] of edges(outline)) addEdge(lines, from, to)
    }
  }
  return [...lines.values()].flatMap(wallsOnLine)
}

function addEdge(lines: Map<string, Line>, from: Point, to: Point) {
  const axis: Axis = from.x === to.x ? 'x' : 'y'
  const along = axis === 'x' ? 'y' : 'x'
  const key = `${axis}${from[axis]}`
  const line = lines.get(key) ?? { axis, at: from[axis], changes: new Map() }
  lines.set(key, line)
  const start = Math.min(from[along], to[along])
  const end = Math.max(from[along], to[along])
  line.changes.set(start, (line.changes.get(start) ?? 0) + 1)
  line.changes.set(end, (line.changes.get(end) ?? 0) - 1)
}

function wallsOnLine({ axis, at, changes }: Line): Wall[] {
  const walls: Wall[] = []
  let start = 0
  let rooms = 0
  for (const [place, change] of [...changes].sort(([a], [b]) => a - b)) {
    if (change === 0) continue
    if (rooms > 0) walls.push(newWall(axis, at, start, place, rooms === 1))
    start = place
    rooms += change
  }
  return walls
}

function newWall(axis: Axis, at: number, start: number, end: number, outer: boolean): Wall {
  const point = (along: number) => (axis === 'x' ? { x: at, y: along } : { x: toCentimetre(along), y: at })
  // where two outer walls meet, the level one fills the corner
  const reach = outer && axis === 'y' ? outerThickness / 2 : 0
  return {
    from: point(start - reach),
    to: point(end + reach),
    thickness: outer ? outerThickness : innerThickness,
    outer,
    doors: [],
    windows: [],
  }
}

/** The wall that a point lies on; the end of a wall belongs to the wall it meets. */
export function wallAt(walls: readonly Wall[], { x, y }: Point): Wall | undefined {
  return walls.find(({ from, to }) =>
    from.y === to.y ? from.y === y && from.x < x && x < to.x : from.x === x && from.y < y && y < to.y,
  )
}

/** The side of a wall that a point lies on, seen from the wall's start. */
export function sideOf({ from, to }: Wall, { x, y }: Point) {
  return (to.x - from.x) * (y - from.y) > (to.y - from.y) * (x - from.x) ? 'LEFT' : 'RIGHT'
}
