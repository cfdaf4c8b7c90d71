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
import { legacyDataSources, locationForm } from './locationForm.ts'
import type { NodeData, StoredNodeType } from './nodeData.ts'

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

/** Returns undefined at a floor, for which nothing is requested. */
export async function loadNodeLinks(node: NodeData | undefined): Promise<LoadedLinks | undefined> {
  if (node?.nodeTypeId === 'floor') return undefined
  const responses = await sendInSequence(requestsFor(node))
  return { links: responses.flatMap(links => links ?? []), isIncomplete: responses.includes(undefined) }
}

/** The links in one response, or undefined if the request failed. */
type LinksResponse = NodeLink[] | undefined
type LinksRequest = () => Promise<LinksResponse>

/** Sends the requests one after another, and returns their responses in the same order. */
function sendInSequence(requests: LinksRequest[]): Promise<LinksResponse[]> {
  const responses: LinksResponse[] = []
  const tasks = requests.map((sendRequest, index) => async (onEnd: () => void) => {
    responses[index] = await sendRequest()
    onEnd()
  })
  return new Promise(resolve => sendInOrder(tasks, () => resolve(responses)))
}

/** Returns functions that send the requests, in the order in which the list shows the links. */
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
  return locationForm().foldersNeedNavigationId
    ? fetchList(navigationFolder.children.get, navigationId, nodeId, { orderBy: 'name' })
    : fetchList(legacyDataSources.navigationFolder.children.get, nodeId, { orderBy: 'name' })
}

function fetchBuildingsInFolder({ nodeId, navigationId }: NodeData): Result<NavigationNode[]> {
  const query = locationForm().foldersNeedNavigationId ? { navigationId, orderBy: 'name' } : { orderBy: 'name' }
  return fetchList(navigationFolder.buildings.get, nodeId, query)
}

async function loadParentOfFolder({ nodeId, navigationId }: NodeData): Promise<LinksResponse> {
  if (locationForm().folderParentType === 'folderOrNavigation') {
    const { parent } = legacyDataSources.navigationFolder.nodes
    return loadParentLink(callServer(parent.get, nodeId, undefined), navigationId)
  }
  const parentFolder = callServer(navigationFolder.parent.get, nodeId, navigationId, undefined)
  const folderLinks = await loadParentLink(parentFolder, navigationId, 'navigationFolder')
  const isAtTopOfNavigation = folderLinks?.length === 0
  if (!isAtTopOfNavigation || navigationId === null) return folderLinks
  return loadParentLink(callServer(navigation.get, navigationId, undefined), navigationId, 'navigation')
}

async function loadParentOfBuilding({ nodeId, navigationId }: NodeData): Promise<LinksResponse> {
  const response = callServer(building.nodes.parent.get, nodeId, { navigationId })
  const parentRecord = mapResult(response, parent => parent?.value)
  const links = await loadParentLink(parentRecord, navigationId)
  const hasNoParent = links?.length === 0
  return hasNoParent ? [linkToRoot] : links
}

const loadFloors = ({ nodeId, navigationId }: NodeData) =>
  loadLinks('floor', fetchList(building.floors.get, nodeId, { orderBy: 'name' }), navigationId)

const linkToRoot: NodeLink = { label: '..' }

/**
 * Returns a list with the link to the parent, or an empty list if the response has no content. Without `nodeTypeId`,
 * the parent can be a folder or a navigation.
 */
function loadParentLink(
  response: Result<NavigationNode | null | undefined>,
  navigationId: number | null,
  nodeTypeId?: StoredNodeType,
): Promise<LinksResponse> {
  const createLinks = (parent: NavigationNode | null | undefined): NodeLink[] => {
    if (!parent) return []
    const parentTypeId = nodeTypeId ?? recogniseParentType(parent)
    return [{ label: '..', node: createNodeData(parentTypeId, parent, navigationId) }]
  }
  return valueOrUndefined(mapResult(response, createLinks))
}

/** Returns whether the parent is a folder or a navigation. Only folders have the field `treeLevel`. */
const recogniseParentType = (parent: NavigationNode) => ('treeLevel' in parent ? 'navigationFolder' : 'navigation')

/** Returns a link for each record in the response, which must all be of the given type. */
function loadLinks(
  nodeTypeId: StoredNodeType,
  response: Result<NavigationNode[]>,
  navigationId: number | null,
): Promise<LinksResponse> {
  const createLink = (record: NavigationNode): NodeLink => ({
    label: buildNavigationNodeName(record),
    node: createNodeData(nodeTypeId, record, navigationId),
  })
  return valueOrUndefined(mapResult(response, records => records.map(createLink)))
}

/** `navigationId` is the navigation in which the user is. A node that is a navigation gets its own id instead. */
function createNodeData(nodeTypeId: StoredNodeType, { id }: NavigationNode, navigationId: number | null): NodeData {
  return { nodeTypeId, navigationId: nodeTypeId === 'navigation' ? id : navigationId, nodeId: id }
}
