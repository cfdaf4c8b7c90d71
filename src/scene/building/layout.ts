/** Switches the view mode of a building scene, and moves the visible floors to their positions in that mode. */

import type { Box3 } from 'three'
import { type CameraType, cameraType } from '../core/cameras.ts'
import { gScene } from '../generic/gScene.ts'
import type { GroupEntry } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { updateExtraElevations } from './floorExtras.ts'
import { modelsOf, stateOf, type ViewModeOptions } from './state.ts'
import { arrangeFloors, cameraOf, type FloorWithBounds, layoutOf } from './viewModes.ts'
import { getVisibleFloorIds } from './visibleObjects.ts'

const { FLOOR } = gBuildingSceneModelObjType

export const defaultFPSViewModeOptions = { cameraPosition: { x: 0, y: 0, z: 0 } }

export function setViewMode(element: HTMLElement, viewMode: number, options?: ViewModeOptions): void {
  const state = stateOf(element)
  const previousViewMode = state.viewMode
  if (viewMode === previousViewMode) return
  state.previousViewMode = previousViewMode
  state.previousViewModeOptions = state.viewModeOptions
  state.viewMode = viewMode
  state.viewModeOptions = options

  const previousCamera = previousViewMode === undefined ? undefined : cameraOf(previousViewMode)
  const camera = cameraOf(viewMode)
  // The floors must move first, because the camera is fitted to their new positions.
  updateFloorPositions(element)
  if (camera === undefined) return
  updateExtraElevations(element, camera)
  if (camera === previousCamera) gScene(state.scene, 'resetCameraToAll')
  else switchCamera(state.scene, camera, options)
}

function switchCamera(scene: HTMLElement, camera: CameraType, options?: ViewModeOptions): void {
  if (camera === cameraType.FPS) {
    const { cameraPosition } = { ...defaultFPSViewModeOptions, ...options }
    gScene(scene, 'cameraType', camera, cameraPosition)
  } else {
    gScene(scene, 'cameraType', camera)
  }
}

/**
 * Moves the visible floors to their positions in the current view mode, or to the original positions if the view mode
 * is unknown.
 */
export function updateFloorPositions(element: HTMLElement): void {
  const { scene, viewMode, extraFloorSeparation } = stateOf(element)
  const floorIds = getVisibleFloorIds(element)
  const layout = viewMode === undefined ? undefined : layoutOf(viewMode)
  if (!layout) {
    for (const id of floorIds) gScene(scene, 'resetObjPosition', FLOOR, id)
    return
  }
  const floors = floorIds.map(id => measureFloor(element, id))
  for (const { id, position } of arrangeFloors(floors, layout, extraFloorSeparation)) {
    gScene(scene, 'setObjPosition', FLOOR, id, position)
  }
}

/** Returns the bounds of a floor at its original position. They are cached, because measuring reads every vertex. */
function measureFloor(element: HTMLElement, id: number): FloorWithBounds {
  const { scene, floorBounds } = stateOf(element)
  if (!floorBounds.has(id)) {
    gScene(scene, 'resetObjPosition', FLOOR, id)
    floorBounds.set(id, gScene(scene, 'getObjBoundingBox', FLOOR, id) as Box3)
  }
  const { oP: originalPosition } = modelsOf(element).objTable[`${FLOOR}_${id}`] as GroupEntry
  return { id, position: originalPosition, bounds: floorBounds.get(id)! }
}
