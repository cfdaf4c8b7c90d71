/** What the map brings into view at a node: the records whose positions tell where the node lies. */
import { dataSources } from '../catalogue/dataSources.ts'
import type { Building } from '../catalogue/records.ts'
import { answerOf } from './answerOf.ts'
import type { NodeData } from './nodeData.ts'
import { earlyDataSources, options } from './options.ts'

const { building, buildings, navigation, navigationFolder } = dataSources

/** Nothing where the view stays as it is: at a floor, and when the server doesn't answer. */
export async function placesOf(node: NodeData | undefined): Promise<Building[] | null | undefined> {
  switch (node?.nodeTypeId) {
    case undefined:
      return answerOf(buildings.get, undefined)
    case 'navigation':
      return answerOf(navigation.buildings.descendants.get, node.nodeId, undefined)
    case 'navigationFolder':
      return placesOfFolder(node)
    case 'building': {
      const record = await answerOf(building.get, node.nodeId, undefined)
      return record && [record]
    }
    default:
      return undefined
  }
}

async function placesOfFolder({ nodeId, navigationId }: NodeData) {
  if (options.folderMapZoom === 'buildingsBelow') {
    return answerOf(earlyDataSources.navigationFolder.buildings.descendants.get, nodeId, undefined)
  }
  // A server may give its folders a position, and need not.
  const folders: Building[] | null | undefined = await answerOf(
    navigationFolder.children.get,
    navigationId,
    nodeId,
    undefined,
  )
  if (folders?.some(folder => folder.geoLocation)) return folders
  return answerOf(navigationFolder.buildings.get, nodeId, { navigationId })
}
