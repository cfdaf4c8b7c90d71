/** What the map brings into view at a node: the records whose positions tell where the node lies. */
import { ask, askList } from '../catalogue/ask.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { Building } from '../catalogue/records.ts'
import { answerOf } from '../core/deferred.ts'
import { isOnEarth, type Position } from './map/position.ts'
import type { NodeData } from './nodeData.ts'
import { earlyDataSources, options } from './options.ts'

const { building, buildings, navigation, navigationFolder } = dataSources

export interface Places {
  /** None where the view stays as it is, as at a floor. */
  found: Building[]
  /** Whether a part is missing, because its request has failed. */
  lacksParts: boolean
}

export async function placesOf(node: NodeData | undefined, isWanted: () => boolean): Promise<Places> {
  const parts = await partsAt(node, isWanted)
  return { found: parts.flatMap(part => part ?? []), lacksParts: parts.includes(undefined) }
}

/** Undefined when its request has failed. */
type Part = Building[] | null | undefined

async function partsAt(node: NodeData | undefined, isWanted: () => boolean): Promise<Part[]> {
  switch (node?.nodeTypeId) {
    case undefined:
      return [await answerOf(askList(buildings.get, undefined))]
    case 'navigation':
      return [await answerOf(askList(navigation.buildings.descendants.get, node.nodeId, undefined))]
    case 'navigationFolder':
      return inFolder(node, isWanted)
    case 'building': {
      const record = await answerOf(ask(building.get, node.nodeId, undefined))
      return [record && [record]]
    }
    default:
      return []
  }
}

async function inFolder({ nodeId, navigationId }: NodeData, isWanted: () => boolean): Promise<Part[]> {
  if (options.folderMapZoom === 'buildingsBelow') {
    return [await answerOf(askList(earlyDataSources.navigationFolder.buildings.descendants.get, nodeId, undefined))]
  }
  // A server may give its folders a position, and need not.
  const folders: Part = await answerOf(askList(navigationFolder.children.get, navigationId, nodeId, undefined))
  if (folders?.some(positionOf)) return [folders]
  return buildingsBelow(nodeId, folders, navigationId, isWanted)
}

/** No operation lists them at once: they are read level by level, and a folder that fails lacks its own. */
async function buildingsBelow(
  folderId: number,
  children: Part,
  navigationId: number | null,
  isWanted: () => boolean,
): Promise<Part[]> {
  const buildingsIn = (id: number) => answerOf(askList(navigationFolder.buildings.get, id, { navigationId }))
  const parts: Part[] = [await buildingsIn(folderId)]
  const seen = new Set([folderId])
  /** Folders are no places, but those that are missing hide some. */
  const foldersOf = (read: Part) => {
    if (!read) parts.push(read)
    return read ?? []
  }
  let level = foldersOf(children)
  while (level.length > 0 && isWanted()) {
    const below: Building[] = []
    for (const { id } of level) {
      if (seen.has(id) || !isWanted()) continue
      seen.add(id)
      const [inside, folders] = await Promise.all([
        buildingsIn(id),
        answerOf(askList(navigationFolder.children.get, navigationId, id, undefined)),
      ])
      parts.push(inside)
      below.push(...foldersOf(folders))
    }
    level = below
  }
  return parts
}

/** The server's x is the latitude. Not every building has a position. */
export function positionOf({ geoLocation }: Building): Position | undefined {
  const position = geoLocation && { latitude: degrees(geoLocation.x), longitude: degrees(geoLocation.y) }
  return position && isOnEarth(position) ? position : undefined
}

/** Some servers send texts. An empty one would be read as 0, a place in the sea. */
const degrees = (sent: number | string) => Number(String(sent).trim() || Number.NaN)
