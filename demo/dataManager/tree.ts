/** Finds the nodes above and below a folder or building in the trees of the navigations. */

import { hasFlag } from '../http/request.ts'
import type { NamedRow } from '../organisation/records.ts'
import type { Table } from '../tables/table.ts'
import type { Store } from './store.ts'

/** A navigation or a folder. Folders have their level in the tree, which is 0 at the top. */
export type TreeNode = NamedRow & { treeLevel?: number }

interface Placement {
  id: number
  navigationId: number
  folderId: number | null
}

/** Returns the navigation that the request is about, or undefined if it is about any of them. */
export function requestedNavigationId(query: URLSearchParams): number | undefined {
  const id = query.get('navigationId')
  return id ? Number(id) : undefined
}

/** Selects the ancestors that the response contains. The path begins with the node itself. */
export function selectAncestors<Node>(path: readonly Node[], query: URLSearchParams): readonly Node[] {
  return hasFlag(query, 'includeSelf') ? path : path.slice(1)
}

/** Returns the placements whose navigation and folder haven't been deleted. */
export function existingPlacements<SomePlacement extends Placement>(
  { navigations, folders }: Store,
  placements: Table<SomePlacement>,
): SomePlacement[] {
  return placements.all().filter(({ navigationId, folderId }) => {
    const folderExists = folderId === null || folders.get(folderId)
    return navigations.get(navigationId) && folderExists
  })
}

/**
 * Returns the folder, the folders that contain it, and last the navigation. Without a navigation id, the first
 * navigation with this folder is used. If there is none, the path is empty.
 */
export function pathOfFolder(store: Store, folderId: number, navigationId?: number): TreeNode[] {
  const placements = existingPlacements(store, store.folderPlacements)
  const placement = placements.find(candidate => candidate.folderId === folderId && isIn(candidate, navigationId))
  if (!placement) return []
  const folders = [store.folders.getOrFail(folderId)]
  let { parentId } = placement
  while (parentId !== null) {
    const parent = placements.find(candidate => {
      return candidate.folderId === parentId && candidate.navigationId === placement.navigationId
    })
    if (!parent) break
    folders.push(store.folders.getOrFail(parent.folderId))
    parentId = parent.parentId
  }
  const foldersWithLevels = folders.map((folder, index) => ({ ...folder, treeLevel: folders.length - 1 - index }))
  return [...foldersWithLevels, store.navigations.getOrFail(placement.navigationId)]
}

/** Returns the nodes that contain the building, the nearest first. The list is empty if it isn't in a navigation. */
export function ancestorsOfBuilding(store: Store, buildingId: number, navigationId?: number): TreeNode[] {
  const placement = existingPlacements(store, store.buildingPlacements).find(candidate => {
    return candidate.buildingId === buildingId && isIn(candidate, navigationId)
  })
  if (!placement) return []
  if (placement.folderId === null) return [store.navigations.getOrFail(placement.navigationId)]
  return pathOfFolder(store, placement.folderId, placement.navigationId)
}

/** Whether the placement is in the navigation. Without a navigation id, all placements match. */
function isIn(placement: Placement, navigationId: number | undefined) {
  return navigationId === undefined || placement.navigationId === navigationId
}

/** Returns the ids of the folder and of all folders below it. */
export function folderIdsInBranch(store: Store, folderId: number, navigationId: number): Set<number> {
  const placements = existingPlacements(store, store.folderPlacements).filter(placement => {
    return placement.navigationId === navigationId
  })
  const idsInBranch = new Set([folderId])
  // The loop also visits the ids that are added meanwhile.
  for (const id of idsInBranch) {
    for (const placement of placements) {
      if (placement.parentId === id) idsInBranch.add(placement.folderId)
    }
  }
  return idsInBranch
}
