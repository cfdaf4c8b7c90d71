/** The dark edge of selected rooms: their red alone is lost beside rooms that are filled red, or on who can't tell it. */
import type { Vector3 } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { addExtra, removeExtra } from '../building/extras.ts'
import { gBuildingScene } from '../building/gBuildingScene.ts'
import { gScene } from '../generic/gScene.ts'
import { borderMaterial, linesAlong, newBorder } from '../helpers/borders.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'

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

/** On the walls, which would hide what lies lower. */
function topOf(building: HTMLElement, floorId: number): number {
  const scene = gBuildingScene(building, 'getGScene')!
  const { max } = gScene(scene, 'getObjBoundingBox', FLOOR, floorId)!
  const { z } = gScene(scene, 'getObjPosition', FLOOR, floorId) as Vector3
  return max.z - z + 0.05
}
