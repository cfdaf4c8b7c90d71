/** The data manager's routes for buildings and floors. */

import type { RouteRequest, Routes } from '../http/request.ts'
import type { Building } from '../organisation/records.ts'
import { resourceRoutes } from '../tables/resourceRoutes.ts'
import { contentRoutes } from './contentRoutes.ts'
import { floorInfos } from './floorInfos.ts'
import { areaInfo, floorsIn, workspacesIn, workspacesOn } from './infos.ts'
import type { Store } from './store.ts'
import { ancestorsOfBuilding, requestedNavigationId, selectAncestors } from './tree.ts'

export function buildingRoutes(store: Store): Routes {
  const { buildings } = store
  const basePath = '/rest/v1/building'
  const buildingOf = ({ params }: RouteRequest) => buildings.getOrFail(params['id'])
  const buildingInfos = (rows: Building[]) =>
    rows.map(building => ({ ...building, ...areaInfo(store, workspacesIn(store, [building])) }))
  const handleAncestors = (request: RouteRequest) =>
    selectAncestors(pathOfBuilding(store, buildingOf(request), request.query), request.query)
  return {
    ...resourceRoutes(basePath, buildings, buildingInfos),
    [`GET ${basePath}/:id/floor`]: request => floorsIn(store, [buildingOf(request)]),
    [`GET ${basePath}/:id/node/parent`]: request => {
      const [_building, parent] = pathOfBuilding(store, buildingOf(request), request.query)
      return { value: parent ?? null }
    },
    [`GET ${basePath}/:id/node/ascendant`]: handleAncestors,
    [`GET ${basePath}/:id/node/ascendant/info`]: handleAncestors,
    ...contentRoutes(`${basePath}/:id`, store, request => workspacesIn(store, [buildingOf(request)])),
  }
}

export function floorRoutes(store: Store): Routes {
  const { buildings, floors } = store
  const basePath = '/rest/v1/floor'
  const floorOf = ({ params }: RouteRequest) => floors.getOrFail(params['id'])
  const buildingOf = (request: RouteRequest) => buildings.getOrFail(floorOf(request).buildingId)
  return {
    ...resourceRoutes(basePath, floors, (rows, { query }) => floorInfos(store, rows, query)),
    [`GET ${basePath}/:id/building`]: buildingOf,
    [`GET ${basePath}/:id/building/info`]: buildingOf,
    [`GET ${basePath}/:id/node/ascendant`]: request => {
      const path = [floorOf(request), ...pathOfBuilding(store, buildingOf(request), request.query)]
      return selectAncestors(path, request.query)
    },
    ...contentRoutes(`${basePath}/:id`, store, request => workspacesOn(store, [floorOf(request)])),
  }
}

/** Returns the building, the folders that contain it, and finally the requested navigation. */
function pathOfBuilding(store: Store, building: Building, query: URLSearchParams) {
  return [building, ...ancestorsOfBuilding(store, building.id, requestedNavigationId(query))]
}
