/**
 * The map page's content: the organisation's buildings on a map, and the list through which people browse the tree of
 * navigations, folders, buildings and floors. The list keeps the current node; this component is how the rest of the app
 * reads and sets it.
 */
import './location.css'
import { childrenWithRole, childWithClass, newElement } from '../components/elements.ts'
import { gatherMissing, type Missing } from '../components/loadFailure.ts'
import { registerComponent } from '../core/component.ts'
import { listen } from '../core/events.ts'
import { kept } from '../core/kept.ts'
import { locationList } from './locationList.ts'
import { locationMap } from './locationMap.ts'
import type { NodeData } from './nodeData.ts'

declare module '../core/events.ts' {
  interface Events {
    /** The current node has changed: every listener already reads the new one. No node means the root. */
    locationUpdated: { nodeData: NodeData | undefined }
    /** An item of the list was tapped, and its node is set. The way up to the root has no node. */
    locationChanged: { nodeData: NodeData | { nodeTypeId: null } }
  }
}

const getList = (location: Element) => childrenWithRole(location, 'locationList')[0] ?? null
const getMap = (location: Element) => childrenWithRole(location, 'locationMap')[0] ?? null

const { start, of } = kept<Missing>('location')

export const location = registerComponent(
  'location',
  {
    init(element) {
      const [map, list] = [newElement('locationMap'), newElement('locationList')]
      element.replaceChildren(map)
      // The map first: of all that hear of a new node, it is the one to hear first.
      locationMap(map)
      element.append(list)
      locationList(list)
      // Whatever the map or the list lacks is told below the list: the map has no room for it.
      start(element, signal => {
        const missing = gatherMissing(element, childWithClass(list, 'nodes')!)
        listen(element, 'locationUpdated', missing.readAgain, { signal })
        return missing
      })
    },
    setCurrentNodeData(element, nodeData?: NodeData) {
      locationList(getList(element), 'setCurrentNodeData', nodeData)
    },
    /** Asks again for what could not be read: the user has come back. */
    readMissing(element) {
      of(element).readAgain()
      locationMap(getMap(element), 'readMissing')
    },
    /** Takes the fields out of the record that the list keeps, without telling anybody. */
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
