/** Places in a wall: how far along its line, how far to its left, how high. */
import type { Point } from '../organisation/geometry.ts'
import type { Wall } from '../organisation/plan/floorPlan.ts'
import type { Vector3 } from './graphModel.ts'
import { flat, type Surface, up, vector } from './surfaces.ts'

export interface WallLine {
  length: number
  /** How far along the wall a point of its line lies. */
  along(point: Point): number
  at(along: number, aside: number, height: number): Vector3
}

/** Walls run to the right or upwards, so that their left is above them or left of them. */
export function wallLine({ from, to }: Wall): WallLine {
  const isLevel = from.y === to.y
  return {
    length: isLevel ? to.x - from.x : to.y - from.y,
    along: point => (isLevel ? point.x - from.x : point.y - from.y),
    at: (along, aside, height) =>
      isLevel ? vector(from.x + along, from.y + aside, height) : vector(from.x - aside, from.y + along, height),
  }
}

/** Part of a wall: from where to where along it, aside of it and in height. */
export interface Block {
  along: readonly [number, number]
  aside: readonly [number, number]
  height: readonly [number, number]
}

export type Side = 'left' | 'right' | 'start' | 'end' | 'top' | 'bottom'

/** The corners of each side, seen from outside: along the wall, aside of it, in height. */
const corners: Record<Side, (block: Block) => [number, number, number][]> = {
  left: ({ along: [start, end], aside: [, left], height: [low, high] }) => [
    [end, left, low],
    [start, left, low],
    [start, left, high],
    [end, left, high],
  ],
  right: ({ along: [start, end], aside: [right], height: [low, high] }) => [
    [start, right, low],
    [end, right, low],
    [end, right, high],
    [start, right, high],
  ],
  start: ({ along: [start], aside: [right, left], height: [low, high] }) => [
    [start, left, low],
    [start, right, low],
    [start, right, high],
    [start, left, high],
  ],
  end: ({ along: [, end], aside: [right, left], height: [low, high] }) => [
    [end, right, low],
    [end, left, low],
    [end, left, high],
    [end, right, high],
  ],
  top: ({ along: [start, end], aside: [right, left], height: [, high] }) => [
    [start, right, high],
    [end, right, high],
    [end, left, high],
    [start, left, high],
  ],
  bottom: ({ along: [start, end], aside: [right, left], height: [low] }) => [
    [start, left, low],
    [end, left, low],
    [end, right, low],
    [start, right, low],
  ],
}

/** The named sides of a block. */
export function sidesOf(line: WallLine, block: Block, sides: readonly Side[], color = ''): Surface[] {
  return sides.map(side =>
    flat(
      color,
      corners[side](block).map(corner => line.at(...corner)),
    ),
  )
}

/** A block in as few corners as can be, for what is hit but never seen. */
export function hullOf(line: WallLine, { along: [start, end], aside: [right, left], height }: Block): Surface {
  const corners = height.flatMap(level =>
    [
      line.at(start, right, level),
      line.at(end, right, level),
      line.at(end, left, level),
      line.at(start, left, level),
    ].map(at => ({ at, normal: up })),
  )
  const sides = [0, 1, 2, 3].flatMap((corner): Surface['triangles'] => {
    const next = (corner + 1) % 4
    return [
      [corner, next, next + 4],
      [corner, next + 4, corner + 4],
    ]
  })
  return { color: '', corners, triangles: [...sides, [4, 5, 6], [4, 6, 7]] }
}
