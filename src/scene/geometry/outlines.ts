import type { Vector2Like } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'

export type RoomOutline = Pick<FloorWorkspaceInfo, 'outline' | 'outlineHoles'>

export const hasCoordinates = (point: Vector2Like | null | undefined): point is Vector2Like =>
  point?.x != null && point.y != null

/** A corner without a place is passed over: it would tear its shape apart, and take the whole floor out of sight. */
export const cornersOf = (outline: { coords?: Vector2Like[] | null | undefined } | null | undefined): Vector2Like[] =>
  outline?.coords?.filter(hasCoordinates) ?? []

/** All lines around a room: the outer one first, then those around what it encloses, as a corridor does a core. */
export function outlinesOf({ outline, outlineHoles }: RoomOutline): [outer: Vector2Like[], ...holes: Vector2Like[][]] {
  return [cornersOf(outline), ...(outlineHoles ?? []).map(cornersOf).filter(({ length }) => length > 0)]
}
