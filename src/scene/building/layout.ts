/** Switches how the building is looked at, and lays its visible floors out for it. */
import type { Box3 } from 'three'
import { cameraType } from '../core/cameras.ts'
import { gScene } from '../generic/gScene.ts'
import type { GroupEntry } from '../model/gModelInst.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { liftExtras } from './floorExtras.ts'
import { modelsOf, stateOf, type ViewModeOptions } from './state.ts'
import { cameraOf, layoutOf, type PlacedFloor, placeFloors } from './viewModes.ts'
import { getVisibleFloorIds } from './visibleObjects.ts'

const { FLOOR } = gBuildingSceneModelObjType

export const defaultFPSViewModeOptions = { cameraPosition: { x: 0, y: 0, z: 0 } }

/** The floors move first, so that the camera is fitted to where they now stand. */
export function setViewMode(element: HTMLElement, viewMode: number, options?: ViewModeOptions): void {
  const state = stateOf(element)
  if (viewMode === state.viewMode) return
  const former = state.viewMode === undefined ? undefined : cameraOf(state.viewMode)
  Object.assign(state, {
    previousViewMode: state.viewMode,
    previousViewModeOptions: state.viewModeOptions,
    viewMode,
    viewModeOptions: options,
  })
  const camera = cameraOf(viewMode)
  updateFloorPositions(element)
  if (camera === undefined) return
  liftExtras(element, camera)
  if (camera === former) gScene(state.scene, 'resetCameraToAll')
  else if (camera !== cameraType.FPS) gScene(state.scene, 'cameraType', camera)
  else gScene(state.scene, 'cameraType', camera, { ...defaultFPSViewModeOptions, ...options }.cameraPosition)
}

export function updateFloorPositions(element: HTMLElement): void {
  const { scene, viewMode, extraFloorSeparation } = stateOf(element)
  const ids = getVisibleFloorIds(element)
  const layout = viewMode === undefined ? undefined : layoutOf(viewMode)
  if (!layout) {
    for (const id of ids) gScene(scene, 'resetObjPosition', FLOOR, id)
    return
  }
  const floors = ids.map(id => placedFloor(element, id))
  for (const { id, position } of placeFloors(floors, layout, extraFloorSeparation)) {
    gScene(scene, 'setObjPosition', FLOOR, id, position)
  }
}

/** Measuring a floor means walking over all that stands on it: once is enough. */
function placedFloor(element: HTMLElement, id: number): PlacedFloor {
  const { scene, floorAreas } = stateOf(element)
  if (!floorAreas.has(id)) {
    gScene(scene, 'resetObjPosition', FLOOR, id)
    floorAreas.set(id, gScene(scene, 'getObjBoundingBox', FLOOR, id) as Box3)
  }
  const { oP: position } = modelsOf(element).objTable[`${FLOOR}_${id}`] as GroupEntry
  return { id, position, area: floorAreas.get(id)! }
}
