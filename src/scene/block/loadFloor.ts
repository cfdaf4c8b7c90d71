/** Loads the floors of a block scene from the host page. A floor is loaded when it is shown for the first time. */

import type { ComponentTypeWithGraphics, FloorInfo, FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { validRecords } from '../../catalogue/responseContent.ts'
import { allResults, chainResult, deferred, type Result } from '../../core/deferred.ts'
import { buildFloor } from './buildFloor.ts'
import { loadComponentType } from './componentTypes.ts'
import { requestFromHost } from './hostData.ts'
import { type BlockFloor, type BlockState, type BlockView, type ComponentType, isRequested } from './state.ts'

/** Loads a floor and adds it to the scene. If the floor is already loaded or loading, returns the existing result. */
export function loadFloor(state: BlockState, view: BlockView, floor: BlockFloor): Result<void> {
  if (floor.loading) return floor.loading
  const { result, succeed } = deferred()
  floor.loading = result
  requestFloorData(state, view, floor.id).done(([floorInfo, workspaceInfos]) => {
    buildFloor(view, floor, floorInfo, validRecords(workspaceInfos))
    // The floor gets its place in the building, even if scripts have arranged the other floors in a grid: the grid was
    // calculated without this floor.
    floor.group.position.set(0, 0, floor.referenceHeight)
    floor.group.visible = isRequested(view, floor)
    view.root.add(floor.group)
    floor.isLoaded = true
    succeed()
  })
  return result
}

/**
 * Requests the component types, the floor and its workspaces one after another. The floor can't be drawn without the
 * component types, and the workspaces are requested with the id from the floor's record.
 */
function requestFloorData(
  state: BlockState,
  view: BlockView,
  floorId: number,
): Result<[FloorInfo, FloorWorkspaceInfo[]]> {
  const { settings, signal } = state
  const componentTypes = loadComponentTypes(state, view, floorId)
  const floorInfo = chainResult(componentTypes, () =>
    requestFromHost<FloorInfo>(signal, onData => settings.fnGetFloorInfo(floorId, onData)),
  )
  const workspaceInfos = chainResult(floorInfo, ({ id }) =>
    requestFromHost<FloorWorkspaceInfo[]>(signal, onData => settings.fnGetFloorWorkspaceInfos(id, onData)),
  )
  return allResults([floorInfo, workspaceInfos])
}

/** Loads the component types that are used on the floor, and adds them to `view.componentTypes`. */
function loadComponentTypes(
  { settings, signal }: BlockState,
  view: BlockView,
  floorId: number,
): Result<ComponentType[]> {
  const loadedFloorIds = view.floors.filter(({ isLoaded }) => isLoaded).map(({ id }) => id)
  const typeRecords = requestFromHost<ComponentTypeWithGraphics[]>(signal, onData =>
    settings.fnGetAllComponentTypesWithGraphicsInFloor(floorId, loadedFloorIds, onData),
  )
  const componentTypes = chainResult(typeRecords, records =>
    allResults(validRecords(records).map(record => loadComponentType(record, signal))),
  )
  return componentTypes.done(types => {
    for (const type of types) view.componentTypes.set(type.id, type)
  })
}
