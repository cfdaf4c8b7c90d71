/**
 * Reads and sets where the user is. The location component stores the current node. If that is the floor shown on the
 * floor page, the rooms or components that are selected there can take its place.
 */
import { sameId } from '../core/ids.ts'
import { location } from '../location/location.ts'
import type { NodeData, SelectionData } from '../location/nodeData.ts'
import { type FloorPage, floorPage } from './floorPage.ts'
import { profile } from './generations.ts'

export type NodeOrSelection = NodeData | SelectionData

type NodeTypeName = NodeData['nodeTypeId'] | 'workspace' | 'workspaces'

const locationElement = () => document.getElementById('location')

/** Sets the current node. Undefined is the root, which lists all navigations. */
export function setCurrentNode(node: NodeData | undefined): void {
  location(locationElement(), 'setCurrentNodeData', node && withKnownFields(node))
}

/** Removes the navigation's id in generations whose nodes don't have one. */
function withKnownFields<Node extends NodeOrSelection>(node: Node): Node {
  const { navigationId, ...otherFields } = node
  return profile.nodesHaveNavigationId ? node : (otherFields as Node)
}

/** Returns the current node without regard to the selection, or undefined at the root. */
export function getCurrentNode(): NodeData | undefined {
  return location(locationElement(), 'getCurrentNodeData') ?? undefined
}

/** Returns the floor page if it shows the given node, which must be a floor for that. */
function floorPageShowing(node: NodeData): FloorPage | undefined {
  const page = floorPage()
  return node.nodeTypeId === 'floor' && sameId(page?.getFloorId(), node.nodeId) ? page : undefined
}

/** Returns what is selected on the floor page, or else the current node. Callers may change the returned record. */
export function getNodeOrSelection(): NodeOrSelection | undefined {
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
