/**
 * Loads the items of the list beside the map: a link to the current node's parent, followed by the node's children. The
 * requests are sent one after another.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import type { NavigationNode } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { mapResult, type Result, valueOrUndefined } from '../core/deferred.ts'
import { buildNavigationNodeName } from '../core/names.ts'
import { runInSequence } from '../core/runInSequence.ts'
import { legacyDataSources, locationForm } from './locationForm.ts'
import type { NodeData, StoredNodeType } from './nodeData.ts'

/** The parent or a child of the current node. */
export interface Neighbour {
  label: string
  /** Undefined for the root. */
  node?: NodeData
}

export interface LoadedNeighbours {
  neighbours: Neighbour[]
  /** Whether some neighbours are missing because a request failed. */
  isIncomplete: boolean
}

const { building, navigation, navigationFolder, navigations } = dataSources

/** Returns undefined at a floor, for which nothing is requested. */
export async function loadNeighbours(node: NodeData | undefined): Promise<LoadedNeighbours | undefined> {
  if (node?.nodeTypeId === 'floor') return undefined
  const responses: NeighboursResponse[] = []
  const requests = requestsFor(node).map((request, index) => async (onEnd: () => void) => {
    responses[index] = await request()
    onEnd()
  })
  await new Promise<void>(resolve => runInSequence(requests, resolve))
  return { neighbours: responses.flatMap(loaded => loaded ?? []), isIncomplete: responses.includes(undefined) }
}

/** The neighbours in one response, or undefined if the request failed. */
type NeighboursResponse = Neighbour[] | undefined
type NeighboursRequest = () => Promise<NeighboursResponse>

/** Returns functions that send the requests, in the order in which the list shows the neighbours. */
function requestsFor(node: NodeData | undefined): NeighboursRequest[] {
  switch (node?.nodeTypeId) {
    case undefined:
      return [() => loadChildren('navigation', fetchList(navigations.get, { orderBy: 'name' }), null)]
    case 'navigation':
      return [async () => [linkToRoot], ...childRequestsForNavigation(node)]
    case 'navigationFolder':
      return [() => loadParentOfFolder(node), ...childRequestsForFolder(node)]
    case 'building':
      return [() => loadParentOfBuilding(node), () => loadFloors(node)]
    default:
      return []
  }
}

function childRequestsForNavigation({ nodeId, navigationId }: NodeData): NeighboursRequest[] {
  const { folders, buildings } = navigation
  return [
    () => loadChildren('navigationFolder', fetchList(folders.roots.get, nodeId, { orderBy: 'name' }), navigationId),
    () => loadChildren('building', fetchList(buildings.roots.get, nodeId, { orderBy: 'name' }), navigationId),
  ]
}

async function loadParentOfFolder({ nodeId, navigationId }: NodeData): Promise<NeighboursResponse> {
  if (locationForm().folderParentType === 'folderOrNavigation') {
    const parent = await loadOptional(
      callServer(legacyDataSources.navigationFolder.nodes.parent.get, nodeId, undefined),
    )
    return linkToParent(parent, navigationId)
  }
  const parentFolder = await loadOptional(callServer(navigationFolder.parent.get, nodeId, navigationId, undefined))
  if (parentFolder !== null) return linkToParent(parentFolder, navigationId, 'navigationFolder')
  // The folder is at the top of its navigation.
  if (navigationId === null) return []
  return linkToParent(
    await loadOptional(callServer(navigation.get, navigationId, undefined)),
    navigationId,
    'navigation',
  )
}

function childRequestsForFolder({ nodeId, navigationId }: NodeData): NeighboursRequest[] {
  const { foldersNeedNavigationId } = locationForm()
  const requestFolders = () =>
    foldersNeedNavigationId
      ? fetchList(navigationFolder.children.get, navigationId, nodeId, { orderBy: 'name' })
      : fetchList(legacyDataSources.navigationFolder.children.get, nodeId, { orderBy: 'name' })
  const navigationQuery = foldersNeedNavigationId ? { navigationId } : {}
  const requestBuildings = () =>
    fetchList(navigationFolder.buildings.get, nodeId, { ...navigationQuery, orderBy: 'name' })
  return [
    () => loadChildren('navigationFolder', requestFolders(), navigationId),
    () => loadChildren('building', requestBuildings(), navigationId),
  ]
}

async function loadParentOfBuilding({ nodeId, navigationId }: NodeData): Promise<NeighboursResponse> {
  const parent = await loadOptional(callServer(building.nodes.parent.get, nodeId, { navigationId }))
  if (parent === undefined) return undefined
  return parent?.value ? linkToParent(parent.value, navigationId) : [linkToRoot]
}

const loadFloors = ({ nodeId, navigationId }: NodeData) =>
  loadChildren('floor', fetchList(building.floors.get, nodeId, { orderBy: 'name' }), navigationId)

const linkToRoot: Neighbour = { label: '..' }

/** Resolves to null if the server has no such record, and to undefined if the request failed. */
const loadOptional = <Node extends object>(response: Result<Node | undefined>) =>
  valueOrUndefined(mapResult(response, record => record ?? null))

/**
 * Returns a list with the link to the parent: empty if there is no parent, and undefined if its request failed. If the
 * server may return a folder or a navigation, the record's type is recognised by `treeLevel`, which only folders have.
 */
function linkToParent(
  record: NavigationNode | null | undefined,
  navigationId: number | null,
  nodeTypeId: StoredNodeType = record && 'treeLevel' in record ? 'navigationFolder' : 'navigation',
): NeighboursResponse {
  if (record === undefined) return undefined
  return record ? [{ label: '..', node: nodeDataOf(nodeTypeId, record, navigationId) }] : []
}

async function loadChildren(
  nodeTypeId: StoredNodeType,
  response: Result<NavigationNode[]>,
  navigationId: number | null,
): Promise<NeighboursResponse> {
  const records = await valueOrUndefined(response)
  return records?.map(
    (record): Neighbour => ({
      label: buildNavigationNodeName(record),
      node: nodeDataOf(nodeTypeId, record, navigationId),
    }),
  )
}

/** `navigationId` is the current node's. For a navigation, its own id is used instead. */
function nodeDataOf(nodeTypeId: StoredNodeType, { id }: NavigationNode, navigationId: number | null): NodeData {
  return { nodeTypeId, navigationId: nodeTypeId === 'navigation' ? id : navigationId, nodeId: id }
}
