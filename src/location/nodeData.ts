/** The records that say where the user is in the navigation tree, and what is selected there. */

export type StoredNodeType = 'navigation' | 'navigationFolder' | 'building' | 'floor'

/** The current node. The location component stores it, and every page reads it. */
export interface NodeData {
  nodeTypeId: StoredNodeType
  /** The navigation through whose tree the user reached the node, or null if it isn't known. */
  navigationId: number | null
  nodeId: number
}

/** The selection on the current floor. Derived from the floor page, never stored. */
export interface SelectionData {
  nodeTypeId: 'workspace' | 'component'
  navigationId: number | null
  nodeId: number[]
}
