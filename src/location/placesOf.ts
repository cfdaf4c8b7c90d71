/** Loads the records that the map brings into view for a node: buildings, or folders that have a position. */
import { dataSources } from '../catalogue/dataSources.ts'
import type { Building } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { mapResult, valueOrUndefined } from '../core/deferred.ts'
import { legacyDataSources, locationForm } from './locationForm.ts'
import { isValidPosition, type Position } from './map/position.ts'
import type { NodeData } from './nodeData.ts'

const { building, buildings, navigation, navigationFolder } = dataSources

export interface NodePlaces {
  /** If there are none, as at a floor, the map's view doesn't change. */
  places: Building[]
  /** Whether some places are missing because a request failed. */
  isIncomplete: boolean
}

/** `isWanted` returns false when the places are no longer needed. No further requests are sent then. */
export async function loadPlacesOf(node: NodeData | undefined, isWanted: () => boolean): Promise<NodePlaces> {
  const responses = await requestPlaces(node, isWanted)
  return { places: responses.flatMap(places => places ?? []), isIncomplete: responses.includes(undefined) }
}

/** The places in one response, or undefined if the request failed. */
type PlacesResponse = Building[] | undefined

async function requestPlaces(node: NodeData | undefined, isWanted: () => boolean): Promise<PlacesResponse[]> {
  switch (node?.nodeTypeId) {
    case undefined:
      return [await valueOrUndefined(fetchList(buildings.get, undefined))]
    case 'navigation':
      return [await valueOrUndefined(fetchList(navigation.buildings.descendants.get, node.nodeId, undefined))]
    case 'navigationFolder':
      return requestPlacesOfFolder(node, isWanted)
    case 'building': {
      const response = callServer(building.get, node.nodeId, undefined)
      return [await valueOrUndefined(mapResult(response, record => (record ? [record] : [])))]
    }
    default:
      return []
  }
}

async function requestPlacesOfFolder(
  { nodeId, navigationId }: NodeData,
  isWanted: () => boolean,
): Promise<PlacesResponse[]> {
  if (locationForm().folderZoomTarget === 'descendantBuildings') {
    return [
      await valueOrUndefined(
        fetchList(legacyDataSources.navigationFolder.buildings.descendants.get, nodeId, undefined),
      ),
    ]
  }
  const childFolders = await requestChildFolders(nodeId, navigationId)
  // Not every server gives its folders a position.
  if (childFolders?.some(positionOf)) return [childFolders]
  return requestBuildingsBelow(nodeId, childFolders, navigationId, isWanted)
}

const requestChildFolders = (folderId: number, navigationId: number | null): Promise<PlacesResponse> =>
  valueOrUndefined(fetchList(navigationFolder.children.get, navigationId, folderId, undefined))

/**
 * Requests the buildings in a folder and in all folders below it. No operation returns them all at once, so this goes
 * through the tree level by level. If the requests for one folder fail, only the buildings in and below it are missing.
 */
async function requestBuildingsBelow(
  folderId: number,
  childFolders: PlacesResponse,
  navigationId: number | null,
  isWanted: () => boolean,
): Promise<PlacesResponse[]> {
  const requestBuildingsIn = (id: number) =>
    valueOrUndefined(fetchList(navigationFolder.buildings.get, id, { navigationId }))
  const responses: PlacesResponse[] = [await requestBuildingsIn(folderId)]
  const visitedIds = new Set([folderId])
  /** Returns the folders in a response. Adds a failed request to `responses`, which makes the result incomplete. */
  const foldersIn = (response: PlacesResponse) => {
    if (!response) responses.push(response)
    return response ?? []
  }
  let folders = foldersIn(childFolders)
  while (folders.length > 0 && isWanted()) {
    const nextFolders: Building[] = []
    for (const { id } of folders) {
      if (visitedIds.has(id) || !isWanted()) continue
      visitedIds.add(id)
      const [buildingsInside, foldersInside] = await Promise.all([
        requestBuildingsIn(id),
        requestChildFolders(id, navigationId),
      ])
      responses.push(buildingsInside)
      nextFolders.push(...foldersIn(foldersInside))
    }
    folders = nextFolders
  }
  return responses
}

/** Returns undefined if the building has no valid position. The server's `x` is the latitude, and `y` the longitude. */
export function positionOf({ geoLocation }: Building): Position | undefined {
  const position = geoLocation && { latitude: parseDegrees(geoLocation.x), longitude: parseDegrees(geoLocation.y) }
  return position && isValidPosition(position) ? position : undefined
}

/**
 * Returns NaN for a missing value. Some servers send strings, and `Number` would convert an empty one to 0, which is a
 * position in the sea.
 */
const parseDegrees = (value: number | string) => Number(String(value).trim() || Number.NaN)
