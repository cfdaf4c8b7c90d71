/** The routes of organisations, persons and components. The server calls departments "organisations". */

import type { RouteRequest, Routes } from '../http/request.ts'
import type { Department } from '../organisation/records.ts'
import { resourceRoutes } from '../tables/resourceRoutes.ts'
import { componentInfos } from './infos.ts'
import type { Store } from './store.ts'
import { selectAncestors } from './tree.ts'

/**
 * Answers requests about organisations, persons and components with one route map for each kind,
 * in which a method and a path pattern lead to a handler. The general routes from resourceRoutes
 * come first, and the routes for relations are added to them. A handler with an id looks up its
 * row with getOrFail and then follows ids stored in that row or searches another table for rows
 * that refer to it.
 */
export function organisationRoutes({ persons, organisations, workspaces }: Store): Routes {
  const basePath = '/rest/v1/organisation'
  const organisationOf = ({ params }: RouteRequest) => organisations.getOrFail(params['id'])

  /** Returns the organisation, its parent, the parent's parent, and so on. */
  function pathOf(organisation: Department): Department[] {
    // The recursion stops at the first organisation whose parent isn't found, so the parent ids
    // must not form a circle. With C below B below A, the path of C is C, B, A.
    const parent = organisations.get(organisation.parentId)
    return parent ? [organisation, ...pathOf(parent)] : [organisation]
  }

  return {
    ...resourceRoutes(basePath, organisations),
    [`GET ${basePath}/root`]: () => organisations.all().filter(({ parentId }) => parentId === null),
    [`GET ${basePath}/:id/parent`]: request => organisations.get(organisationOf(request).parentId),
    [`GET ${basePath}/:id/ascendant`]: request => selectAncestors(pathOf(organisationOf(request)), request.query),
    [`GET ${basePath}/:id/child`]: request => {
      // The id comes from the row that was found, not from the path, because the strict comparison
      // needs the type that the rows use. Organisations further down aren't included.
      const { id } = organisationOf(request)
      return organisations.all().filter(({ parentId }) => parentId === id)
    },
    [`GET ${basePath}/:id/person`]: request => {
      const { id } = organisationOf(request)
      return persons.all().filter(({ organisationId }) => organisationId === id)
    },
    [`GET ${basePath}/:id/workspace/owning`]: request => {
      const { id } = organisationOf(request)
      return workspaces.all().filter(({ ownerId }) => ownerId === id)
    },
    [`GET ${basePath}/:id/workspace/placedin`]: request => {
      const { id } = organisationOf(request)
      return workspaces.all().filter(({ organisationIds }) => organisationIds.includes(id))
    },
  }
}

export function personRoutes({ persons, organisations, workspaces, components }: Store): Routes {
  const basePath = '/rest/v1/person'
  const personOf = ({ params }: RouteRequest) => persons.getOrFail(params['id'])
  return {
    ...resourceRoutes(basePath, persons),
    [`GET ${basePath}/:id/organisation`]: request => organisations.get(personOf(request).organisationId),
    [`GET ${basePath}/:id/placedin/workspace`]: request => workspaces.getAll(personOf(request).workspaceIds),
    [`GET ${basePath}/:id/component`]: request => components.getAll(personOf(request).componentIds),
  }
}

export function componentRoutes(store: Store): Routes {
  const { persons, organisations, components } = store
  const basePath = '/rest/v1/component'
  const componentOf = ({ params }: RouteRequest) => components.getOrFail(params['id'])
  return {
    ...resourceRoutes(basePath, components, (rows, { query }) => componentInfos(store, rows, query)),
    // The link is stored on the persons, so all of them are searched for this component's id.
    [`GET ${basePath}/:id/person`]: request => {
      const { id } = componentOf(request)
      return persons.all().filter(({ componentIds }) => componentIds.includes(id))
    },
    // The single id is put in a list to get a list as the answer, while the person's organisation
    // route gives one row.
    [`GET ${basePath}/:id/organisation`]: request => organisations.getAll([componentOf(request).organisationId]),
  }
}
