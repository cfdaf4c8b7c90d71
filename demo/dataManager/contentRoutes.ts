/** The routes for the contents of navigations, folders, buildings and floors. */

import type { RouteRequest, Routes } from '../http/request.ts'
import type { Workspace } from '../organisation/records.ts'
import { componentInfos, componentsIn, personsIn } from './infos.ts'
import { kpiValues } from './kpis.ts'
import type { Store } from './store.ts'

/** Creates the routes that return the persons, the KPI values and the components in the requested workspaces. */
export function contentRoutes(
  basePath: string,
  store: Store,
  workspacesOf: (request: RouteRequest) => Workspace[],
): Routes {
  return {
    [`GET ${basePath}/person/placed`]: request => personsIn(store, workspacesOf(request)),
    [`GET ${basePath}/kpi`]: request => kpiValues(store, workspacesOf(request)),
    [`GET ${basePath}/workspace/component/info`]: request =>
      componentInfos(store, componentsIn(store, workspacesOf(request)), request.query),
  }
}
