/**
 * What the list offers at each node of the tree: the way up first, then what lies one level below. The requests run one
 * after another, and one that fails leaves its part out.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import type { NavigationNode } from '../catalogue/records.ts'
import { buildNavigationNodeName } from '../core/names.ts'
import { answerOf } from './answerOf.ts'
import type { NodeData, StoredNodeType } from './nodeData.ts'
import { earlyDataSources, options } from './options.ts'

export interface Neighbour {
  label: string
  /** The node that a tap leads to; none means the root. */
  node?: NodeData
}

const { building, navigation, navigationFolder, navigations } = dataSources

/** Undefined where nothing is listed: at a floor, and at the root when the server doesn't answer. */
export async function neighboursOf(node: NodeData | undefined): Promise<Neighbour[] | undefined> {
  switch (node?.nodeTypeId) {
    case undefined: {
      const all = await answerOf(navigations.get, { orderBy: 'name' })
      return all ? children('navigation', all, null) : undefined
    }
    case 'navigation':
      return [toRoot, ...(await inNavigation(node))]
    case 'navigationFolder':
      return [...(await aboveFolder(node)), ...(await inFolder(node))]
    case 'building':
      return [...(await aboveBuilding(node)), ...(await floorsOf(node))]
    default:
      return undefined
  }
}

async function inNavigation({ nodeId, navigationId }: NodeData) {
  const folders = await answerOf(navigation.folders.roots.get, nodeId, { orderBy: 'name' })
  const buildings = await answerOf(navigation.buildings.roots.get, nodeId, { orderBy: 'name' })
  return [...children('navigationFolder', folders, navigationId), ...children('building', buildings, navigationId)]
}

async function aboveFolder({ nodeId, navigationId }: NodeData) {
  if (options.folderParentFrom === 'node') {
    return parent(await answerOf(earlyDataSources.navigationFolder.nodes.parent.get, nodeId, undefined), navigationId)
  }
  const folder = await answerOf(navigationFolder.parent.get, nodeId, navigationId, undefined)
  if (folder !== null) return parent(folder, navigationId, 'navigationFolder')
  // It stands at the top of its navigation.
  if (navigationId === null) return []
  return parent(await answerOf(navigation.get, navigationId, undefined), navigationId, 'navigation')
}

async function inFolder({ nodeId, navigationId }: NodeData) {
  const [folders, buildings] = options.foldersWithinNavigation
    ? [
        await answerOf(navigationFolder.children.get, navigationId, nodeId, { orderBy: 'name' }),
        await answerOf(navigationFolder.buildings.get, nodeId, { navigationId, orderBy: 'name' }),
      ]
    : [
        await answerOf(earlyDataSources.navigationFolder.children.get, nodeId, { orderBy: 'name' }),
        await answerOf(navigationFolder.buildings.get, nodeId, { orderBy: 'name' }),
      ]
  return [...children('navigationFolder', folders, navigationId), ...children('building', buildings, navigationId)]
}

async function aboveBuilding({ nodeId, navigationId }: NodeData) {
  const above = await answerOf(building.nodes.parent.get, nodeId, { navigationId })
  if (above === undefined) return []
  return above?.value ? parent(above.value, navigationId) : [toRoot]
}

async function floorsOf({ nodeId, navigationId }: NodeData) {
  return children('floor', await answerOf(building.floors.get, nodeId, { orderBy: 'name' }), navigationId)
}

const toRoot: Neighbour = { label: '..' }

type MaybeRecord = NavigationNode | null | undefined

/** The way up. Where the server's record may be of either type, a folder is the one that has a level. */
function parent(
  record: MaybeRecord,
  navigationId: number | null,
  nodeTypeId: StoredNodeType = record && 'treeLevel' in record ? 'navigationFolder' : 'navigation',
): Neighbour[] {
  return record ? [{ label: '..', node: nodeOf(nodeTypeId, record, navigationId) }] : []
}

function children(
  nodeTypeId: StoredNodeType,
  records: NavigationNode[] | null | undefined,
  navigationId: number | null,
) {
  return (records ?? []).map(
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
