import type { FloorWorkspaceInfo, Point } from '../../catalogue/records.ts'

export type RoomOutline = Pick<FloorWorkspaceInfo, 'outline' | 'outlineHoles'>

export const hasPlace = (point: Point | null | undefined): point is Point => point?.x != null && point.y != null

/** A corner without a place is passed over: it would tear its shape apart, and take the whole floor out of sight. */
export const cornersOf = (outline: { coords?: Point[] | null | undefined } | null | undefined): Point[] =>
  outline?.coords?.filter(hasPlace) ?? []

/** All lines around a room: the outer one first, then those around what it encloses, as a corridor does a core. */
export function outlinesOf({ outline, outlineHoles }: RoomOutline): [outer: Point[], ...holes: Point[][]] {
  return [cornersOf(outline), ...(outlineHoles ?? []).map(cornersOf).filter(({ length }) => length > 0)]
}
