/** Persons and the departments, called organisations, that they belong to. */
import type { Routes } from '../http/call.ts'
import type { Department } from '../organisation/records.ts'
import { resource } from '../tables/resource.ts'
import type { Store } from './store.ts'

export function peopleRoutes(store: Store): Routes {
  const { persons, organisations, workspaces, components } = store

  /** The organisation itself, then its parent and so on up to its root. */
  function pathOf(id: string | undefined): Department[] {
    const path = [organisations.find(id)]
    for (let above = organisations.get(path[0]!.parentId); above; above = organisations.get(above.parentId)) {
      path.push(above)
    }
    return path
  }

  return {
    ...resource('/rest/v1/organisation', organisations),
    'GET /rest/v1/organisation/root': () => organisations.all().filter(({ parentId }) => parentId === null),
    'GET /rest/v1/organisation/:id/parent': ({ params }) => pathOf(params['id'])[1],
    'GET /rest/v1/organisation/:id/child': ({ params }) => {
      const { id } = organisations.find(params['id'])
      return organisations.all().filter(({ parentId }) => parentId === id)
    },
    'GET /rest/v1/organisation/:id/ascendant': ({ params, query }) =>
      pathOf(params['id']).slice(query.get('includeSelf') === 'true' ? 0 : 1),
    'GET /rest/v1/organisation/:id/person': ({ params }) => {
      const { id } = organisations.find(params['id'])
      return persons.all().filter(({ organisationId }) => organisationId === id)
    },
    'GET /rest/v1/organisation/:id/workspace/owning': ({ params }) => {
      const { id } = organisations.find(params['id'])
      return workspaces.all().filter(({ ownerId }) => ownerId === id)
    },
    'GET /rest/v1/organisation/:id/workspace/placedin': ({ params }) => {
      const { id } = organisations.find(params['id'])
      return workspaces.all().filter(({ organisationIds }) => organisationIds.includes(id))
    },

    ...resource('/rest/v1/person', persons),
    'GET /rest/v1/person/:id/organisation': ({ params }) =>
      organisations.get(persons.find(params['id']).organisationId),
    'GET /rest/v1/person/:id/placedin/workspace': ({ params }) =>
      persons.find(params['id']).workspaceIds.flatMap(id => workspaces.get(id) ?? []),
    'GET /rest/v1/person/:id/component': ({ params }) =>
      persons.find(params['id']).componentIds.flatMap(id => components.get(id) ?? []),
  }
}
