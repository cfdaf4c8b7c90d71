/**
 * The list beside the map. It keeps the current node, tells everybody when that changes, and shows in two columns where
 * one can go from there.
 */
import { childrenWithRole, div, newElement } from '../components/elements.ts'
import { busySign } from '../components/frame/busySign.ts'
import { createGridViewItem, createSimpleText } from '../components/lists/factories.ts'
import { gridView } from '../components/lists/gridView.ts'
import { gridViewBlock } from '../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../components/lists/gridViewItem.ts'
import { registerComponent } from '../core/component.ts'
import { raise } from '../core/events.ts'
import { sameId } from '../core/ids.ts'
import { kept } from '../core/kept.ts'
import { type Latest, latest } from '../core/latest.ts'
import { type Neighbour, neighboursOf } from './neighbours.ts'
import type { NodeData } from './nodeData.ts'
import { options } from './options.ts'

interface State {
  /** None stands for the root. */
  node?: NodeData | undefined
  readonly loads: Latest
}

const { start, of } = kept<State>('locationList')

const containerOf = (list: Element) => list.parentElement!
const blockOf = (list: Element) => list.querySelector('[data-role="gridViewBlock"]')

function setCurrentNodeData(list: HTMLElement, nodeData?: NodeData): void {
  const state = of(list)
  if (state.node && nodeData && isSamePlace(state.node, nodeData)) return
  const isNewest = state.loads.start()
  state.node = nodeData
  // The tapped item goes; who moves by keyboard or hears the page read stays in the list.
  if (list.contains(document.activeElement)) list.focus()
  showLoading(list)
  raise(containerOf(list), 'locationUpdated', { nodeData })
  // A listener may have moved the user on.
  if (!isNewest()) return
  gridViewBlock(blockOf(list), 'emptyItems')
  readNeighbours(list, isNewest)
}

/** What the list holds stays until its successor is there. */
async function readNeighbours(list: HTMLElement, isNewest: () => boolean): Promise<void> {
  const surroundings = await neighboursOf(of(list).node)
  if (!surroundings || !isNewest()) return
  gridViewBlock(blockOf(list), 'emptyItems')
  fill(list, surroundings.neighbours)
  showNodes(list)
  raise(containerOf(list), 'listFilled')
  const again = () => {
    if (isNewest()) readNeighbours(list, isNewest)
  }
  if (surroundings.lacksParts) raise(list, 'loadFailed', { again })
}

function isSamePlace(a: NodeData, b: NodeData): boolean {
  const isSameTree = !options.comparesNavigation || sameId(a.navigationId, b.navigationId)
  return a.nodeTypeId === b.nodeTypeId && sameId(a.nodeId, b.nodeId) && isSameTree
}

/** The first column takes the odd one out. */
function fill(list: HTMLElement, neighbours: Neighbour[]): void {
  const half = Math.ceil(neighbours.length / 2)
  const items = neighbours.map(neighbour => newItem(list, neighbour))
  gridViewBlock(blockOf(list), 'getColumn1')?.append(...items.slice(0, half))
  gridViewBlock(blockOf(list), 'getColumn2')?.append(...items.slice(half))
}

function newItem(list: HTMLElement, { label, node }: Neighbour): HTMLElement {
  const item = createGridViewItem('link')
  gridViewItem(item, 'setValue', createSimpleText(label, 'text'))
  item.addEventListener('click', () => {
    setCurrentNodeData(list, node?.nodeId ? node : undefined)
    raise(containerOf(list), 'locationChanged', { nodeData: node ?? { nodeTypeId: null } })
  })
  return item
}

/** Shows one of the list's two views. */
function show(list: Element, view: 'loading' | 'nodes'): void {
  for (const child of list.children) child.classList.toggle('noDisplay', !child.classList.contains(view))
}

const showLoading = (list: Element) => show(list, 'loading')
const showNodes = (list: Element) => show(list, 'nodes')

export const locationList = registerComponent(
  'locationList',
  {
    init(list) {
      start(list, () => ({ loads: latest() }))
      list.tabIndex = -1
      const grid = newElement('gridView')
      grid.append(newElement('gridViewBlock', { 'data-doubleColumn': 'true' }))
      gridView(grid)
      list.append(div('loading', busySign()), div('nodes', grid))
      showLoading(list)
    },
    setCurrentNodeData,
    /** Empties the fields of the record that the caller and the list share. Nobody is told. */
    resetCurrentNodeData(list, nodeData: Partial<NodeData>) {
      for (const field of ['nodeTypeId', 'navigationId', 'nodeId'] as const) delete nodeData[field]
      of(list).node = nodeData as NodeData
    },
    showLoading,
    showNodes,
  },
  {
    getContainer: containerOf,
    getMap: list => childrenWithRole(containerOf(list), 'locationMap')[0] ?? null,
    getCurrentNodeData: list => of(list).node,
  },
)
