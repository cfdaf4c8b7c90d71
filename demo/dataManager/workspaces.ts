/** The data manager's routes for workspaces, and for the persons, components and cleaning services in them. */

import type { RouteRequest, Routes } from '../http/request.ts'
import type { Workspace } from '../organisation/records.ts'
import { requestedRows, resourceRoutes } from '../tables/resourceRoutes.ts'
import { componentInfos, componentsIn, personsIn, workspaceInfos, workspacesOn } from './infos.ts'
import { kpiValues } from './kpis.ts'
import type { Store } from './store.ts'
import { ancestorsOfBuilding, requestedNavigationId, selectAncestors } from './tree.ts'

/**
 * Turns requests about workspaces into rows from the store, for one workspace, a selection by
 * query or a floor. The handlers first find the workspaces and then pass them to functions that
 * gather what is in them or above them. The routes for related rows are made twice by
 * relatedEntityRoutes, with a function that yields either the one workspace or the requested ones.
 */
export function workspaceRoutes(store: Store): Routes {
  const { workspaces, floors, buildings, components } = store
  const basePath = '/rest/v1/workspace'
  const workspaceOf = ({ params }: RouteRequest) => workspaces.getOrFail(params['id'])
  const floorOf = (request: RouteRequest) => floors.getOrFail(workspaceOf(request).floorId)
  // The floor is looked up first, so an unknown id is an error and not an empty list.
  const workspacesOnFloor = ({ params }: RouteRequest) => workspacesOn(store, [floors.getOrFail(params['id'])])
  return {
    ...resourceRoutes(basePath, workspaces, (rows, { query }) => workspaceInfos(store, rows, query)),
    ...relatedEntityRoutes(`${basePath}/:id`, store, request => [workspaceOf(request)]),
    ...relatedEntityRoutes(basePath, store, ({ query }) => requestedRows(workspaces, query)),
    [`GET ${basePath}/:id/component/info`]: request =>
      componentInfos(store, componentsIn(store, [workspaceOf(request)]), request.query),
    // Without ids of workspaces, the response also contains the components that aren't in a workspace.
    [`GET ${basePath}/component/info`]: ({ query }) => {
      const hasIds = query.has('id[]')
      const rows = hasIds ? componentsIn(store, requestedRows(workspaces, query)) : components.all()
      return componentInfos(store, rows, query)
    },
    [`GET ${basePath}/:id/kpi`]: request => kpiValues(store, [workspaceOf(request)]),
    [`GET ${basePath}/:id/floor`]: floorOf,
    [`GET ${basePath}/:id/parent`]: floorOf,
    [`GET ${basePath}/:id/node/ascendant`]: request => {
      const floor = floorOf(request)
      const building = buildings.getOrFail(floor.buildingId)
      // Without a navigation id in the query, the first existing placement of the building decides
      // which navigation the path leads through. A building in no navigation adds nothing here,
      // and the path ends with the building.
      const buildingAncestors = ancestorsOfBuilding(store, building.id, requestedNavigationId(request.query))
      // The order matters, since selectAncestors removes the first entry unless includeSelf is
      // set. For a building in folder F of navigation N, the rest is floor, building, F, N.
      return selectAncestors([workspaceOf(request), floor, building, ...buildingAncestors], request.query)
    },
    'GET /rest/v1/floor/:id/workspace': workspacesOnFloor,
    'GET /rest/v1/floor/:id/workspace/info': request =>
      workspaceInfos(store, workspacesOnFloor(request), request.query),
  }
}

/** Creates the routes for the persons, organisations and cleaning services of one or several workspaces. */
function relatedEntityRoutes(
  basePath: string,
  store: Store,
  workspacesOf: (request: RouteRequest) => Workspace[],
): Routes {
  return {
    [`GET ${basePath}/person/placed`]: request => personsIn(store, workspacesOf(request)),
    [`GET ${basePath}/organisation/owning`]: request => {
      const ids = workspacesOf(request).map(({ ownerId }) => ownerId)
      // The set keeps an organisation from being requested once per workspace: owners 7, 3 and 7
      // become 7 and 3.
      return store.organisations.getAll(new Set(ids))
    },
    [`GET ${basePath}/organisation/placed`]: request => {
      // A workspace has one owner but a list of placed organisations, so the lists are flattened
      // before repeated ids are removed.
      const ids = workspacesOf(request).flatMap(({ organisationIds }) => organisationIds)
      return store.organisations.getAll(new Set(ids))
    },
    // If several workspaces have the same service, the list contains it several times.
    [`GET ${basePath}/extracleaningservicetype`]: request => {
      const ids = workspacesOf(request).flatMap(({ extraCleaningServiceTypeIds }) => extraCleaningServiceTypeIds)
      return store.extraCleaningServiceTypes.getAll(ids)
    },
  }
}
