/** Finds the nodes above and below a folder or building in the trees of the navigations. */

import { hasFlag } from '../http/request.ts'
import type { FolderPlacement, NamedRow } from '../organisation/records.ts'
import type { Table } from '../tables/table.ts'
import type { Store } from './store.ts'

/** A navigation or a folder. Folders have their level in the tree, which is 0 at the top. */
export type TreeNode = NamedRow & { treeLevel?: number }

interface Placement {
  id: number
  navigationId: number
  folderId: number | null
}

/** Returns the id of the navigation that the request is about. Undefined means that any navigation is possible. */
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
 * Returns the path of a folder: the folder itself, the folders that contain it, and finally the navigation. Without a
 * navigation id, the path is in the first navigation that has this folder. If there is none, the path is empty.
 */
export function pathOfFolder(store: Store, folderId: number, navigationId?: number): TreeNode[] {
  const placements = existingPlacements(store, store.folderPlacements)
  const placement = placements.find(candidate => candidate.folderId === folderId && isIn(candidate, navigationId))
  if (!placement) return []
  const placementsInNavigation = placements.filter(candidate => candidate.navigationId === placement.navigationId)
  const folders: NamedRow[] = []
  let nextPlacement: FolderPlacement | undefined = placement
  while (nextPlacement) {
    const parentId: number | null = nextPlacement.parentId
    folders.push(store.folders.getOrFail(nextPlacement.folderId))
    nextPlacement = placementsInNavigation.find(candidate => candidate.folderId === parentId)
  }
  const foldersWithLevels = folders.map((folder, index) => ({ ...folder, treeLevel: folders.length - 1 - index }))
  return [...foldersWithLevels, store.navigations.getOrFail(placement.navigationId)]
}

/** Returns the nodes that contain a building, the nearest first. Returns none if the building is in no navigation. */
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
  // The outer loop also visits the ids that are added during the loop.
  for (const id of idsInBranch) {
    for (const placement of placements) {
      if (placement.parentId === id) idsInBranch.add(placement.folderId)
    }
  }
  return idsInBranch
}
