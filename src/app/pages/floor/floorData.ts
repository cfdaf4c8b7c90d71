/**
 * Loads and caches the data of a floor. The functions of a `FloorData` can be called any number of times: each kind of
 * data is requested only once, or again if the request has failed. To reload all data, create a new `FloorData`.
 */
import type { AssetInfo, Floor, PlacedComponentInfo } from '../../../catalogue/records.ts'
import { validRecords } from '../../../catalogue/responseContent.ts'
import { fetchContent, fetchList } from '../../../catalogue/serverCalls.ts'
import { chainResult, mapResult } from '../../../core/deferred.ts'
import type { FloorResult, FloorSource } from '../../../floorplan/floorView.ts'
import { dataSources } from '../../dataSources.ts'
import { floorBehaviour } from './floorBehaviour.ts'

export interface FloorData extends FloorSource {
  getFloor(): FloorResult<Floor>
  /** Returns all components of the floor. Those that aren't in a workspace come first. */
  getComponentInfos(): FloorResult<PlacedComponentInfo[]>
  /** Returns the doors, windows and components of the floor. */
  getAssetInfos(): FloorResult<AssetInfo[]>
}

/** The pending requests for the data of all floors, by names such as "floorInfo 7". */
const pendingRequests = new Map<string, FloorResult<unknown>>()

/** Sends a request. If a request with the same name is still pending, returns the result of that request instead. */
function sendUnlessPending<Data>(requestName: string, sendRequest: () => FloorResult<Data>): FloorResult<Data> {
  const pendingRequest = pendingRequests.get(requestName) as FloorResult<Data> | undefined
  if (pendingRequest) return pendingRequest
  const newRequest = sendRequest()
  pendingRequests.set(requestName, newRequest)
  const onEnd = () => pendingRequests.delete(requestName)
  return newRequest.done(onEnd, onEnd)
}

const { building, floor } = dataSources
const orderByHeight = { orderBy: 'referenceHeight' }

export function createFloorData(id: number): FloorData {
  /** Returns a function that sends a request and caches the result. If the request fails, the next call repeats it. */
  function cacheRequest<Data>(dataName: string, sendRequest: () => FloorResult<Data>): () => FloorResult<Data> {
    let cachedResult: FloorResult<Data> | undefined
    return () => {
      if (cachedResult) return cachedResult
      cachedResult = sendUnlessPending(`${dataName} ${id}`, sendRequest)
      return cachedResult.fail(() => {
        cachedResult = undefined
      })
    }
  }

  function logFailure<Data>(result: FloorResult<Data>): FloorResult<Data> {
    const message = 'Error loading object: please reload and try again.'
    return result.fail(failure => console.error(message, `floorId=${id}`, failure))
  }

  const getBuildingInfo = cacheRequest('buildingInfo', () => {
    const query = { inclFlCompTypeInfos: false, inclWsCompTypeInfos: false, invertY: false }
    // Before framework 1.21, the server has no operation for the building's full record.
    const { get } = floor.building.info ?? floor.building
    return logFailure(fetchContent(get, id, query))
  })

  const getFloor = cacheRequest('floor', () => logFailure(fetchContent(floor.get, id, orderByHeight)))

  const getFloors = cacheRequest('floors', () =>
    chainResult(getBuildingInfo(), ({ id: buildingId }) =>
      logFailure(fetchList(building.floors.get, buildingId, orderByHeight)),
    ),
  )

  const getFloorInfo = cacheRequest('floorInfo', () => {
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
      if (floorBehaviour().hasDoorsAndWindows) requestAssetInfos()
    })
  })

  const requestAssetInfos = cacheRequest('assetInfos', () =>
    logFailure(fetchList(floor.assets!.infos.get, id, undefined)),
  )

  const getWorkspaceInfos = cacheRequest('workspaceInfos', () => {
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
    // `getFloorInfo` also requests the assets. If only that request has failed, `requestAssetInfos` repeats it.
    getAssetInfos: () => chainResult(getFloorInfo(), requestAssetInfos),
  }
}
