/** Loads the places that the map shows for a node: its buildings, or its child folders if they have a position. */
import { dataSources } from '../catalogue/dataSources.ts'
import type { Building } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { mapResult, valueOrUndefined } from '../core/deferred.ts'
import { legacyDataSources, locationBehaviour } from './locationBehaviour.ts'
import { isValidPosition, type Position } from './map/position.ts'
import type { NodeData } from './nodeData.ts'

const { building, buildings, navigation, navigationFolder } = dataSources

export interface NodePlaces {
  /** The buildings or folders to show. Empty for a floor. */
  places: Building[]
  /** Whether some places are missing because a request failed. */
  isIncomplete: boolean
}

/** Loads the places of a node. When `isWanted` returns false, no further requests are sent. */
export async function loadNodePlaces(node: NodeData | undefined, isWanted: () => boolean): Promise<NodePlaces> {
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
    case 'building':
      return [await requestBuilding(node.nodeId)]
    default:
      return []
  }
}

/** Returns a list with the building, or an empty list if the response has no content. */
function requestBuilding(id: number): Promise<PlacesResponse> {
  const response = callServer(building.get, id, undefined)
  return valueOrUndefined(mapResult(response, record => (record ? [record] : [])))
}

async function requestPlacesOfFolder(folder: NodeData, isWanted: () => boolean): Promise<PlacesResponse[]> {
  if (locationBehaviour().folderZoomTarget === 'descendantBuildings') {
    const { descendants } = legacyDataSources.navigationFolder.buildings
    return [await valueOrUndefined(fetchList(descendants.get, folder.nodeId, undefined))]
  }
  const childFolders = await requestChildFolders(folder.nodeId, folder.navigationId)
  // Not every server gives its folders a position.
  const hasPositions = childFolders?.some(childFolder => positionOf(childFolder) !== undefined)
  return hasPositions ? [childFolders] : requestBuildingsBelow(folder, childFolders, isWanted)
}

const requestChildFolders = (folderId: number, navigationId: number | null): Promise<PlacesResponse> =>
  valueOrUndefined(fetchList(navigationFolder.children.get, navigationId, folderId, undefined))

const requestBuildingsIn = (folderId: number, navigationId: number | null): Promise<PlacesResponse> =>
  valueOrUndefined(fetchList(navigationFolder.buildings.get, folderId, { navigationId }))

/**
 * Requests the buildings in a folder and in all folders below it. No operation returns them all at once, so this goes
 * through the tree level by level. If the requests for one folder fail, only the buildings in and below it are missing.
 */
async function requestBuildingsBelow(
  { nodeId, navigationId }: NodeData,
  childFolders: PlacesResponse,
  isWanted: () => boolean,
): Promise<PlacesResponse[]> {
  const buildingResponses = [await requestBuildingsIn(nodeId, navigationId)]
  const visitedIds = new Set([nodeId])
  const pendingFolders: Building[] = []

  function addPendingFolders(folders: PlacesResponse) {
    const hasFailed = folders === undefined
    // Marks the result as incomplete: the buildings in these folders are missing.
    if (hasFailed) buildingResponses.push(undefined)
    else pendingFolders.push(...folders)
  }

  addPendingFolders(childFolders)
  while (pendingFolders.length > 0 && isWanted()) {
    const { id } = pendingFolders.shift()!
    if (visitedIds.has(id)) continue
    visitedIds.add(id)
    const [buildingsInFolder, subfolders] = await Promise.all([
      requestBuildingsIn(id, navigationId),
      requestChildFolders(id, navigationId),
    ])
    buildingResponses.push(buildingsInFolder)
    addPendingFolders(subfolders)
  }
  return buildingResponses
}

/** Returns undefined if the building has no valid position. The server's `x` is the latitude, and `y` the longitude. */
export function positionOf({ geoLocation }: Building): Position | undefined {
  if (!geoLocation) return undefined
  const position = { latitude: parseDegrees(geoLocation.x), longitude: parseDegrees(geoLocation.y) }
  return isValidPosition(position) ? position : undefined
}

/**
 * Returns NaN for a missing value. Some servers send strings, and `Number` would convert an empty one to 0, which is a
 * position in the sea.
 */
const parseDegrees = (value: number | string) => Number(String(value).trim() || Number.NaN)
