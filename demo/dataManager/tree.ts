/** The way up from a building or a folder through the tree of a navigation. */
import type { FolderPlace, PlaceRow } from '../organisation/records.ts'
import type { Store } from './store.ts'

/** A folder carries its level in the tree, 0 at the top; a navigation carries none. */
export type Node = PlaceRow & { treeLevel?: number }

/** The navigation that a query names, or the first that holds the item. */
function chosenPlace<T extends { navigationId: number }>(places: T[], query: URLSearchParams): T | undefined {
  const navigationId = query.get('navigationId')
  return navigationId ? places.find(place => place.navigationId === Number(navigationId)) : places[0]
}

/** The folder itself, the folders above it, and last the navigation. */
export function folderPath(store: Store, folderId: number, query: URLSearchParams): Node[] {
  const places = store.folderPlaces.all()
  const start = chosenPlace(
    places.filter(place => place.folderId === folderId),
    query,
  )
  if (!start) return []
  const folders: PlaceRow[] = []
  for (let place: typeof start | undefined = start; place; ) {
    folders.push(store.folders.get(place.folderId)!)
    const { parentId, navigationId }: FolderPlace = place
    place = places.find(above => above.folderId === parentId && above.navigationId === navigationId)
  }
  const levels = folders.map((folder, index) => ({ ...folder, treeLevel: folders.length - 1 - index }))
  return [...levels, store.navigations.get(start.navigationId)!]
}

/** What lies above a building, nearest first; nothing for a building that hangs in no navigation. */
export function abovePath(store: Store, buildingId: number, query: URLSearchParams): Node[] {
  const place = chosenPlace(
    store.buildingPlaces.all().filter(candidate => candidate.buildingId === buildingId),
    query,
  )
  if (!place) return []
  if (place.folderId === null) return [store.navigations.get(place.navigationId)!]
  return folderPath(store, place.folderId, new URLSearchParams({ navigationId: String(place.navigationId) }))
}

/** A folder with all folders below it in a navigation. */
export function foldersBelow(store: Store, folderId: number | null, navigationId: number): Set<number> {
  const below = new Set<number>()
  const places = store.folderPlaces.all().filter(place => place.navigationId === navigationId)
  const add = (parentId: number | null) => {
    for (const place of places.filter(candidate => candidate.parentId === parentId)) {
      below.add(place.folderId)
      add(place.folderId)
    }
  }
  add(folderId)
  if (folderId !== null) below.add(folderId)
  return below
}
