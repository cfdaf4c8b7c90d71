/**
 * Where the user stands. The location component keeps the node; when that is the floor that the floor page shows, what
 * is selected there takes its place.
 */
import { sameId } from '../core/ids.ts'
import { location } from '../location/location.ts'
import type { NodeData, SelectionData } from '../location/nodeData.ts'
import { type FloorPage, floorPage } from './floorPage.ts'
import { profile } from './generations.ts'

export type CurrentNode = NodeData | SelectionData

export type NodeTypeName = NodeData['nodeTypeId'] | 'workspace' | 'workspaces'

const locationElement = () => document.getElementById('location')

/** No node stands for the root, above all navigations. */
export function storeNode(node: NodeData | undefined): void {
  location(locationElement(), 'setCurrentNodeData', node && known(node))
}

/** The part of a node's record that the generation knows. */
function known<Node extends CurrentNode>({ navigationId, ...node }: Node): Node {
  return { ...node, ...(profile.knowsNavigation && { navigationId }) } as Node
}

export function storedNode(): NodeData | undefined {
  return location(locationElement(), 'getCurrentNodeData') ?? undefined
}

/** The floor page, while it shows the floor that is current. */
function floorPageAt(node: NodeData): FloorPage | undefined {
  const page = floorPage()
  return node.nodeTypeId === 'floor' && sameId(page?.getFloorId(), node.nodeId) ? page : undefined
}

/** A record of its own, whose lists the reader may keep. */
export function getCurrentNodeData(): CurrentNode | undefined {
  const node = storedNode()
  if (!node) return undefined
  const { navigationId } = node
  const page = floorPageAt(node)
  const nodeTypeId = page?.selectionType()
  if (page && nodeTypeId && (nodeTypeId === 'workspace' || profile.hasComponents)) {
    const ids = page.getSelectedIds(nodeTypeId)
    if (ids.length > 0) return known({ nodeTypeId, navigationId, nodeId: ids })
  }
  return known({ nodeTypeId: node.nodeTypeId, navigationId, nodeId: node.nodeId })
}

export function getCurrentNodeTypeName(): NodeTypeName | undefined {
  const node = storedNode()
  if (!node) return undefined
  const selected = floorPageAt(node)?.getSelectedIds('workspace').length ?? 0
  if (selected === 0) return node.nodeTypeId
  return selected === 1 ? 'workspace' : 'workspaces'
}
