/** Loads the places that the map shows for a node: its buildings, or its child folders if they have a position. */
import { dataSources } from '../catalogue/dataSources.ts'
import type { Building } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { mapResult, type Result, valueOrUndefined } from '../core/deferred.ts'
import type { Load } from '../core/trackLoads.ts'
import { legacyDataSources, locationBehaviour } from './locationBehaviour.ts'
import { isValidPosition, type Position } from './map/position.ts'
import type { NodeData } from './nodeData.ts'

const { building, buildings, navigation, navigationFolder } = dataSources

/** A building or a folder. Folders have the same fields as buildings. */
type Place = Building

export interface NodePlaces {
  /** The buildings or folders to show. Empty for a floor. */
  places: Place[]
  /** Whether some places are missing because a request failed. */
  isIncomplete: boolean
}

/** Loads the places of a node. Sends no further requests when the load is outdated. */
export async function loadNodePlaces(node: NodeData | undefined, load: Load): Promise<NodePlaces> {
  switch (node?.nodeTypeId) {
    case undefined:
      return loadPlaces(fetchList(buildings.get, undefined))
    case 'navigation':
      return loadPlaces(fetchList(navigation.buildings.descendants.get, node.nodeId, undefined))
    case 'navigationFolder':
      return loadPlacesOfFolder(node, load)
    case 'building':
      return loadBuilding(node.nodeId)
    default:
      return { places: [], isIncomplete: false }
  }
}

/** Waits for a request of places. If it fails, there are no places, and the result is marked as incomplete. */
async function loadPlaces(request: Result<Place[]>): Promise<NodePlaces> {
  const places = await valueOrUndefined(request)
  return places ? { places, isIncomplete: false } : { places: [], isIncomplete: true }
}

/** Loads a single building. If the response has no content, there are no places. */
function loadBuilding(id: number): Promise<NodePlaces> {
  const request = callServer(building.get, id, undefined)
  return loadPlaces(mapResult(request, record => (record ? [record] : [])))
}

async function loadPlacesOfFolder(folder: NodeData, load: Load): Promise<NodePlaces> {
  if (locationBehaviour().placesShownForFolder === 'descendantBuildings') {
    const { descendants } = legacyDataSources.navigationFolder.buildings
    return loadPlaces(fetchList(descendants.get, folder.nodeId, undefined))
  }
  const childFolders = await loadChildFolders(folder.nodeId, folder.navigationId)
  // Not every server gives its folders a position.
  const hasPositions = childFolders.places.some(childFolder => positionOf(childFolder) !== undefined)
  return hasPositions ? childFolders : loadBuildingsBelow(folder, childFolders, load)
}

const loadChildFolders = (folderId: number, navigationId: number | null) =>
  loadPlaces(fetchList(navigationFolder.children.get, navigationId, folderId, undefined))

const loadBuildingsIn = (folderId: number, navigationId: number | null) =>
  loadPlaces(fetchList(navigationFolder.buildings.get, folderId, { navigationId }))

/**
 * Loads the buildings in a folder and in all folders below it. No operation returns them all at once, so this goes
 * through the tree level by level. If the requests for one folder fail, only the buildings in and below it are missing.
 */
async function loadBuildingsBelow(
  { nodeId, navigationId }: NodeData,
  childFolders: NodePlaces,
  load: Load,
): Promise<NodePlaces> {
  const topBuildings = await loadBuildingsIn(nodeId, navigationId)
  const places = [...topBuildings.places]
  let isIncomplete = topBuildings.isIncomplete || childFolders.isIncomplete
  const pendingFolders = [...childFolders.places]
  const visitedIds = new Set([nodeId])
  while (pendingFolders.length > 0 && !load.isOutdated) {
    const { id } = pendingFolders.shift()!
    if (visitedIds.has(id)) continue
    visitedIds.add(id)
    const [buildingsInFolder, subfolders] = await Promise.all([
      loadBuildingsIn(id, navigationId),
      loadChildFolders(id, navigationId),
    ])
    for (const place of buildingsInFolder.places) places.push(place)
    pendingFolders.push(...subfolders.places)
    if (buildingsInFolder.isIncomplete || subfolders.isIncomplete) isIncomplete = true
  }
  return { places, isIncomplete }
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
