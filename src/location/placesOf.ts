/** What the map brings into view at a node: the records whose positions tell where the node lies. */
import { dataSources } from '../catalogue/dataSources.ts'
import type { Building } from '../catalogue/records.ts'
import { answerOf, listOf } from './answerOf.ts'
import type { NodeData } from './nodeData.ts'
import { earlyDataSources, options } from './options.ts'

const { building, buildings, navigation, navigationFolder } = dataSources

/** Nothing where the view stays as it is: at a floor, and when the server doesn't answer. */
export async function placesOf(node: NodeData | undefined, isWanted = () => true): Promise<Building[] | undefined> {
  switch (node?.nodeTypeId) {
    case undefined:
      return listOf(buildings.get, undefined)
    case 'navigation':
      return listOf(navigation.buildings.descendants.get, node.nodeId, undefined)
    case 'navigationFolder':
      return placesOfFolder(node, isWanted)
    case 'building': {
      const record = await answerOf(building.get, node.nodeId, undefined)
      return record ? [record] : undefined
    }
    default:
      return undefined
  }
}

async function placesOfFolder({ nodeId, navigationId }: NodeData, isWanted: () => boolean) {
  if (options.folderMapZoom === 'buildingsBelow') {
    return listOf(earlyDataSources.navigationFolder.buildings.descendants.get, nodeId, undefined)
  }
  // A server may give its folders a position, and need not.
  const folders: Building[] | undefined = await listOf(navigationFolder.children.get, navigationId, nodeId, undefined)
  if (folders?.some(folder => folder.geoLocation)) return folders
  return buildingsBelow(nodeId, folders ?? [], navigationId, isWanted)
}

/** No operation lists them at once: they are read level by level, and a folder that fails lacks its own. */
async function buildingsBelow(
  folderId: number,
  children: Building[],
  navigationId: number | null,
  isWanted: () => boolean,
): Promise<Building[]> {
  const buildingsIn = async (id: number) => (await listOf(navigationFolder.buildings.get, id, { navigationId })) ?? []
  const found = await buildingsIn(folderId)
  const seen = new Set([folderId])
  let level = children
  while (level.length > 0 && isWanted()) {
    const below: Building[] = []
    for (const { id } of level) {
      if (seen.has(id) || !isWanted()) continue
      seen.add(id)
      const [inside, folders] = await Promise.all([
        buildingsIn(id),
        listOf(navigationFolder.children.get, navigationId, id, undefined),
      ])
      found.push(...inside)
      below.push(...(folders ?? []))
    }
    level = below
  }
  return found
}
