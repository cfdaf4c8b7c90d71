/**
 * The data of a floor. The list, the picture and the selection can call these functions as often as they like: each
 * kind of data is requested only once, and again after a failure. To load everything again, create a new `FloorData`.
 */
import type { AssetInfo, Floor, PlacedComponentInfo } from '../../../catalogue/records.ts'
import { validRecords } from '../../../catalogue/responseContent.ts'
import { fetchContent, fetchList } from '../../../catalogue/serverCalls.ts'
import { chainResult, mapResult } from '../../../core/deferred.ts'
import type { FloorResult, FloorSource } from '../../../floorplan/floorView.ts'
import { dataSources } from '../../dataSources.ts'
import { floorForm } from './floorForm.ts'

export interface FloorData extends FloorSource {
  getFloor(): FloorResult<Floor>
  /** Returns the components that aren't in a workspace first, and then those of the workspaces. */
  getComponentInfos(): FloorResult<PlacedComponentInfo[]>
  /** Returns the doors, windows and components. */
  getAssetInfos(): FloorResult<AssetInfo[]>
}

/** The pending requests of all floors. A new `FloorData` uses them too, instead of sending the same request again. */
const pendingRequests = new Map<string, FloorResult<unknown>>()

const { building, floor } = dataSources
const orderByHeight = { orderBy: 'referenceHeight' }

export function createFloorData(id: number): FloorData {
  /**
   * Returns a function that sends the request on its first call. Later calls return the same result, unless it failed.
   */
  function requestOnce<Data>(name: string, sendRequest: () => FloorResult<Data>): () => FloorResult<Data> {
    const key = `${name} ${id}`
    let cachedResult: FloorResult<Data> | undefined
    return () => {
      if (cachedResult) return cachedResult
      const result = (pendingRequests.get(key) as FloorResult<Data> | undefined) ?? sendRequest()
      cachedResult = result
      pendingRequests.set(key, result)
      return result.done(
        () => pendingRequests.delete(key),
        () => {
          pendingRequests.delete(key)
          cachedResult = undefined
        },
      )
    }
  }

  function logFailure<Data>(result: FloorResult<Data>): FloorResult<Data> {
    const message = 'Error loading object: please reload and try again.'
    return result.fail(failure => console.error(message, `floorId=${id}`, failure))
  }

  const getBuildingInfo = requestOnce('buildingInfo', () => {
    const query = { inclFlCompTypeInfos: false, inclWsCompTypeInfos: false, invertY: false }
    // Before framework 1.21, there is only an operation for the building's short record.
    const { info = floor.building } = floor.building
    return logFailure(fetchContent(info.get, id, query))
  })

  const getFloor = requestOnce('floor', () => logFailure(fetchContent(floor.get, id, orderByHeight)))

  const getFloors = requestOnce('floors', () =>
    chainResult(getBuildingInfo(), ({ id: buildingId }) =>
      logFailure(fetchList(building.floors.get, buildingId, orderByHeight)),
    ),
  )

  const getFloorInfo = requestOnce('floorInfo', () => {
    const query = {
      includeWallInfos: true,
      includeWallDoorInfos: true,
      includeWallWindowInfos: true,
      includeColumnInfos: true,
      includeColumnOutlines: true,
      includeFloorComponentInfos: true,
      includeWorkspaceComponentInfos: true,
      invertY: false,
    }
    const loading = chainResult(getBuildingInfo(), () => logFailure(fetchContent(floor.info.get, id, query)))
    return loading.done(() => {
      if (floorForm().hasDoorsAndWindows) requestAssetInfos()
    })
  })

  const requestAssetInfos = requestOnce('assetInfos', () =>
    logFailure(fetchList(floor.assets!.infos.get, id, undefined)),
  )

  const getWorkspaceInfos = requestOnce('workspaceInfos', () => {
    const query = {
      orderBy: 'name',
      includePolygon: false,
      includeOutline: true,
      includeOutlineHoles: true,
      includeUtilityCoord: true,
      invertY: false,
    }
    return logFailure(fetchList(floor.workspaces.infos.get, id, query))
  })

  return {
    id,
    getBuildingInfo,
    getFloor,
    getFloors,
    getFloorInfo,
    getWorkspaceInfos,
    getComponentInfos: () =>
      mapResult(getFloorInfo(), ({ floorComponentInfos, workspaceComponentInfos }) => [
        ...validRecords(floorComponentInfos),
        ...validRecords(workspaceComponentInfos),
      ]),
    // `getFloorInfo` has usually sent the request already. The second function repeats it if it has failed.
    getAssetInfos: () => chainResult(getFloorInfo(), requestAssetInfos),
  }
}
