/** Places in a wall: how far along its line, how far to its left, how high. */
import type { Point } from '../organisation/geometry.ts'
import type { Wall } from '../organisation/plan/floorPlan.ts'
import type { Vector3 } from './graphModel.ts'
import { flat, type Surface, vector } from './surfaces.ts'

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

/** The named sides of a block, each seen from outside. */
export function sidesOf(
  line: WallLine,
  { along, aside, height }: Block,
  sides: readonly Side[],
  color = '',
): Surface[] {
  const [start, end] = along
  const [right, left] = aside
  const [low, high] = height
  const corners: Record<Side, [number, number, number][]> = {
    left: [
      [end, left, low],
      [start, left, low],
      [start, left, high],
      [end, left, high],
    ],
    right: [
      [start, right, low],
      [end, right, low],
      [end, right, high],
      [start, right, high],
    ],
    start: [
      [start, left, low],
      [start, right, low],
      [start, right, high],
      [start, left, high],
    ],
    end: [
      [end, right, low],
      [end, left, low],
      [end, left, high],
      [end, right, high],
    ],
    top: [
      [start, right, high],
      [end, right, high],
      [end, left, high],
      [start, left, high],
    ],
    bottom: [
      [start, left, low],
      [end, left, low],
      [end, right, low],
      [start, right, low],
    ],
  }
  return sides.map(side =>
    flat(
      color,
      corners[side].map(corner => line.at(...corner)),
    ),
  )
}
