import type { FloorWorkspaceInfo, Point } from '../../catalogue/records.ts'

export type RoomOutline = Pick<FloorWorkspaceInfo, 'outline' | 'outlineHoles'>

/** All lines around a room: the outer one first, then those around what it encloses, as a corridor does a core. */
export function outlinesOf({ outline, outlineHoles = [] }: RoomOutline): [outer: Point[], ...holes: Point[][]] {
  return [outline?.coords ?? [], ...outlineHoles.map(({ coords }) => coords)]
}
