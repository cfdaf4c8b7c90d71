/** The routes of the values by which workspaces are classified: types, statuses, charge codes and so on. */

import { parseJsonBody, type Routes } from '../http/request.ts'
import { HttpError } from '../http/responses.ts'
import {
  allClassifications,
  type Classification,
  type ClassificationValue,
  idFieldOf,
} from '../organisation/records.ts'
import { resourceRoutes } from '../tables/resourceRoutes.ts'
import type { Store } from './store.ts'

export function classificationRoutes(store: Store): Routes {
  const { classifications, workspaceCategories, extraCleaningServiceTypes } = store
  const routes: Routes = {
    ...resourceRoutes('/rest/v1/extracleaningservicetype', extraCleaningServiceTypes),
    ...resourceRoutes('/rest/v1/workspacecategory', workspaceCategories),
    'GET /rest/v1/workspacecategory/:id/workspacetype': ({ params }) => {
      const category = workspaceCategories.getOrFail(params['id'])
      return classifications.workspacetype.all().filter(({ categoryId }) => categoryId === category.id)
    },
  }
  for (const classification of allClassifications) Object.assign(routes, valueRoutes(store, classification))
  return routes
}

/** Creates the routes for the values of one classification, such as all workspace types. */
function valueRoutes(store: Store, classification: Classification): Routes {
  const values = store.classifications[classification]
  const basePath = `/rest/v1/${classification}`
  const valueInfos = (rows: ClassificationValue[]) =>
    rows.map(value => {
      const category = store.workspaceCategories.get(value.categoryId ?? null)
      return { ...value, categoryName: category?.name, categoryColor: category?.color }
    })
  return {
    ...resourceRoutes(basePath, values, valueInfos),
    // Assigns the value to the workspaces whose ids are in the body. If `valueId` is "null", removes their values.
    [`PUT ${basePath}/:valueId/workspace`]: request => {
      const { valueId } = request.params
      const newValueId = valueId === 'null' ? null : values.getOrFail(valueId).id
      const workspaceIds = parseJsonBody(request)
      if (!Array.isArray(workspaceIds)) throw new HttpError(400, 'The body must be a list of workspace ids.')
      const workspaces = workspaceIds.map(id => store.workspaces.getOrFail(id))
      for (const workspace of workspaces) workspace[idFieldOf(classification)] = newValueId
      return true
    },
  }
}
