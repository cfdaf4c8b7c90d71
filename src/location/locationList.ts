/**
 * The list beside the map. It stores the current node, raises an event when the node changes, and shows the node's
 * parent and children in two columns.
 */
import { childrenWithRole, div, newElementWithRole } from '../components/elements.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { createGridViewItem, createSimpleText } from '../components/lists/factories.ts'
import { gridView } from '../components/lists/gridView.ts'
import { gridViewBlock } from '../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../components/lists/gridViewItem.ts'
import { registerComponent } from '../core/component.ts'
import { componentState } from '../core/componentState.ts'
import { raise } from '../core/events.ts'
import { sameId } from '../core/ids.ts'
import { type Load, type LoadTracker, trackLoads } from '../core/trackLoads.ts'
import { locationBehaviour } from './locationBehaviour.ts'
import type { NodeData } from './nodeData.ts'
import { loadNodeLinks, type NodeLink } from './nodeLinks.ts'

interface State {
  /** The current node, or undefined at the root. */
  currentNode?: NodeData | undefined
  readonly loads: LoadTracker
}

const { initState, stateOf } = componentState<State>('locationList')

const containerOf = (list: Element) => list.parentElement!
const blockOf = (list: Element) => list.querySelector('[data-role="gridViewBlock"]')

/** Makes another node current and loads its items. Without a node, goes to the root. */
function setCurrentNodeData(list: HTMLElement, newNode?: NodeData): void {
  const state = stateOf(list)
  const isAlreadyCurrent = state.currentNode && newNode && isSameNode(state.currentNode, newNode)
  if (isAlreadyCurrent) return
  const load = state.loads.start()
  state.currentNode = newNode
  // The focused item is about to be removed. With the focus on the list, keyboard and screen reader users remain there.
  if (list.contains(document.activeElement)) list.focus()
  showLoading(list)
  raise(containerOf(list), 'locationUpdated', { nodeData: newNode })
  const hasListenerSetAnotherNode = load.isOutdated
  if (hasListenerSetAnotherNode) return
  removeItems(list)
  loadItems(list, load)
}

const removeItems = (list: Element) => gridViewBlock(blockOf(list), 'emptyItems')

/** Loads and shows the items for the current node. A retry keeps the previous items until the new ones have loaded. */
async function loadItems(list: HTMLElement, load: Load): Promise<void> {
  const loadedLinks = await loadNodeLinks(stateOf(list).currentNode)
  if (!loadedLinks || load.isOutdated) return
  removeItems(list)
  addItems(list, loadedLinks.links)
  showNodes(list)
  raise(containerOf(list), 'listFilled')
  if (!loadedLinks.isIncomplete) return
  const retry = () => {
    if (!load.isOutdated) loadItems(list, load)
  }
  raise(list, 'loadFailed', { again: retry })
}

function isSameNode(a: NodeData, b: NodeData): boolean {
  const isSameNavigation = !locationBehaviour().comparesNavigationIds || sameId(a.navigationId, b.navigationId)
  return a.nodeTypeId === b.nodeTypeId && sameId(a.nodeId, b.nodeId) && isSameNavigation
}

/** Adds an item for each link, the first half in column 1. If the number of items is odd, column 1 has one more. */
function addItems(list: HTMLElement, links: NodeLink[]): void {
  const items = links.map(link => createItem(list, link))
  const firstColumnLength = Math.ceil(items.length / 2)
  gridViewBlock(blockOf(list), 'getColumn1')?.append(...items.slice(0, firstColumnLength))
  gridViewBlock(blockOf(list), 'getColumn2')?.append(...items.slice(firstColumnLength))
}

function createItem(list: HTMLElement, { label, node }: NodeLink): HTMLElement {
  const item = createGridViewItem('link')
  gridViewItem(item, 'setValue', createSimpleText(label, 'text'))
  item.addEventListener('click', () => openNode(list, node))
  return item
}

/** Makes the tapped node current. Undefined is the root, and a node whose id is 0 leads to the root, too. */
function openNode(list: HTMLElement, node: NodeData | undefined): void {
  const isRoot = !node?.nodeId
  setCurrentNodeData(list, isRoot ? undefined : node)
  raise(containerOf(list), 'locationChanged', { nodeData: node ?? { nodeTypeId: null } })
}

/** Shows the child with this class, which is either the spinner or the items, and hides the other one. */
function showOnly(list: Element, className: 'loading' | 'nodes'): void {
  for (const child of list.children) child.classList.toggle('noDisplay', !child.classList.contains(className))
}

const showLoading = (list: Element) => showOnly(list, 'loading')
const showNodes = (list: Element) => showOnly(list, 'nodes')

export const locationList = registerComponent(
  'locationList',
  {
    init(list) {
      initState(list, () => ({ loads: trackLoads() }))
      // Lets `setCurrentNodeData` move the focus to the list.
      list.tabIndex = -1
      const grid = newElementWithRole('gridView')
      grid.append(newElementWithRole('gridViewBlock', { 'data-doubleColumn': 'true' }))
      gridView(grid, 'init')
      list.append(div('loading', newSpinner()), div('nodes', grid))
      showLoading(list)
    },
    setCurrentNodeData,
    /** Deletes the fields of the caller's record, and stores the empty record as the current node. Raises no event. */
    resetCurrentNodeData(list, nodeData: Partial<NodeData>) {
      for (const field of ['nodeTypeId', 'navigationId', 'nodeId'] as const) delete nodeData[field]
      stateOf(list).currentNode = nodeData as NodeData
    },
    showLoading,
    showNodes,
  },
  {
    getContainer: containerOf,
    getMap: list => childrenWithRole(containerOf(list), 'locationMap')[0] ?? null,
    getCurrentNodeData: list => stateOf(list).currentNode,
  },
)
