/** The dark edge of selected rooms: their red alone is lost beside rooms that are filled red, or on who can't tell it. */
import { Box3, type Object3D } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { addExtra, removeExtra } from '../building/extras.ts'
import { modelOf } from '../building/state.ts'
import '../core/visibleBox.ts'
import { borderMaterial, linesAlong, newBorder } from '../helpers/borders.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import type { GroupEntry } from '../model/instance.ts'

const { FLOOR } = gBuildingSceneModelObjType

const name = 'selectedWorkspaces'

/** Every floor's edges are drawn with them. */
const materials = { '2d': borderMaterial(true), '3d': borderMaterial(false) }

export function markRooms(
  building: HTMLElement,
  floorId: number,
  mode: keyof typeof materials,
  rooms: readonly FloorWorkspaceInfo[],
): void {
  removeExtra(building, floorId, name)
  if (rooms.length === 0) return
  const height = mode === '2d' ? 0 : topOf(building, floorId)
  const ends = rooms
    .flatMap(({ outline, outlineHoles = [] }) => [outline, ...outlineHoles])
    .flatMap(line => linesAlong(line?.coords ?? [], height))
  addExtra(building, floorId, name, newBorder(ends, materials[mode]))
}

const tops = new WeakMap<Object3D, number>()

/** On the walls, which would hide what lies lower. To measure a floor takes long: once is enough. */
function topOf(building: HTMLElement, floorId: number): number {
  const { m: floor } = modelOf(building).objTable[`${FLOOR}_${floorId}`] as GroupEntry
  const known = tops.get(floor)
  if (known !== undefined) return known
  floor.updateWorldMatrix(true, false)
  const { max } = new Box3().setFromVisibleObject(floor)
  const top = floor.worldToLocal(max).z + 0.05
  tops.set(floor, top)
  return top
}
