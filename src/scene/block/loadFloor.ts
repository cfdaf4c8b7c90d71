/** Loads the floors of a block scene from the host page. A floor is loaded when it is first shown, and then kept. */

import type { ComponentTypeWithGraphics, FloorInfo, FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { validRecords } from '../../catalogue/responseContent.ts'
import { allResults, chainResult, deferred, type Result } from '../../core/deferred.ts'
import { buildFloor } from './buildFloor.ts'
import { loadComponentType } from './componentTypes.ts'
import { requestFromHost } from './hostData.ts'
import { type BlockFloor, type BlockState, type BlockView, type ComponentType, isRequested } from './state.ts'

/** Loads and builds a floor, unless this has already been done or is in progress. */
export function loadFloor(state: BlockState, view: BlockView, floor: BlockFloor): Result<void> {
  if (floor.loading) return floor.loading
  const { result, succeed } = deferred()
  floor.loading = result
  requestFloorData(state, view, floor.id).done(([floorInfo, workspaceInfos]) => {
    buildFloor(view, floor, floorInfo, validRecords(workspaceInfos))
    // If the other floors are arranged in a grid, this floor isn't part of it: the grid was calculated without its
    // size.
    floor.group.position.set(0, 0, floor.referenceHeight)
    floor.group.visible = isRequested(view, floor)
    view.root.add(floor.group)
    floor.isLoaded = true
    succeed()
  })
  return result
}

/**
 * Sends one request after another: the component types must be ready first, and the workspaces need the floor's info.
 */
function requestFloorData(
  state: BlockState,
  view: BlockView,
  floorId: number,
): Result<[FloorInfo, FloorWorkspaceInfo[]]> {
  const { settings, signal } = state
  const componentTypes = loadComponentTypes(state, view, floorId)
  const floorInfo = chainResult(componentTypes, types => {
    for (const type of types) view.componentTypes.set(type.id, type)
    return requestFromHost<FloorInfo>(signal, onData => settings.fnGetFloorInfo(floorId, onData))
  })
  const workspaceInfos = chainResult(floorInfo, ({ id }) =>
    requestFromHost<FloorWorkspaceInfo[]>(signal, onData => settings.fnGetFloorWorkspaceInfos(id, onData)),
  )
  return allResults([floorInfo, workspaceInfos])
}

function loadComponentTypes(
  { settings, signal }: BlockState,
  { floors }: BlockView,
  floorId: number,
): Result<ComponentType[]> {
  const loadedFloorIds = floors.filter(({ isLoaded }) => isLoaded).map(({ id }) => id)
  const records = requestFromHost<ComponentTypeWithGraphics[]>(signal, onData =>
    settings.fnGetAllComponentTypesWithGraphicsInFloor(floorId, loadedFloorIds, onData),
  )
  return chainResult(records, types => allResults(validRecords(types).map(type => loadComponentType(type, signal))))
}
