/**
 * Loads the links in the list beside the map: the first one leads to the current node's parent, the others to its
 * children.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import type { NavigationNode } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { chainResult, mapResult, type Result, successfulResult } from '../core/deferred.ts'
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

/**
 * Loads the links to a node's parent and children. If `node` is undefined, loads the links to the navigations at the
 * root. Returns undefined for a floor, which has no links.
 */
export async function loadNodeLinks(node: NodeData | undefined): Promise<LoadedLinks | undefined> {
  if (node?.nodeTypeId === 'floor') return undefined
  const linkLists = await sendInOrder(linkLoadersFor(node))
  const links = linkLists.flatMap(loadedLinks => loadedLinks ?? [])
  const isIncomplete = linkLists.includes(undefined)
  return { links, isIncomplete }
}

type LinkLoader = () => Result<NodeLink[]>

/** Returns the functions that load a node's links, in the order in which the list shows the links. */
function linkLoadersFor(node: NodeData | undefined): LinkLoader[] {
  switch (node?.nodeTypeId) {
    case undefined:
      return [loadNavigations]
    case 'navigation':
      return [() => successfulResult([linkToRoot]), () => loadTopFolders(node), () => loadTopBuildings(node)]
    case 'navigationFolder':
      return [() => loadParentOfFolder(node), () => loadChildFolders(node), () => loadBuildingsInFolder(node)]
    case 'building':
      return [() => loadParentOfBuilding(node), () => loadFloors(node)]
    default:
      return []
  }
}

const linkToRoot: NodeLink = { label: '..' }

const loadNavigations = () => loadLinks('navigation', fetchList(navigations.get, { orderBy: 'name' }), null)

const loadTopFolders = ({ nodeId, navigationId }: NodeData) =>
  loadLinks('navigationFolder', fetchList(navigation.folders.roots.get, nodeId, { orderBy: 'name' }), navigationId)

const loadTopBuildings = ({ nodeId, navigationId }: NodeData) =>
  loadLinks('building', fetchList(navigation.buildings.roots.get, nodeId, { orderBy: 'name' }), navigationId)

function loadChildFolders({ nodeId, navigationId }: NodeData): Result<NodeLink[]> {
  const request = locationBehaviour().foldersNeedNavigationId
    ? fetchList(navigationFolder.children.get, navigationId, nodeId, { orderBy: 'name' })
    : fetchList(legacyDataSources.navigationFolder.children.get, nodeId, { orderBy: 'name' })
  return loadLinks('navigationFolder', request, navigationId)
}

function loadBuildingsInFolder({ nodeId, navigationId }: NodeData): Result<NodeLink[]> {
  const query = locationBehaviour().foldersNeedNavigationId ? { navigationId, orderBy: 'name' } : { orderBy: 'name' }
  return loadLinks('building', fetchList(navigationFolder.buildings.get, nodeId, query), navigationId)
}

const loadFloors = ({ nodeId, navigationId }: NodeData) =>
  loadLinks('floor', fetchList(building.floors.get, nodeId, { orderBy: 'name' }), navigationId)

/** Waits for a list of nodes, which must all have the given type. Returns a link to each of them. */
function loadLinks(
  nodeTypeId: StoredNodeType,
  request: Result<NavigationNode[]>,
  navigationId: number | null,
): Result<NodeLink[]> {
  const createLink = (record: NavigationNode): NodeLink => ({
    label: buildNavigationNodeName(record),
    node: createNodeData(nodeTypeId, record, navigationId),
  })
  return mapResult(request, records => records.map(createLink))
}

/** Returns a list with the link to the folder's parent: another folder or, for a top-level folder, the navigation. */
function loadParentOfFolder({ nodeId, navigationId }: NodeData): Result<NodeLink[]> {
  if (locationBehaviour().serverReturnsParentOfTopFolders) {
    const request = callServer(legacyDataSources.navigationFolder.nodes.parent.get, nodeId, undefined)
    return mapResult(request, parent => (parent ? [createParentLink(typeOfParent(parent), parent, navigationId)] : []))
  }
  const request = callServer(navigationFolder.parent.get, nodeId, navigationId, undefined)
  return chainResult(request, parentFolder => {
    const isTopFolder = !parentFolder
    if (isTopFolder) return loadParentNavigation(navigationId)
    return successfulResult([createParentLink('navigationFolder', parentFolder, navigationId)])
  })
}

function loadParentNavigation(navigationId: number | null): Result<NodeLink[]> {
  if (navigationId === null) return successfulResult([])
  const request = callServer(navigation.get, navigationId, undefined)
  return mapResult(request, parent => (parent ? [createParentLink('navigation', parent, navigationId)] : []))
}

/** Returns a list with the link to the building's parent, or to the root if the building has no parent. */
function loadParentOfBuilding({ nodeId, navigationId }: NodeData): Result<NodeLink[]> {
  const request = callServer(building.nodes.parent.get, nodeId, { navigationId })
  return mapResult(request, response => {
    const parent = response?.value
    return parent ? [createParentLink(typeOfParent(parent), parent, navigationId)] : [linkToRoot]
  })
}

const typeOfParent = (parent: NavigationNode) => (isNavigationFolder(parent) ? 'navigationFolder' : 'navigation')

const createParentLink = (
  nodeTypeId: StoredNodeType,
  parent: NavigationNode,
  navigationId: number | null,
): NodeLink => ({
  label: '..',
  node: createNodeData(nodeTypeId, parent, navigationId),
})

/**
 * Creates the record of a node. `navigationId` is the id of the navigation (a tree of folders and buildings) in which
 * the user has found the node. If the node itself is a navigation, its own id is used.
 */
function createNodeData(nodeTypeId: StoredNodeType, { id }: NavigationNode, navigationId: number | null): NodeData {
  return { nodeTypeId, navigationId: nodeTypeId === 'navigation' ? id : navigationId, nodeId: id }
}
