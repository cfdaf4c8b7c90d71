/** The routes that list what is on a floor besides workspaces: classification values, doors, windows and components. */

import type { RouteRequest, Routes } from '../http/request.ts'
import { allClassifications, type Classification, idFieldOf, type Workspace } from '../organisation/records.ts'
import { workspacesOn } from './infos.ts'
import type { Store } from './store.ts'

/**
 * Builds the table of GET handlers that answer what one floor holds. Each classification route
 * collects the ids that the floor's workspaces carry and then filters the full table by them, so
 * the values come back whole, without repeats and in table order. Categories take one step more,
 * through the workspace types in use. Asset lists skip workspaces and select rows by floor id. The
 * handlers read the store when a request arrives, so they see its current rows.
 */
export function floorListRoutes(store: Store): Routes {
  const { classifications, workspaceCategories, extraCleaningServiceTypes } = store
  const basePath = '/rest/v1/floor/:id'

  const workspacesOf = ({ params }: RouteRequest): Workspace[] =>
    workspacesOn(store, [store.floors.getOrFail(params['id'])])

  /** Returns the values that at least one workspace on the floor has. */
  function usedValues(request: RouteRequest, classification: Classification) {
    const usedIds = new Set(workspacesOf(request).map(workspace => workspace[idFieldOf(classification)]))
    return classifications[classification].all().filter(({ id }) => usedIds.has(id))
  }

  const routes: Routes = {
    // Since framework 1.30, the app uses this path instead of "/workspacecleaningfrequency".
    [`GET ${basePath}/cleaningfrequency`]: request => usedValues(request, 'workspacecleaningfrequency'),
    [`GET ${basePath}/workspacecategory`]: request => {
      // Workspaces hold no category id here, so the categories are derived from the types in use.
      // Two used types that share a category yield it once.
      const usedIds = new Set(usedValues(request, 'workspacetype').map(({ categoryId }) => categoryId))
      return workspaceCategories.all().filter(({ id }) => usedIds.has(id))
    },
    [`GET ${basePath}/workspacecategory/:categoryId/workspacetype`]: request => {
      // Path parameters are strings, while the filter compares with `===`, so the id must become a
      // number first. Text that isn't numeric becomes NaN, which equals nothing, and the list is
      // then empty.
      const requestedCategoryId = Number(request.params['categoryId'])
      return usedValues(request, 'workspacetype').filter(({ categoryId }) => categoryId === requestedCategoryId)
    },
    [`GET ${basePath}/extracleaningservicetype`]: request => {
      const usedIds = new Set(workspacesOf(request).flatMap(workspace => workspace.extraCleaningServiceTypeIds))
      return extraCleaningServiceTypes.all().filter(({ id }) => usedIds.has(id))
    },
    [`GET ${basePath}/asset/info`]: ({ params }) => assetInfos(store, store.floors.getOrFail(params['id']).id),
  }
  for (const classification of allClassifications) {
    // This adds one route for each classification, so a new entry in `allClassifications` gets its
    // route without a change here.
    routes[`GET ${basePath}/${classification}`] = request => usedValues(request, classification)
  }
  return routes
}

/** The server calls doors, windows and components "assets". */
function assetInfos({ doors, windows, components, componentTypes }: Store, floorId: number) {
  const isOnFloor = (row: { floorId: number }) => row.floorId === floorId
  const doorInfos = doors
    .all()
    .filter(isOnFloor)
    .map(({ id }) => ({ entityId: id, entityType: 'DOOR', typeName: 'Door' }))
  const windowInfos = windows
    .all()
    .filter(isOnFloor)
    .map(({ id }) => ({ entityId: id, entityType: 'WINDOW', typeName: 'Window' }))
  const componentInfos = components
    .all()
    .filter(isOnFloor)
    .map(({ id, typeId }) => ({
      entityId: id,
      entityType: 'COMPONENT',
      typeName: componentTypes.get(typeId)?.name,
    }))
  // The three lists come from separate tables, so a client needs `entityType` together with
  // `entityId` to tell which row is meant.
  return [...doorInfos, ...windowInfos, ...componentInfos]
}
