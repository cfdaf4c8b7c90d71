/** The path in the main header: from the navigation down to the current node, or to what is selected on a floor. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { NavigationNode } from '../../catalogue/records.ts'
import { fetchContent } from '../../catalogue/serverCalls.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import type { Result } from '../../core/deferred.ts'
import { sameId } from '../../core/ids.ts'
import { legacyDataSources, locationBehaviour } from '../locationBehaviour.ts'
import { isNavigationFolder, type NodeData, type SelectionData } from '../nodeData.ts'
import { ignorePathLoads, rowOf, setPathRetry, startPathLoad } from './locationPath.ts'
import { locationPathItem, type PathItem, type PathNodeType, showPath } from './locationPathItem.ts'

/** Replaces the workspace's record at the end of the path if several workspaces are selected. */
const recordForSeveralWorkspaces: NavigationNode = { id: -2, name: '(Many)' }

/**
 * Shows the path of a node, or an empty path without a node. `onComplete` is called when the request has ended, even if
 * the path was updated again meanwhile. For selected components, this does nothing.
 */
export function updateNodePath(strip: HTMLElement, node?: NodeData | SelectionData, onComplete?: () => void): void {
  if (node) {
    loadNodePath(strip, node, onComplete)
    return
  }
  ignorePathLoads(strip)
  showNodePath(strip, [])
  runIfFunction(onComplete)
}

function loadNodePath(strip: HTMLElement, node: NodeData | SelectionData, onComplete?: () => void): void {
  const response = fetchNodeAndAncestors(node)
  if (!response) return
  const load = startPathLoad(strip)
  const onSuccess = (content: NavigationNode | NavigationNode[]) => {
    const nodeAndAncestors = Array.isArray(content) ? content : [content]
    if (!load.isOutdated) showNodePath(strip, createPathItems(node, nodeAndAncestors))
  }
  const onFailure = () => {
    if (load.isOutdated || isPathShown(strip, node)) return
    // Empties the path, because it shows the previous node.
    showNodePath(strip, [])
    setPathRetry(strip, () => loadNodePath(strip, node, onComplete))
  }
  const onEnd = () => runIfFunction(onComplete)
  response.done(onSuccess, onFailure).done(onEnd, onEnd)
}

/**
 * Requests the node and its ancestors, which the server sends in this order. For a navigation, it sends a single
 * record. Returns undefined for selected components, which have no path here.
 */
function fetchNodeAndAncestors(node: NodeData | SelectionData): Result<NavigationNode | NavigationNode[]> | undefined {
  const { floor, navigation, workspace } = dataSources
  const query = { includeSelf: true, navigationId: node.navigationId }
  switch (node.nodeTypeId) {
    case 'navigation':
      return fetchContent(navigation.get, node.nodeId, undefined)
    case 'navigationFolder':
      return fetchFolderAndAncestors(node)
    case 'building':
      return fetchBuildingAndAncestors(node)
    case 'floor':
      return fetchContent(floor.nodes.ascendants.get, node.nodeId, query)
    case 'workspace':
      return fetchContent(workspace.nodes.ascendants.get, node.nodeId[0]!, query)
    default:
      return undefined
  }
}

function fetchFolderAndAncestors({ nodeId, navigationId }: NodeData): Result<NavigationNode[]> {
  if (locationBehaviour().requestsAscendantInfos) {
    const { infos } = dataSources.navigationFolder.ascendants
    return fetchContent(infos.get, nodeId, { includeSelf: true, navigationId })
  }
  const { ascendants } = legacyDataSources.navigationFolder.nodes
  return fetchContent(ascendants.get, nodeId, { includeSelf: true })
}

function fetchBuildingAndAncestors({ nodeId, navigationId }: NodeData): Result<NavigationNode[]> {
  const { ascendants } = dataSources.building.nodes
  return locationBehaviour().requestsAscendantInfos
    ? fetchContent(ascendants.infos.get, nodeId, { navigationId, includeSelf: true })
    : fetchContent(ascendants.get, nodeId, { includeSelf: true, navigationId })
}

/**
 * Converts the records of a node and its ancestors to path items, beginning with the navigation. A record can be null,
 * and then has no item.
 */
function createPathItems(node: NodeData | SelectionData, nodeAndAncestors: (NavigationNode | null)[]): PathItem[] {
  const areSeveralWorkspacesSelected = node.nodeTypeId === 'workspace' && node.nodeId.length > 1
  const [nodeRecord, ...ancestors] = nodeAndAncestors
  const items: PathItem[] = []
  if (nodeRecord) {
    items.push(createPathItem(node.nodeTypeId, areSeveralWorkspacesSelected ? recordForSeveralWorkspaces : nodeRecord))
  }
  let childType: PathNodeType | undefined = node.nodeTypeId
  for (const ancestor of ancestors) {
    const ancestorType = parentTypeOf(childType, ancestor)
    if (ancestor) items.push(createPathItem(ancestorType, ancestor))
    childType = ancestorType
  }
  return items.reverse()
}

function createPathItem(nodeType: PathNodeType | undefined, { id, name }: NavigationNode): PathItem {
  return { icon: nodeType, label: name, entity: { nodeTypeId: nodeType, nodeId: id } }
}

/** Finds the type of a parent by the type of its child, because the server doesn't send the types. */
function parentTypeOf(childType: PathNodeType | undefined, parent: NavigationNode | null): PathNodeType | undefined {
  switch (childType) {
    case 'workspace':
      return 'floor'
    case 'floor':
      return 'building'
    case 'building':
    case 'navigationFolder':
      return !parent || isNavigationFolder(parent) ? 'navigationFolder' : 'navigation'
    default:
      return undefined
  }
}

/** Whether the last item of the shown path is the node. */
function isPathShown(strip: HTMLElement, { nodeTypeId, nodeId }: NodeData | SelectionData): boolean {
  const shownEntity = locationPathItem(rowOf(strip)?.lastElementChild, 'getEntity')
  const firstId = Array.isArray(nodeId) ? nodeId[0] : nodeId
  return shownEntity?.nodeTypeId === nodeTypeId && sameId(shownEntity.nodeId, firstId)
}

const showNodePath = (strip: HTMLElement, path: PathItem[]) =>
  showPath(strip, path, { keepsLeadingItems: locationBehaviour().pathKeepsLeadingItems })
