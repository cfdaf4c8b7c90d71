/** Reads the outlines of rooms from the server's records. */

import type { Vector2Like } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'

export type RoomOutline = Pick<FloorWorkspaceInfo, 'outline' | 'outlineHoles'>

export const hasCoordinates = (point: Vector2Like | null | undefined): point is Vector2Like =>
  point?.x != null && point.y != null

/** Skips points without coordinates: a single one would make the whole floor invisible. */
export const cornersOf = (outline: { coords?: Vector2Like[] | null | undefined } | null | undefined): Vector2Like[] =>
  outline?.coords?.filter(hasCoordinates) ?? []

/**
 * Returns the outer line of a room, followed by those of the areas that it surrounds, such as the stairwell inside a
 * ring-shaped corridor.
 */
export function outlinesOf({ outline, outlineHoles }: RoomOutline): [outer: Vector2Like[], ...holes: Vector2Like[][]] {
  const holes = (outlineHoles ?? []).map(cornersOf).filter(corners => corners.length > 0)
  return [cornersOf(outline), ...holes]
}
