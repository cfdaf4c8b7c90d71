/** The path in the main header: from the navigation down to the current node, or to what is selected on a floor. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { Query } from '../../catalogue/query.ts'
import type { NavigationNode } from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { expectContent } from '../../catalogue/responseContent.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { sameId } from '../../core/ids.ts'
import { legacyDataSources, locationForm } from '../locationForm.ts'
import type { NodeData, SelectionData } from '../nodeData.ts'
import { rowOf, setPathRetry, startPathLoad } from './locationPath.ts'
import { locationPathItem, type PathItem, type PathNodeType, showPath } from './locationPathItem.ts'

/** The node id of the path's last item if several workspaces are selected. */
const severalWorkspacesId = -2

type GetNodes = (
  id: number,
  query: Query | undefined,
  onSuccess: (nodes: NavigationNode | NavigationNode[] | undefined) => void,
  events: RequestEvents,
) => void

/**
 * Returns the request for the node and its ascendants, which the server sends in this order. Undefined for selected
 * components, which have no path here.
 */
function requestFor(node: NodeData | SelectionData): [get: GetNodes, id: number, query?: Query] | undefined {
  const { building, floor, navigation, navigationFolder, workspace } = dataSources
  const { navigationId } = node
  const query = { includeSelf: true, navigationId }
  switch (node.nodeTypeId) {
    case 'navigation':
      return [navigation.get, node.nodeId]
    case 'navigationFolder':
      return locationForm().requestsAscendantInfos
        ? [navigationFolder.ascendants.infos.get, node.nodeId, query]
        : [legacyDataSources.navigationFolder.nodes.ascendants.get, node.nodeId, { includeSelf: true }]
    case 'building':
      return locationForm().requestsAscendantInfos
        ? [building.nodes.ascendants.infos.get, node.nodeId, { navigationId, includeSelf: true }]
        : [building.nodes.ascendants.get, node.nodeId, query]
    case 'floor':
      return [floor.nodes.ascendants.get, node.nodeId, query]
    case 'workspace':
      return [workspace.nodes.ascendants.get, node.nodeId[0]!, query]
    default:
      return undefined
  }
}

/**
 * Returns the type of a parent, which the server doesn't send, from the type of its child. The record can be null. It
 * then still needs a type, from which the types of its own ascendants follow.
 */
function parentTypeOf(childType: PathNodeType | undefined, parent: NavigationNode | null): PathNodeType | undefined {
  if (childType === 'workspace') return 'floor'
  if (childType === 'floor') return 'building'
  if (childType === 'building' || childType === 'navigationFolder')
    return !parent || 'treeLevel' in parent ? 'navigationFolder' : 'navigation'
  return undefined
}

function toPathItems(
  { nodeTypeId, nodeId }: NodeData | SelectionData,
  nodeAndAscendants: (NavigationNode | null)[],
): PathItem[] {
  const hasSeveralSelected = Array.isArray(nodeId) && nodeId.length > 1
  let type: PathNodeType | undefined
  const items = nodeAndAscendants.flatMap((node, index): PathItem[] => {
    type = index === 0 ? nodeTypeId : parentTypeOf(type, node)
    if (!node) return []
    const isSeveralWorkspaces = hasSeveralSelected && type === 'workspace'
    const [label, id] = isSeveralWorkspaces ? ['(Many)', severalWorkspacesId] : [node.name, node.id]
    return [{ icon: type, label, entity: { nodeTypeId: type, nodeId: id } }]
  })
  return items.reverse()
}

/** Whether the last item of the shown path is the node. */
function isPathShown(strip: HTMLElement, { nodeTypeId, nodeId }: NodeData | SelectionData): boolean {
  const lastEntity = locationPathItem(rowOf(strip)?.lastElementChild, 'getEntity')
  return lastEntity?.nodeTypeId === nodeTypeId && sameId(lastEntity.nodeId, [nodeId].flat()[0])
}

const showNodePath = (strip: HTMLElement, path: PathItem[]) =>
  showPath(strip, path, { keepLeading: locationForm().pathKeepsLeadingItems })

/**
 * Shows the path of a node, or an empty path without a node. `onComplete` is called when the request has ended, even if
 * the path was updated again meanwhile. For selected components, this does nothing.
 */
export function updateNodePath(strip: HTMLElement, node?: NodeData | SelectionData, onComplete?: () => void): void {
  if (node) {
    loadNodePath(strip, node, onComplete)
    return
  }
  // Makes sure that the responses of earlier requests are ignored.
  startPathLoad(strip)
  showNodePath(strip, [])
  runIfFunction(onComplete)
}

function loadNodePath(strip: HTMLElement, node: NodeData | SelectionData, onComplete?: () => void): void {
  const request = requestFor(node)
  if (!request) return
  const isNewest = startPathLoad(strip)
  const [get, id, query] = request
  const onContent = (nodes: NavigationNode | NavigationNode[]) => {
    if (isNewest()) showNodePath(strip, toPathItems(node, [nodes].flat()))
  }
  const onAnyError = () => {
    if (!isNewest() || isPathShown(strip, node)) return
    // Otherwise, the header would still name the previous node.
    showNodePath(strip, [])
    setPathRetry(strip, () => loadNodePath(strip, node, onComplete))
  }
  const events = { onAnyError, onComplete: () => runIfFunction(onComplete) }
  get(id, query, expectContent(onContent, events), events)
}
