/** Persons, the departments, called organisations, that they belong to, and the components they use. */
import type { Routes } from '../http/call.ts'
import type { Department } from '../organisation/records.ts'
import { resource } from '../tables/resource.ts'
import { componentInfos } from './infos.ts'
import { ascendants } from './places.ts'
import type { Store } from './store.ts'

/**
 * Answers requests by following the links between persons, organisations, workspaces and
 * components. A link stored on the requested row is looked up directly. The reverse direction has
 * no stored list, so those handlers scan the other table for rows that refer to the requested id.
 * In both cases the requested row is found first, and its own id, not the path's string, is used
 * for comparing.
 */
export function organisationRoutes({ persons, organisations, workspaces }: Store): Routes {
  /** The organisation itself, then its parent and so on up to its root. */
  function pathOf(id: string | undefined): Department[] {
    const path = [organisations.find(id)]
    // The loop climbs until a parent id finds no row. If 7 lies below 3 and 3 below the root 1,
    // the path is 7, 3, 1. The parent links must not form a circle, or the loop would never end.
    for (let above = organisations.get(path[0]!.parentId); above; above = organisations.get(above.parentId)) {
      path.push(above)
    }
    return path
  }
  const idOf = (id: string | undefined) => organisations.find(id).id
  const path = '/rest/v1/organisation'
  return {
    ...resource(path, organisations),
    [`GET ${path}/root`]: () => organisations.all().filter(({ parentId }) => parentId === null),
    // Index 0 is the organisation itself and index 1 its parent. For a root, the result is
    // undefined.
    [`GET ${path}/:id/parent`]: ({ params }) => pathOf(params['id'])[1],
    [`GET ${path}/:id/ascendant`]: call => ascendants(pathOf(call.params['id']), call),
    [`GET ${path}/:id/child`]: ({ params }) => {
      const id = idOf(params['id'])
      return organisations.all().filter(({ parentId }) => parentId === id)
    },
    [`GET ${path}/:id/person`]: ({ params }) => {
      const id = idOf(params['id'])
      return persons.all().filter(({ organisationId }) => organisationId === id)
    },
    // Owning and being placed are separate links: a workspace has a single `ownerId`, but its
    // `organisationIds` can name several organisations.
    [`GET ${path}/:id/workspace/owning`]: ({ params }) => {
      const id = idOf(params['id'])
      return workspaces.all().filter(({ ownerId }) => ownerId === id)
    },
    [`GET ${path}/:id/workspace/placedin`]: ({ params }) => {
      const id = idOf(params['id'])
      return workspaces.all().filter(({ organisationIds }) => organisationIds.includes(id))
    },
  }
}

export function personRoutes({ persons, organisations, workspaces, components }: Store): Routes {
  const path = '/rest/v1/person'
  return {
    ...resource(path, persons),
    [`GET ${path}/:id/organisation`]: ({ params }) => organisations.get(persons.find(params['id']).organisationId),
    // Ids without a matching row are dropped, because `flatMap` flattens the empty array away. The
    // rest keep the order of the person's own list.
    [`GET ${path}/:id/placedin/workspace`]: ({ params }) =>
      persons.find(params['id']).workspaceIds.flatMap(id => workspaces.get(id) ?? []),
    [`GET ${path}/:id/component`]: ({ params }) =>
      persons.find(params['id']).componentIds.flatMap(id => components.get(id) ?? []),
  }
}

export function componentRoutes(store: Store): Routes {
  const { persons, organisations, components } = store
  const path = '/rest/v1/component'
  return {
    ...resource(path, components, (list, { query }) => componentInfos(store, list, query)),
    // The link is stored only in the persons' `componentIds`, so the users of a component are
    // found by searching all persons.
    [`GET ${path}/:id/person`]: ({ params }) => {
      const { id } = components.find(params['id'])
      return persons.all().filter(({ componentIds }) => componentIds.includes(id))
    },
    [`GET ${path}/:id/organisation`]: ({ params }) => {
      // The route answers with a list, although a component has at most one organisation. Without
      // one, the list is empty.
      const organisation = organisations.get(components.find(params['id']).organisationId)
      return organisation ? [organisation] : []
    },
  }
}
