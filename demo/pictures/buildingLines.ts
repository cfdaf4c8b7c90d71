/** What is built, as architects draw it: cut walls, doors with their swing, windows, stairs and lifts. Path data. */
import { boxOutline, type Point } from '../organisation/geometry.ts'
import type { Door, FloorPlan, Opening, Room, Wall } from '../organisation/plan/floorPlan.ts'
import { line, shape, swing } from './pathData.ts'

/** A wall's own directions: along it, and to its left. */
interface Course {
  length: number
  /** The point at a way along the wall and a distance to its left. */
  at(along: number, aside: number): Point
  /** How far along the wall a point lies. */
  alongOf(point: Point): number
}

function courseOf({ from, to }: Wall): Course {
  const length = Math.hypot(to.x - from.x, to.y - from.y)
  const [x, y] = [(to.x - from.x) / length, (to.y - from.y) / length]
  return {
    length,
    at: (along, aside) => ({ x: from.x + x * along - y * aside, y: from.y + y * along + x * aside }),
    alongOf: point => (point.x - from.x) * x + (point.y - from.y) * y,
  }
}

function strip(course: Course, start: number, end: number, thickness: number) {
  const half = thickness / 2
  return shape([course.at(start, -half), course.at(end, -half), course.at(end, half), course.at(start, half)])
}

/** All walls in one path, with gaps where doors and windows are, and the columns. */
export function wallsPath({ walls, columns }: FloorPlan) {
  return [...walls.map(wallPath), ...columns.map(shape)].join('')
}

function wallPath(wall: Wall) {
  const course = courseOf(wall)
  const gaps = [...wall.doors, ...wall.windows]
    .map(({ at, width }) => [course.alongOf(at) - width / 2, course.alongOf(at) + width / 2] as const)
    .sort(([a], [b]) => a - b)
  let start = 0
  let path = ''
  for (const [from, to] of [...gaps, [course.length, course.length] as const]) {
    if (from > start) path += strip(course, start, from, wall.thickness)
    start = Math.max(start, to)
  }
  return path
}

export function doorsPath({ walls }: FloorPlan) {
  return walls.flatMap(wall => wall.doors.map(door => (door.isSliding ? slidingDoor : hungDoor)(wall, door))).join('')
}

function hungDoor(wall: Wall, { at, width, opensTo, hinge }: Door) {
  const course = courseOf(wall)
  const side = opensTo === 'LEFT' ? 1 : -1
  // Who looks at the door from the wall's left has the wall's end on the left.
  const end = (hinge === 'LEFT' ? 1 : -1) * side
  const middle = course.alongOf(at)
  const hangs = course.at(middle + (end * width) / 2, 0)
  const open = course.at(middle + (end * width) / 2, side * width)
  return line([hangs, open]) + swing(hangs, open, course.at(middle - (end * width) / 2, 0))
}

/** Two leaves, each before one half. */
function slidingDoor(wall: Wall, { at, width }: Door) {
  const course = courseOf(wall)
  const middle = course.alongOf(at)
  const leaf = (start: number, aside: number) =>
    shape([
      course.at(start, aside - 0.02),
      course.at(start + width / 2 + 0.05, aside - 0.02),
      course.at(start + width / 2 + 0.05, aside + 0.02),
      course.at(start, aside + 0.02),
    ])
  return leaf(middle - width / 2, 0.03) + leaf(middle - 0.05, -0.03)
}

/** The frame as deep as the wall, and the pane. */
export function windowsPath({ walls }: FloorPlan) {
  return walls.flatMap(wall => wall.windows.map(opening => windowPath(wall, opening))).join('')
}

function windowPath(wall: Wall, { at, width }: Opening) {
  const course = courseOf(wall)
  const [start, end] = [course.alongOf(at) - width / 2, course.alongOf(at) + width / 2]
  return strip(course, start, end, wall.thickness) + line([course.at(start, 0), course.at(end, 0)])
}

/** Stairs with their treads, and the cross that means a lift or a shaft. */
export function fixturesPath({ rooms }: FloorPlan) {
  return rooms.map(fixtures).join('')
}

function fixtures(room: Room) {
  const [a, b, c, d] = room.outline as [Point, Point, Point, Point]
  if (room.type === 'Lift' || room.type === 'Shaft') return line([a, c]) + line([b, d])
  return room.type === 'Stairs' && room.door ? stairs(room, room.door) : ''
}

const tread = 0.3
const landing = 1.4

/** Two flights side by side, up from the door and back, with an arrow up the first. */
function stairs({ outline }: Room, door: Point) {
  const xs = outline.map(({ x }) => x)
  const ys = outline.map(({ y }) => y)
  const [left, right, bottom, top] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)]
  // Seen from the door: how deep the room is, and where a point lies in it.
  const isLevel = door.x === left || door.x === right
  const inwards = door.x === left || door.y === bottom ? 1 : -1
  const [depth, width] = isLevel ? [right - left, top - bottom] : [top - bottom, right - left]
  const at = (aside: number, deep: number): Point =>
    isLevel ? { x: door.x + inwards * deep, y: door.y + aside } : { x: door.x + aside, y: door.y + inwards * deep }

  const half = width / 2 - 0.06
  const last = depth - landing
  const count = Math.floor((last - landing) / tread)
  const treads = Array.from({ length: count + 1 }, (_, index) => landing + index * tread)
  const end = treads.at(-1) ?? landing
  const well = boxOutline({ left: -0.06, bottom: landing, right: 0.06, top: end }).map(({ x, y }) => at(x, y))
  const flight = -half / 2
  return [
    ...treads.flatMap(deep => [line([at(-half, deep), at(-0.06, deep)]), line([at(0.06, deep), at(half, deep)])]),
    shape(well),
    line([at(flight, landing - 0.3), at(flight, end + 0.3)]),
    line([at(flight - 0.12, end + 0.08), at(flight, end + 0.3), at(flight + 0.12, end + 0.08)]),
  ].join('')
}
