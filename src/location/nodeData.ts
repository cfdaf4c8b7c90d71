/** Where the user stands in the navigation tree: the record that the location component keeps and every page reads. */

export type StoredNodeType = 'navigation' | 'navigationFolder' | 'building' | 'floor'

/** The current node, as the location component stores it. */
export interface NodeData {
  nodeTypeId: StoredNodeType
  /** The navigation through whose tree the node was reached; null when none is known. */
  navigationId: number | null
  nodeId: number
}

/** What is selected on the floor that is current: derived from the floor page, never stored. */
export interface SelectionData {
  nodeTypeId: 'workspace' | 'component'
  navigationId: number | null
  nodeId: number[]
}
