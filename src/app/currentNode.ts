/**
 * Where the user stands. The location component keeps the node; when that is the floor that the floor page shows, what
 * is selected there takes its place.
 */
import { findComponent } from '../core/component.ts'
import { sameId } from '../core/ids.ts'
import { location } from '../location/location.ts'
import type { NodeData, SelectionData } from '../location/nodeData.ts'
import { profile } from './generations.ts'
import type { pageFloor } from './pages/floor/pageFloor.ts'

export type CurrentNode = NodeData | SelectionData

export type NodeTypeName = NodeData['nodeTypeId'] | 'workspace' | 'workspaces'

const locationElement = () => document.getElementById('location')

/** No node stands for the root, above all navigations. */
export function storeNode(node: NodeData | undefined): void {
  location(locationElement(), 'setCurrentNodeData', node)
}

export function storedNode(): NodeData | undefined {
  return location(locationElement(), 'getCurrentNodeData') ?? undefined
}

/** Asks the floor page about the floor that is current; undefined while it shows another one. */
function askFloorPage<Answer>(node: NodeData, ask: (page: typeof pageFloor, element: HTMLElement) => Answer) {
  const page = findComponent<typeof pageFloor>('pageFloor')
  const element = document.getElementById('pageFloor')
  if (node.nodeTypeId !== 'floor' || !page || !element) return undefined
  return sameId(page(element, 'getFloorId'), node.nodeId) ? ask(page, element) : undefined
}

/** A record of its own, whose lists the reader may keep. */
export function getCurrentNodeData(): CurrentNode | undefined {
  const node = storedNode()
  if (!node) return undefined
  const { navigationId } = node
  const selection = askFloorPage(node, (page, element): SelectionData | undefined => {
    const nodeTypeId = page(element, 'selectionType')!
    if (nodeTypeId === 'component' && !profile.hasComponents) return undefined
    const ids = page(element, nodeTypeId === 'workspace' ? 'getSelectedWorkspaceIds' : 'getSelectedComponentIds')!
    return ids.length > 0 ? { nodeTypeId, navigationId, nodeId: ids } : undefined
  })
  return selection ?? { nodeTypeId: node.nodeTypeId, navigationId, nodeId: node.nodeId }
}

export function getCurrentNodeTypeName(): NodeTypeName | undefined {
  const node = storedNode()
  if (!node) return undefined
  const selected = askFloorPage(node, (page, element) => page(element, 'getNumberOfSelectedWorkspaces')) ?? 0
  if (selected === 0) return node.nodeTypeId
  return selected === 1 ? 'workspace' : 'workspaces'
}
