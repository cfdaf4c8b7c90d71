/**
 * Draws dark outlines around selected rooms. Their red colour isn't enough, because the rooms around them can be red,
 * too, and some users can't distinguish red.
 */

import { type Intersection, type Mesh, type Object3D, Raycaster, type Vector2Like, Vector3 } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { addFloorExtra, removeFloorExtra } from '../building/floorExtras.ts'
import { modelsOf } from '../building/state.ts'
import { raycastWithBoundsTree } from '../core/sceneRaycaster.ts'
import { outlinesOf } from '../geometry/outlines.ts'
import { newBorder, newBorderMaterial, segmentsAlong } from '../helpers/borders.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { findGroup } from '../model/objectIndex.ts'

const extraName = 'selectedWorkspaces'

/** The material of the outlines. Even in 3D, their width is fixed in pixels, so that they are visible from far away. */
const material = newBorderMaterial(true)

/** Replaces the outlines on a floor of a building scene. They are on the floor in 2D, and on top of the walls in 3D. */
export function updateRoomOutlines(
  buildingScene: HTMLElement,
  floorId: number,
  mode: '2d' | '3d',
  selectedRooms: readonly FloorWorkspaceInfo[],
): void {
  removeFloorExtra(buildingScene, floorId, extraName)
  if (selectedRooms.length === 0) return
  const outlines = selectedRooms.flatMap(outlinesOf)
  const floor = findGroup(modelsOf(buildingScene), gBuildingSceneModelObjType.FLOOR, floorId)!
  const endPoints = mode === '2d' ? linesOnFloor(outlines) : linesOnWalls(outlines, floor)
  addFloorExtra(buildingScene, floorId, extraName, newBorder(endPoints, material))
}

function linesOnFloor(outlines: readonly Vector2Like[][]): number[] {
  return outlines.flatMap(outline => segmentsAlong(outline, 0))
}

/** The height of the lines above the walls in 3D, in metres. */
const heightAboveWalls = 0.05

/**
 * Returns lines along the outlines, on top of the walls, which can have different heights. The list contains the
 * positions of both ends of each line.
 */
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

/** The height in metres from which a ray is cast down to find the walls. Everything on a floor is lower. */
const rayStartHeight = 100

/**
 * Returns a function that measures the height of the wall at a point of the floor, or returns 0 if there is no wall.
 */
function createHeightMeter(floor: Object3D): (x: number, y: number) => number {
  const meshes = findStructuralMeshes(floor)
  floor.updateWorldMatrix(true, true)
  const raycaster = Object.assign(new Raycaster(), { firstHitOnly: true })
  const down = new Vector3(0, 0, -1)
  return (x, y) => {
    raycaster.set(floor.localToWorld(new Vector3(x, y, rayStartHeight)), down)
    const hits: Intersection[] = []
    for (const mesh of meshes) raycastWithBoundsTree(mesh, raycaster, hits)
    const distanceToWall = Math.min(rayStartHeight, ...hits.map(hit => hit.distance))
    return rayStartHeight - distanceToWall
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
