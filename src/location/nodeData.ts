/**
 * The records that say where the user is in the navigation tree, and what is selected there. The tree contains
 * navigations, their folders and subfolders, buildings and floors.
 */
import type { NavigationNode } from '../catalogue/records.ts'

export type StoredNodeType = 'navigation' | 'navigationFolder' | 'building' | 'floor'

/**
 * A place in the navigation tree. The location component stores the place where the user is, and every page reads it.
 */
export interface NodeData {
  nodeTypeId: StoredNodeType
  /** The navigation through whose tree the user reached the node, or null if it isn't known. */
  navigationId: number | null
  nodeId: number
}

/** What is selected on the floor page. This record is created when it is needed, and never stored. */
export interface SelectionData {
  nodeTypeId: 'workspace' | 'component'
  navigationId: number | null
  nodeId: number[]
}

/**
 * Whether a node is a folder. Otherwise, it is a navigation: the root of a tree of folders and buildings. Only folders
 * have the field `treeLevel`.
 */
export const isNavigationFolder = (record: NavigationNode) => 'treeLevel' in record
