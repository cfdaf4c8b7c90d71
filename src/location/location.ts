/**
 * The content of the map page: the organisation's buildings on a map, and the list in which users browse the tree of
 * navigations, folders, buildings and floors. The list stores the current node. The rest of the app reads and sets it
 * through this component.
 */
import './location.css'
import { childrenWithRole, childWithClass, newElementWithRole } from '../components/elements.ts'
import { collectLoadFailures, type LoadFailures } from '../components/loadFailure.ts'
import { registerComponent } from '../core/component.ts'
import { componentState } from '../core/componentState.ts'
import { listen } from '../core/events.ts'
import { locationList } from './locationList.ts'
import { locationMap } from './locationMap.ts'
import type { NodeData } from './nodeData.ts'

declare module '../core/events.ts' {
  interface Events {
    /** The current node has changed, and `getCurrentNodeData` already returns the new one. Undefined is the root. */
    locationUpdated: { nodeData: NodeData | undefined }
    /** The user has tapped an item of the list, and its node is current now. For the root, `nodeTypeId` is null. */
    locationChanged: { nodeData: NodeData | { nodeTypeId: null } }
  }
}

const getList = (location: Element) => childrenWithRole(location, 'locationList')[0] ?? null
const getMap = (location: Element) => childrenWithRole(location, 'locationMap')[0] ?? null

const { initState, stateOf: loadFailuresOf } = componentState<LoadFailures>('location')

/**
 * Shows failures of the map and of the list in one message below the list, because the map has no room for it. Removes
 * the message when the node changes.
 */
function showLoadFailures(element: HTMLElement, list: HTMLElement, signal: AbortSignal): LoadFailures {
  const loadFailures = collectLoadFailures(element, childWithClass(list, 'nodes')!)
  // `retry` removes the message, and calls the retry function of each failed request. The retry functions for requests
  // of the previous node do nothing.
  listen(element, 'locationUpdated', loadFailures.retry, { signal })
  return loadFailures
}

export const location = registerComponent(
  'location',
  {
    init(element) {
      const map = newElementWithRole('locationMap')
      const list = newElementWithRole('locationList')
      element.replaceChildren(map)
      // The map is set up first, so that it is the first listener of `locationUpdated`.
      locationMap(map, 'init')
      element.append(list)
      locationList(list, 'init')
      initState(element, signal => showLoadFailures(element, list, signal))
    },
    setCurrentNodeData(element, nodeData?: NodeData) {
      locationList(getList(element), 'setCurrentNodeData', nodeData)
    },
    /** Requests everything again that couldn't be loaded. The app calls this when the user returns to the map page. */
    readMissing(element) {
      loadFailuresOf(element).retry()
      locationMap(getMap(element), 'readMissing')
    },
    /** Deletes the fields of the record, and stores the empty record as the current node. Raises no event. */
    resetCurrentNodeData(element, nodeData: NodeData) {
      locationList(getList(element), 'resetCurrentNodeData', nodeData)
    },
  },
  {
    getList,
    getMap,
    getCurrentNodeData: element => locationList(getList(element), 'getCurrentNodeData') ?? undefined,
  },
)
