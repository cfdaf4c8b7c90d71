/** The dark edge of selected rooms: their red alone is lost beside rooms that are filled red, or on who can't tell it. */
import { type Intersection, type Mesh, type Object3D, Raycaster, type Vector2Like, Vector3 } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { addFloorExtra, removeFloorExtra } from '../building/floorExtras.ts'
import { modelsOf } from '../building/state.ts'
import { raycastWithBoundsTree } from '../core/sceneRaycaster.ts'
import { outlinesOf } from '../geometry/outlines.ts'
import { newBorder, newBorderMaterial, segmentsAlong } from '../helpers/borders.ts'
import type { GroupEntry } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'

const { FLOOR } = gBuildingSceneModelObjType

const name = 'selectedWorkspaces'

/** Every floor's edges are drawn with it: as wide as lines on a plan, they hide little, and are seen from afar. */
const material = newBorderMaterial(true)

export function markRooms(
  building: HTMLElement,
  floorId: number,
  mode: '2d' | '3d',
  rooms: readonly FloorWorkspaceInfo[],
): void {
  removeFloorExtra(building, floorId, name)
  if (rooms.length === 0) return
  const { m: floor } = modelsOf(building).objTable[`${FLOOR}_${floorId}`] as GroupEntry
  const draw = mode === '2d' ? (corners: readonly Vector2Like[]) => segmentsAlong(corners, 0) : linesOnWalls(floor)
  const ends = rooms.flatMap(outlinesOf).flatMap(draw)
  addFloorExtra(building, floorId, name, newBorder(ends, material))
}

/** Higher than any storey. */
const above = 100

/** Lower, the walls would hide the lines; outer walls may be higher than the others. */
function linesOnWalls(floor: Object3D): (corners: readonly Vector2Like[]) => number[] {
  const shapes = ownShapes(floor)
  floor.updateWorldMatrix(true, true)
  const raycaster = Object.assign(new Raycaster(), { firstHitOnly: true })
  const down = new Vector3(0, 0, -1)
  const topAt = (x: number, y: number) => {
    raycaster.set(floor.localToWorld(new Vector3(x, y, above)), down)
    const hits: Intersection[] = []
    for (const shape of shapes) raycastWithBoundsTree(shape, raycaster, hits)
    return above - Math.min(above, ...hits.map(({ distance }) => distance))
  }
  return corners =>
    corners.slice(1).flatMap((end, index) => {
      const start = corners[index]!
      return segmentsAlong([start, end], topAt((start.x + end.x) / 2, (start.y + end.y) / 2) + 0.05)
    })
}

/** Without furniture, and without what is written on the floor. */
function ownShapes({ children }: Object3D): Mesh[] {
  return children.flatMap(child => {
    if ('extras' in child.userData) return ownShapes(child)
    return 'isMesh' in child && !('isExtra' in child) ? [child as Mesh] : []
  })
}
