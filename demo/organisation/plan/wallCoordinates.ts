/** Converts between positions on the floor and positions relative to a wall. */

import { lengthOf, type Point } from '../geometry.ts'
import type { Door, Opening, Wall } from './floorPlan.ts'

/**
 * The coordinates of a wall. `along` is the distance from the wall's start, and `across` the distance from the middle
 * of the wall: positive on its left side, negative on its right side.
 */
export interface WallCoordinates {
  wallLength: number
  distanceAlong(point: Point): number
  pointAt(along: number, across: number): Point
}

export function wallCoordinates({ start, end }: Pick<Wall, 'start' | 'end'>): WallCoordinates {
  const wallLength = lengthOf(start, end)
  const directionX = (end.x - start.x) / wallLength
  const directionY = (end.y - start.y) / wallLength
  return {
    wallLength,
    distanceAlong: ({ x, y }) => (x - start.x) * directionX + (y - start.y) * directionY,
    pointAt: (along, across) => ({
      x: start.x + directionX * along - directionY * across,
      y: start.y + directionY * along + directionX * across,
    }),
  }
}

/** Returns where a door or window starts and ends along its wall. */
export function spanOfOpening(coordinates: WallCoordinates, { center, width }: Opening): [start: number, end: number] {
  const middle = coordinates.distanceAlong(center)
  return [middle - width / 2, middle + width / 2]
}

/** Whether the door's hinges are at the edge of the opening that is closer to the end of the wall than to its start. */
export function isHingeAtEnd({ hinge, opensTo }: Door): boolean {
  return hinge === opensTo
}
