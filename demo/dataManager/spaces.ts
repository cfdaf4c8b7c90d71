/** Workspaces, the values that classify them, and the components that stand in them. */
import { type Call, parseJson, type Routes } from '../http/call.ts'
import { type Classification, classifications, type Workspace } from '../organisation/records.ts'
import { chosen, resource } from '../tables/resource.ts'
import { componentInfos, componentsIn, personsIn, workspaceInfos, workspacesOn } from './infos.ts'
import type { Store } from './store.ts'
import { abovePath } from './tree.ts'

export function spaceRoutes(store: Store): Routes {
  const { workspaces, floors, buildings, organisations, components, persons } = store
  const { workspaceCategories, extraCleaningServiceTypes } = store
  const one = ({ params }: Call) => [workspaces.find(params['id'])]
  const several = ({ query }: Call) => chosen(workspaces, query)

  /** What one workspace answers below its own path, and several below the common one. */
  function contents(path: string, list: (call: Call) => Workspace[]): Routes {
    return {
      [`GET ${path}/person/placed`]: call => personsIn(store, list(call)),
      [`GET ${path}/organisation/owning`]: call =>
        distinct(list(call).flatMap(({ ownerId }) => organisations.get(ownerId) ?? [])),
      [`GET ${path}/organisation/placed`]: call =>
        distinct(
          list(call).flatMap(({ organisationIds }) => organisationIds.flatMap(id => organisations.get(id) ?? [])),
        ),
      [`GET ${path}/extracleaningservicetype`]: call =>
        list(call).flatMap(({ extraCleaningServiceTypeIds: ids }) =>
          ids.flatMap(id => extraCleaningServiceTypes.get(id) ?? []),
        ),
    }
  }

  return {
    ...resource('/rest/v1/workspace', workspaces, list => workspaceInfos(store, list)),
    ...contents('/rest/v1/workspace/:id', one),
    ...contents('/rest/v1/workspace', several),
    'GET /rest/v1/workspace/:id/component/info': call =>
      componentInfos(store, componentsIn(store, one(call)), call.query),
    'GET /rest/v1/workspace/component/info': call => {
      const list = call.query.has('id[]') ? componentsIn(store, several(call)) : components.all()
      return componentInfos(store, list, call.query)
    },
    'GET /rest/v1/workspace/:id/floor': call => floors.get(one(call)[0]!.floorId),
    'GET /rest/v1/workspace/:id/parent': call => floors.get(one(call)[0]!.floorId),
    'GET /rest/v1/workspace/:id/node/ascendant': call => {
      const workspace = one(call)[0]!
      const floor = floors.get(workspace.floorId)!
      const path = [
        workspace,
        floor,
        buildings.get(floor.buildingId),
        ...abovePath(store, floor.buildingId, call.query),
      ]
      return call.query.get('includeSelf') === 'true' ? path : path.slice(1)
    },
    'GET /rest/v1/floor/:id/workspace': ({ params }) => workspacesOn(store, [floors.find(params['id'])]),
    'GET /rest/v1/floor/:id/workspace/info': ({ params }) =>
      workspaceInfos(store, workspacesOn(store, [floors.find(params['id'])])),

    ...resource('/rest/v1/component', components, (list, { query }) => componentInfos(store, list, query)),
    'GET /rest/v1/component/:id/person': ({ params }) => {
      const { id } = components.find(params['id'])
      return persons.all().filter(({ componentIds }) => componentIds.includes(id))
    },
    'GET /rest/v1/component/:id/organisation': ({ params }) => {
      const organisation = organisations.get(components.find(params['id']).organisationId)
      return organisation ? [organisation] : []
    },
    ...resource('/rest/v1/extracleaningservicetype', extraCleaningServiceTypes),
    ...resource('/rest/v1/workspacecategory', workspaceCategories),
    'GET /rest/v1/workspacecategory/:id/workspacetype': ({ params }) => {
      const { id } = workspaceCategories.find(params['id'])
      return store.classifications.workspacetype.all().filter(({ categoryId }) => categoryId === id)
    },
    ...Object.assign(
      {},
      ...(Object.keys(classifications) as Classification[]).map(name => classificationRoutes(store, name)),
    ),
  }
}

function classificationRoutes(store: Store, name: Classification): Routes {
  const values = store.classifications[name]
  const field = `${classifications[name]}Id` as const
  return {
    ...resource(`/rest/v1/${name}`, values, list =>
      list.map(value => {
        const category = store.workspaceCategories.get(value.categoryId ?? null)
        return { ...value, categoryName: category?.name, categoryColor: category?.color }
      }),
    ),
    /** Gives a value to the workspaces of the list, or takes theirs away: the id is then "null". */
    [`PUT /rest/v1/${name}/:valueId/workspace`]: call => {
      const { valueId } = call.params
      const value = valueId === 'null' ? null : values.find(valueId).id
      for (const id of parseJson(call) as number[]) store.workspaces.find(String(id))[field] = value
      return true
    },
  }
}

function distinct<T>(list: T[]): T[] {
  return [...new Set(list)]
}
