/** The breadcrumb of the main header: where the user stands, from the navigation down to what is selected on a floor. */
import { dataSources } from '../../catalogue/dataSources.ts'
import { expectContent } from '../../catalogue/expect.ts'
import type { Query } from '../../catalogue/query.ts'
import type { NavigationNode } from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { sameId } from '../../core/ids.ts'
import type { NodeData, SelectionData } from '../nodeData.ts'
import { earlyDataSources, options } from '../options.ts'
import { failPathLoad, rowOf, startPathLoad } from './locationPath.ts'
import { locationPathItem, type PathItem, type PathNodeType, showPath } from './locationPathItem.ts'

/** The node's id in the path of several selected workspaces. */
const NODEID_MANYWS = -2

type GetNodes = (
  id: number,
  query: Query | undefined,
  onSuccess: (nodes: NavigationNode | NavigationNode[] | undefined) => void,
  events: RequestEvents,
) => void

/** The request for the node and all above it, nearest first. A selection of components has no path: the row stays. */
function requestOf(node: NodeData | SelectionData): [get: GetNodes, id: number, query?: Query] | undefined {
  const { building, floor, navigation, navigationFolder, workspace } = dataSources
  const { navigationId } = node
  const query = { includeSelf: true, navigationId }
  switch (node.nodeTypeId) {
    case 'navigation':
      return [navigation.get, node.nodeId]
    case 'navigationFolder':
      return options.ascendantInfos
        ? [navigationFolder.ascendants.infos.get, node.nodeId, query]
        : [earlyDataSources.navigationFolder.nodes.ascendants.get, node.nodeId, { includeSelf: true }]
    case 'building':
      return options.ascendantInfos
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

/** The server doesn't name the types of the nodes above: each follows from the one below it, also from a missing one. */
function typeAbove(below: PathNodeType | undefined, node: NavigationNode | null): PathNodeType | undefined {
  if (below === 'workspace') return 'floor'
  if (below === 'floor') return 'building'
  if (below === 'building' || below === 'navigationFolder')
    return !node || 'treeLevel' in node ? 'navigationFolder' : 'navigation'
  return undefined
}

function nodePathItems(
  { nodeTypeId, nodeId }: NodeData | SelectionData,
  ascendants: (NavigationNode | null)[],
): PathItem[] {
  const hasMany = Array.isArray(nodeId) && nodeId.length > 1
  let type: PathNodeType | undefined
  const items = ascendants.flatMap((node, position): PathItem[] => {
    type = position === 0 ? nodeTypeId : typeAbove(type, node)
    if (!node) return []
    const [label, id] = hasMany && type === 'workspace' ? ['(Many)', NODEID_MANYWS] : [node.name, node.id]
    return [{ icon: type, label, entity: { nodeTypeId: type, nodeId: id } }]
  })
  return items.reverse()
}

/** Whether the path leads to the node already. */
function isShown(strip: HTMLElement, { nodeTypeId, nodeId }: NodeData | SelectionData): boolean {
  const end = locationPathItem(rowOf(strip)?.lastElementChild, 'getEntity')
  return end?.nodeTypeId === nodeTypeId && sameId(end.nodeId, [nodeId].flat()[0])
}

/** Without a node the path is empty. `onComplete` runs when the look-up has ended, also when a newer one has begun. */
export function updateNodePath(strip: HTMLElement, node?: NodeData | SelectionData, onComplete?: () => void): void {
  const show = (path: PathItem[]) => showPath(strip, path, { keepLeading: options.pathKeepsLeadingItems })
  if (!node) {
    startPathLoad(strip)
    show([])
    runIfFunction(onComplete)
    return
  }
  const request = requestOf(node)
  if (!request) return
  const isNewest = startPathLoad(strip)
  const [get, id, query] = request
  const onContent = (nodes: NavigationNode | NavigationNode[]) => {
    if (isNewest()) show(nodePathItems(node, [nodes].flat()))
  }
  // No other place's name stays over the page.
  const onAnyError = () => {
    if (!isNewest() || isShown(strip, node)) return
    show([])
    failPathLoad(strip, () => updateNodePath(strip, node, onComplete))
  }
  get(id, query, ...expectContent(onContent, { onAnyError, onComplete: () => runIfFunction(onComplete) }))
}
