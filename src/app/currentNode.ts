/**
 * Reads and sets the current node: the building, floor or other place that the app shows. The component `location`
 * stores it. If the current node is a floor, many functions of the app refer to the rooms or components that are
 * selected there, and not to the whole floor.
 */
import { sameId } from '../core/ids.ts'
import { location } from '../location/location.ts'
import type { NodeData, SelectionData } from '../location/nodeData.ts'
import { type FloorPage, floorPage } from './floorPage.ts'
import { profile } from './generations.ts'

export type NodeOrSelection = NodeData | SelectionData

type NodeTypeName = NodeData['nodeTypeId'] | 'workspace' | 'workspaces'

const locationElement = () => document.getElementById('location')

/** Sets the current node. Undefined stands for the root of the tree, which lists all navigations. */
export function setCurrentNode(node: NodeData | undefined): void {
  location(locationElement(), 'setCurrentNodeData', node && withKnownFields(node))
}

/** Removes the field `navigationId` from the node if this version of the app doesn't use that field. */
function withKnownFields<Node extends NodeOrSelection>(node: Node): Node {
  const { navigationId, ...otherFields } = node
  return profile.nodesHaveNavigationId ? node : (otherFields as Node)
}

/** Returns the current node, or undefined at the root. On a floor, this is the floor, whatever is selected there. */
export function getCurrentNode(): NodeData | undefined {
  return location(locationElement(), 'getCurrentNodeData') ?? undefined
}

function floorPageShowing(node: NodeData): FloorPage | undefined {
  const page = floorPage()
  return node.nodeTypeId === 'floor' && sameId(page?.getFloorId(), node.nodeId) ? page : undefined
}

/**
 * Returns the rooms or components that are selected on the current floor. If nothing is selected, returns the current
 * node. The returned record is a copy, which callers may change.
 */
export function getSelectionOrCurrentNode(): NodeOrSelection | undefined {
  const node = getCurrentNode()
  if (!node) return undefined
  const { nodeTypeId, navigationId, nodeId } = node
  return getSelection(node) ?? withKnownFields({ nodeTypeId, navigationId, nodeId })
}

function getSelection(node: NodeData): SelectionData | undefined {
  const page = floorPageShowing(node)
  const nodeTypeId = page?.selectionType()
  if (!page || !nodeTypeId || (nodeTypeId === 'component' && !profile.hasComponents)) return undefined
  const selectedIds = page.getSelectedIds(nodeTypeId)
  if (selectedIds.length === 0) return undefined
  return withKnownFields({ nodeTypeId, navigationId: node.navigationId, nodeId: selectedIds })
}

export function getCurrentNodeTypeName(): NodeTypeName | undefined {
  const node = getCurrentNode()
  if (!node) return undefined
  const workspaceCount = floorPageShowing(node)?.getSelectedIds('workspace').length ?? 0
  if (workspaceCount === 0) return node.nodeTypeId
  return workspaceCount === 1 ? 'workspace' : 'workspaces'
}
