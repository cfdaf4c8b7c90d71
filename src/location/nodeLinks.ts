/**
 * Loads the links in the list beside the map: the first one leads to the current node's parent, the others to its
 * children.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import type { NavigationNode } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { mapResult, type Result, valueOrUndefined } from '../core/deferred.ts'
import { buildNavigationNodeName } from '../core/names.ts'
import { sendInOrder } from '../core/sendInOrder.ts'
import { legacyDataSources, locationBehaviour } from './locationBehaviour.ts'
import { isNavigationFolder, type NodeData, type StoredNodeType } from './nodeData.ts'

/** A link to the parent or to a child of the current node. */
export interface NodeLink {
  label: string
  /** The node to which the link leads, or undefined for the root. */
  node?: NodeData
}

export interface LoadedLinks {
  links: NodeLink[]
  /** Whether some links are missing because a request failed. */
  isIncomplete: boolean
}

const { building, navigation, navigationFolder, navigations } = dataSources

/** Loads the links for a node, or for the root without a node. Returns undefined for a floor, which has no links. */
export async function loadNodeLinks(node: NodeData | undefined): Promise<LoadedLinks | undefined> {
  if (node?.nodeTypeId === 'floor') return undefined
  const responses = await sendInSequence(requestsFor(node))
  return { links: responses.flatMap(links => links ?? []), isIncomplete: responses.includes(undefined) }
}

/** The links in one response, or undefined if the request failed. */
type LinksResponse = NodeLink[] | undefined
type LinksRequest = () => Promise<LinksResponse>

/** Sends the requests one after another, and returns their responses in the same order. */
async function sendInSequence(requests: LinksRequest[]): Promise<LinksResponse[]> {
  const responses: LinksResponse[] = []
  const storeResponse = async (index: number, onEnd: () => void) => {
    responses[index] = await requests[index]!()
    onEnd()
  }
  const steps = requests.map((_request, index) => (onEnd: () => void) => storeResponse(index, onEnd))
  await new Promise<void>(resolve => sendInOrder(steps, resolve))
  return responses
}

/** Returns the requests for a node's links, in the order in which the list shows the links. */
function requestsFor(node: NodeData | undefined): LinksRequest[] {
  switch (node?.nodeTypeId) {
    case undefined:
      return [() => loadLinks('navigation', fetchList(navigations.get, { orderBy: 'name' }), null)]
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

function childRequestsForNavigation({ nodeId, navigationId }: NodeData): LinksRequest[] {
  const { folders, buildings } = navigation
  return [
    () => loadLinks('navigationFolder', fetchList(folders.roots.get, nodeId, { orderBy: 'name' }), navigationId),
    () => loadLinks('building', fetchList(buildings.roots.get, nodeId, { orderBy: 'name' }), navigationId),
  ]
}

function childRequestsForFolder(folder: NodeData): LinksRequest[] {
  return [
    () => loadLinks('navigationFolder', fetchChildFolders(folder), folder.navigationId),
    () => loadLinks('building', fetchBuildingsInFolder(folder), folder.navigationId),
  ]
}

function fetchChildFolders({ nodeId, navigationId }: NodeData): Result<NavigationNode[]> {
  return locationBehaviour().foldersNeedNavigationId
    ? fetchList(navigationFolder.children.get, navigationId, nodeId, { orderBy: 'name' })
    : fetchList(legacyDataSources.navigationFolder.children.get, nodeId, { orderBy: 'name' })
}

function fetchBuildingsInFolder({ nodeId, navigationId }: NodeData): Result<NavigationNode[]> {
  const query = locationBehaviour().foldersNeedNavigationId ? { navigationId, orderBy: 'name' } : { orderBy: 'name' }
  return fetchList(navigationFolder.buildings.get, nodeId, query)
}

async function loadParentOfFolder({ nodeId, navigationId }: NodeData): Promise<LinksResponse> {
  if (locationBehaviour().folderParentType === 'folderOrNavigation') {
    const { parent } = legacyDataSources.navigationFolder.nodes
    return loadParentLink(callServer(parent.get, nodeId, undefined), navigationId)
  }
  const parentFolderRequest = callServer(navigationFolder.parent.get, nodeId, navigationId, undefined)
  const parentFolderLinks = await loadParentLink(parentFolderRequest, navigationId, 'navigationFolder')
  const isAtTopOfNavigation = parentFolderLinks?.length === 0
  if (isAtTopOfNavigation && navigationId !== null) {
    return loadParentLink(callServer(navigation.get, navigationId, undefined), navigationId, 'navigation')
  }
  return parentFolderLinks
}

async function loadParentOfBuilding({ nodeId, navigationId }: NodeData): Promise<LinksResponse> {
  const request = callServer(building.nodes.parent.get, nodeId, { navigationId })
  const parentRequest = mapResult(request, response => response?.value)
  const parentLinks = await loadParentLink(parentRequest, navigationId)
  const hasNoParent = parentLinks?.length === 0
  return hasNoParent ? [linkToRoot] : parentLinks
}

const loadFloors = ({ nodeId, navigationId }: NodeData) =>
  loadLinks('floor', fetchList(building.floors.get, nodeId, { orderBy: 'name' }), navigationId)

const linkToRoot: NodeLink = { label: '..' }

/**
 * Waits for the request of a parent. Returns a list with the link to it, or an empty list if there is no parent.
 * `parentTypeId` can be left out if the parent is a folder or a navigation.
 */
async function loadParentLink(
  parentRequest: Result<NavigationNode | null | undefined>,
  navigationId: number | null,
  parentTypeId?: StoredNodeType,
): Promise<LinksResponse> {
  const parents = await valueOrUndefined(mapResult(parentRequest, parent => (parent ? [parent] : [])))
  return parents?.map(parent => {
    const nodeTypeId = parentTypeId ?? (isNavigationFolder(parent) ? 'navigationFolder' : 'navigation')
    return { label: '..', node: createNodeData(nodeTypeId, parent, navigationId) }
  })
}

/** Waits for the request of a list of nodes, which must all have the given type. Returns a link to each of them. */
async function loadLinks(
  nodeTypeId: StoredNodeType,
  listRequest: Result<NavigationNode[]>,
  navigationId: number | null,
): Promise<LinksResponse> {
  const records = await valueOrUndefined(listRequest)
  return records?.map(record => ({
    label: buildNavigationNodeName(record),
    node: createNodeData(nodeTypeId, record, navigationId),
  }))
}

/** `navigationId` is the navigation in which the user is. If the node itself is a navigation, its own id is used. */
function createNodeData(nodeTypeId: StoredNodeType, { id }: NavigationNode, navigationId: number | null): NodeData {
  return { nodeTypeId, navigationId: nodeTypeId === 'navigation' ? id : navigationId, nodeId: id }
}
