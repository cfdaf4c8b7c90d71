/** The way up from a building or a folder through the tree of a navigation. */
import type { FolderPlace, PlaceRow } from '../organisation/records.ts'
import type { Table } from '../tables/table.ts'
import type { Store } from './store.ts'

/** A folder carries its level in the tree, 0 at the top; a navigation carries none. */
export type Node = PlaceRow & { treeLevel?: number }

/** The navigation that a query names; an empty value names none. */
export function navigationIn(query: URLSearchParams): number | undefined {
  const id = query.get('navigationId')
  return id ? Number(id) : undefined
}

/** Where folders or buildings hang; what hung in a folder or a navigation that has been deleted hangs there no more. */
export function placesIn<T extends { id: number; navigationId: number; folderId: number | null }>(
  { navigations, folders }: Store,
  table: Table<T>,
): T[] {
  return table.all().filter(({ navigationId, folderId }) => {
    return navigations.get(navigationId) && (folderId === null || folders.get(folderId))
  })
}

/** The folder itself, the folders above it, and last the navigation: the named one, or the first that holds it. */
export function folderPath(store: Store, folderId: number, navigationId?: number): Node[] {
  const places = placesIn(store, store.folderPlaces)
  const start = places.find(place => place.folderId === folderId && isIn(place, navigationId))
  if (!start) return []
  const folders: PlaceRow[] = []
  for (let place: FolderPlace | undefined = start; place; ) {
    folders.push(store.folders.find(place.folderId))
    const { parentId }: FolderPlace = place
    place = places.find(above => above.folderId === parentId && above.navigationId === start.navigationId)
  }
  const levels = folders.map((folder, index) => ({ ...folder, treeLevel: folders.length - 1 - index }))
  return [...levels, store.navigations.find(start.navigationId)]
}

/** What lies above a building, nearest first; nothing for a building that hangs in no navigation. */
export function pathAbove(store: Store, buildingId: number, navigationId?: number): Node[] {
  const place = placesIn(store, store.buildingPlaces).find(
    held => held.buildingId === buildingId && isIn(held, navigationId),
  )
  if (!place) return []
  if (place.folderId === null) return [store.navigations.find(place.navigationId)]
  return folderPath(store, place.folderId, place.navigationId)
}

function isIn(place: { navigationId: number }, navigationId: number | undefined) {
  return navigationId === undefined || place.navigationId === navigationId
}

/** A folder together with all folders below it in a navigation. */
export function folderBranch(store: Store, folderId: number, navigationId: number): Set<number> {
  const places = placesIn(store, store.folderPlaces).filter(place => place.navigationId === navigationId)
  const branch = new Set([folderId])
  // a set may grow while it is walked through
  for (const parentId of branch) {
    for (const place of places) if (place.parentId === parentId) branch.add(place.folderId)
  }
  return branch
}
