/**
 * Draws dark outlines around selected rooms. The red of a selected room isn't enough: the rooms around it can be red,
 * too, and some users can't distinguish the colour.
 */

import { type Intersection, type Mesh, type Object3D, Raycaster, type Vector2Like, Vector3 } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { addFloorExtra, removeFloorExtra } from '../building/floorExtras.ts'
import { modelsOf } from '../building/state.ts'
import { raycastWithBoundsTree } from '../core/sceneRaycaster.ts'
import { outlinesOf } from '../geometry/outlines.ts'
import { newBorder, newBorderMaterial, segmentsAlong } from '../helpers/borders.ts'
import type { GroupEntry } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'

const extraName = 'selectedWorkspaces'

/** The lines have a fixed width in pixels, also in 3D: they cover little, and are visible from far away. */
const material = newBorderMaterial(true)

/** Replaces the outlines on a floor. `building` is the element of the building scene. */
export function updateRoomOutlines(
  building: HTMLElement,
  floorId: number,
  mode: '2d' | '3d',
  selectedRooms: readonly FloorWorkspaceInfo[],
): void {
  removeFloorExtra(building, floorId, extraName)
  if (selectedRooms.length === 0) return
  const outlines = selectedRooms.flatMap(outlinesOf)
  const { m: floor } = modelsOf(building).objTable[`${gBuildingSceneModelObjType.FLOOR}_${floorId}`] as GroupEntry
  const endPoints =
    mode === '2d' ? outlines.flatMap(outline => segmentsAlong(outline, 0)) : linesOnWalls(outlines, floor)
  addFloorExtra(building, floorId, extraName, newBorder(endPoints, material))
}

/** The height of the lines above the walls in 3D, in metres. */
const heightAboveWalls = 0.05

/** Returns lines on top of the walls: the positions of both ends of each line. The walls can have different heights. */
function linesOnWalls(outlines: readonly Vector2Like[][], floor: Object3D): number[] {
  const measureHeight = createHeightMeter(floor)
  const endPoints: number[] = []
  for (const outline of outlines) {
    for (let index = 1; index < outline.length; index++) {
      const [start, end] = [outline[index - 1]!, outline[index]!]
      const wallHeight = measureHeight((start.x + end.x) / 2, (start.y + end.y) / 2)
      endPoints.push(...segmentsAlong([start, end], wallHeight + heightAboveWalls))
    }
  }
  return endPoints
}

/** The height from which walls are searched, in metres. Everything on a floor is lower. */
const searchHeight = 100

/** Returns a function that measures the height of the walls at a point of the floor. Without a wall, it returns 0. */
function createHeightMeter(floor: Object3D): (x: number, y: number) => number {
  const meshes = findStructuralMeshes(floor)
  floor.updateWorldMatrix(true, true)
  const raycaster = Object.assign(new Raycaster(), { firstHitOnly: true })
  const down = new Vector3(0, 0, -1)
  return (x, y) => {
    raycaster.set(floor.localToWorld(new Vector3(x, y, searchHeight)), down)
    const hits: Intersection[] = []
    for (const mesh of meshes) raycastWithBoundsTree(mesh, raycaster, hits)
    const distance = Math.min(searchHeight, ...hits.map(hit => hit.distance))
    return searchHeight - distance
  }
}

/** Returns the walls and other parts of a floor, without its furniture and labels. */
function findStructuralMeshes(object: Object3D): Mesh[] {
  return object.children.flatMap(child => {
    const isModelObject = 'extras' in child.userData
    if (isModelObject) return findStructuralMeshes(child)
    const isLabel = 'isExtra' in child
    return 'isMesh' in child && !isLabel ? [child as Mesh] : []
  })
}
