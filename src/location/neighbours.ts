/**
 * What the list offers at each node of the tree: the way up first, then what lies one level below. The requests run one
 * after another.
 */
import { ask, askList } from '../catalogue/ask.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { NavigationNode } from '../catalogue/records.ts'
import { answerOf, type Result } from '../core/deferred.ts'
import { inTurn } from '../core/inTurn.ts'
import { buildNavigationNodeName } from '../core/names.ts'
import type { NodeData, StoredNodeType } from './nodeData.ts'
import { earlyDataSources, options } from './options.ts'

export interface Neighbour {
  label: string
  /** The node that a tap leads to; none means the root. */
  node?: NodeData
}

const { building, navigation, navigationFolder, navigations } = dataSources

export interface Surroundings {
  neighbours: Neighbour[]
  /** Whether a part is missing, because its request has failed. */
  lacksParts: boolean
}

/** Undefined at a floor, where nothing is listed. */
export async function neighboursOf(node: NodeData | undefined): Promise<Surroundings | undefined> {
  if (node?.nodeTypeId === 'floor') return undefined
  const parts: Part[] = []
  const requests = partsAt(node).map((read, index) => async (onEnd: () => void) => {
    parts[index] = await read()
    onEnd()
  })
  await new Promise<void>(resolve => inTurn(requests, resolve))
  return { neighbours: parts.flatMap(part => part ?? []), lacksParts: parts.includes(undefined) }
}

/** Undefined when its request has failed. */
type Part = Neighbour[] | undefined

function partsAt(node: NodeData | undefined): (() => Promise<Part>)[] {
  switch (node?.nodeTypeId) {
    case undefined:
      return [() => children('navigation', askList(navigations.get, { orderBy: 'name' }), null)]
    case 'navigation':
      return [async () => [toRoot], ...inNavigation(node)]
    case 'navigationFolder':
      return [() => aboveFolder(node), ...inFolder(node)]
    case 'building':
      return [() => aboveBuilding(node), () => floorsOf(node)]
    default:
      return []
  }
}

function inNavigation({ nodeId, navigationId }: NodeData) {
  const { folders, buildings } = navigation
  const query = { orderBy: 'name' }
  return [
    () => children('navigationFolder', askList(folders.roots.get, nodeId, { ...query }), navigationId),
    () => children('building', askList(buildings.roots.get, nodeId, { ...query }), navigationId),
  ]
}

async function aboveFolder({ nodeId, navigationId }: NodeData) {
  if (options.folderParentFrom === 'node') {
    const above = await answerOf(ask(earlyDataSources.navigationFolder.nodes.parent.get, nodeId, undefined))
    return parent(above, navigationId)
  }
  const folder = await answerOf(ask(navigationFolder.parent.get, nodeId, navigationId, undefined))
  if (folder !== null) return parent(folder, navigationId, 'navigationFolder')
  // It stands at the top of its navigation.
  if (navigationId === null) return []
  return parent(await answerOf(ask(navigation.get, navigationId, undefined)), navigationId, 'navigation')
}

function inFolder({ nodeId, navigationId }: NodeData) {
  const { foldersWithinNavigation } = options
  const folders = () =>
    foldersWithinNavigation
      ? askList(navigationFolder.children.get, navigationId, nodeId, { orderBy: 'name' })
      : askList(earlyDataSources.navigationFolder.children.get, nodeId, { orderBy: 'name' })
  const within = foldersWithinNavigation ? { navigationId } : {}
  const buildings = () => askList(navigationFolder.buildings.get, nodeId, { ...within, orderBy: 'name' })
  return [
    () => children('navigationFolder', folders(), navigationId),
    () => children('building', buildings(), navigationId),
  ]
}

async function aboveBuilding({ nodeId, navigationId }: NodeData): Promise<Part> {
  const above = await answerOf(ask(building.nodes.parent.get, nodeId, { navigationId }))
  if (above === undefined) return undefined
  return above?.value ? parent(above.value, navigationId) : [toRoot]
}

const floorsOf = ({ nodeId, navigationId }: NodeData) =>
  children('floor', askList(building.floors.get, nodeId, { orderBy: 'name' }), navigationId)

const toRoot: Neighbour = { label: '..' }

type MaybeRecord = NavigationNode | null | undefined

/** The way up. Where the server's record may be of either type, a folder is the one that has a level. */
function parent(
  record: MaybeRecord,
  navigationId: number | null,
  nodeTypeId: StoredNodeType = record && 'treeLevel' in record ? 'navigationFolder' : 'navigation',
): Part {
  if (record === undefined) return undefined
  return record ? [{ label: '..', node: nodeOf(nodeTypeId, record, navigationId) }] : []
}

async function children(
  nodeTypeId: StoredNodeType,
  list: Result<NavigationNode[]>,
  navigationId: number | null,
): Promise<Part> {
  const records = await answerOf(list)
  return records?.map(
    (record): Neighbour => ({
      label: buildNavigationNodeName(record),
      node: nodeOf(nodeTypeId, record, navigationId),
    }),
  )
}

/** A navigation is its own tree, whichever tree the user comes from. */
function nodeOf(nodeTypeId: StoredNodeType, { id }: NavigationNode, navigationId: number | null): NodeData {
  return { nodeTypeId, navigationId: nodeTypeId === 'navigation' ? id : navigationId, nodeId: id }
}
