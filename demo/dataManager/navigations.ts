/** The data manager's routes for navigations, which are trees of folders with buildings. */

import type { RouteRequest, Routes } from '../http/request.ts'
import type { Building, NamedRow } from '../organisation/records.ts'
import { resourceRoutes } from '../tables/resourceRoutes.ts'
import { contentRoutes } from './contentRoutes.ts'
import { areaInfo, workspacesIn } from './infos.ts'
import type { Store } from './store.ts'
import {
  existingPlacements,
  folderIdsInBranch,
  pathOfFolder,
  requestedNavigationId,
  selectAncestors,
  type TreeNode,
} from './tree.ts'

/** Returns the buildings in a navigation. With `folderIds`, returns only those that are directly in these folders. */
function buildingsIn(store: Store, navigationId: number, folderIds?: ReadonlySet<number | null>): Building[] {
  const placements = existingPlacements(store, store.buildingPlacements).filter(placement => {
    const isInFolders = !folderIds || folderIds.has(placement.folderId)
    return placement.navigationId === navigationId && isInFolders
  })
  return store.buildings.getAll(placements.map(({ buildingId }) => buildingId))
}

/**
 * Returns the folders that are directly in the parent folder, or at the top of the navigation if `parentId` is null.
 */
function foldersIn(store: Store, navigationId: number, parentId: number | null): TreeNode[] {
  return existingPlacements(store, store.folderPlacements)
    .filter(placement => placement.navigationId === navigationId && placement.parentId === parentId)
    .map(placement => pathOfFolder(store, placement.folderId, navigationId)[0]!)
}

export function navigationRoutes(store: Store): Routes {
  const { navigations } = store
  const basePath = '/rest/v1/navigation'
  const idOf = ({ params }: RouteRequest) => navigations.getOrFail(params['id']).id
  const workspacesOf = (navigationId: number) => workspacesIn(store, buildingsIn(store, navigationId))
  const navigationInfos = (rows: NamedRow[]) =>
    rows.map(navigation => ({ ...navigation, ...areaInfo(store, workspacesOf(navigation.id)) }))
  return {
    ...resourceRoutes(basePath, navigations, navigationInfos),
    [`GET ${basePath}/primary`]: () => navigations.getOrFail(1),
    [`GET ${basePath}/:id/folder/root`]: request => foldersIn(store, idOf(request), null),
    [`GET ${basePath}/:id/building/root`]: request => buildingsIn(store, idOf(request), new Set([null])),
    [`GET ${basePath}/:id/building/descendant`]: request => buildingsIn(store, idOf(request)),
    ...contentRoutes(`${basePath}/:id`, store, request => workspacesOf(idOf(request))),
  }
}

export function folderRoutes(store: Store): Routes {
  const { navigations, folders, folderPlacements } = store
  const basePath = '/rest/v1/navigationfolder'

  const folderIdOf = ({ params }: RouteRequest) => folders.getOrFail(params['id']).id

  /**
   * Returns the folder's path in the requested navigation. The folder is the first node, and the navigation the last.
   */
  const pathOf = (request: RouteRequest): TreeNode[] =>
    pathOfFolder(store, folderIdOf(request), requestedNavigationId(request.query))

  /** Returns -1 if the folder isn't in the requested navigation, or in no navigation at all. */
  const navigationIdOf = (request: RouteRequest) => pathOf(request).at(-1)?.id ?? -1

  /** Returns the buildings in the folder and in all folders below it. */
  function buildingsBelow(request: RouteRequest): Building[] {
    const navigationId = navigationIdOf(request)
    const folderIds = folderIdsInBranch(store, folderIdOf(request), navigationId)
    return buildingsIn(store, navigationId, folderIds)
  }

  const handleAncestors = (request: RouteRequest) => selectAncestors(pathOf(request), request.query)
  return {
    ...resourceRoutes(basePath, folders),
    [`GET ${basePath}/info`]: () =>
      existingPlacements(store, folderPlacements).map(({ id, folderId, navigationId }) => ({
        ...folders.getOrFail(folderId),
        navigationId,
        navigationName: navigations.getOrFail(navigationId).name,
        navigationNavigationFolderId: id,
      })),
    [`GET ${basePath}/:id/info`]: request => ({
      ...folders.getOrFail(folderIdOf(request)),
      ...areaInfo(store, workspacesIn(store, buildingsBelow(request))),
    }),
    [`GET ${basePath}/:id/child`]: request => foldersIn(store, navigationIdOf(request), folderIdOf(request)),
    [`GET ${basePath}/:id/building`]: request =>
      buildingsIn(store, navigationIdOf(request), new Set([folderIdOf(request)])),
    [`GET ${basePath}/:id/building/descendant`]: buildingsBelow,
    // The parent is null at the top of the navigation, because this route only returns folders.
    [`GET ${basePath}/:id/parent`]: request => {
      const parent = pathOf(request)[1]
      const isFolder = parent?.treeLevel !== undefined
      return isFolder ? parent : null
    },
    [`GET ${basePath}/:id/node/parent`]: request => pathOf(request)[1],
    [`GET ${basePath}/:id/ascendant`]: handleAncestors,
    [`GET ${basePath}/:id/ascendant/info`]: handleAncestors,
    [`GET ${basePath}/:id/node/ascendant`]: handleAncestors,
    ...contentRoutes(`${basePath}/:id`, store, request => workspacesIn(store, buildingsBelow(request))),
  }
}
