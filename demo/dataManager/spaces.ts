/** Workspaces and the values that classify them. */
import { Refusal } from '../http/answers.ts'
import { type Call, parseJson, type Routes } from '../http/call.ts'
import { type Classification, classifications, type Workspace } from '../organisation/records.ts'
import { chosen, resource } from '../tables/resource.ts'
import { componentInfos, componentsIn, personsIn, workspaceInfos, workspacesOn } from './infos.ts'
import { kpiValues } from './kpis.ts'
import { ascendants } from './places.ts'
import type { Store } from './store.ts'
import { navigationIn, pathAbove } from './tree.ts'

/**
 * Serves workspaces, alone or as a selected list, together with the values that classify them. A
 * handler first turns the path or query into workspaces and then collects what belongs to them;
 * contents receives that first step as a function, so the same routes exist below one workspace
 * and below the common path. The PUT route from valueRoutes writes directly into the workspace
 * rows of the shared store.
 */
export function workspaceRoutes(store: Store): Routes {
  const { workspaces, floors, buildings, components } = store
  const workspaceOf = ({ params }: Call) => workspaces.find(params['id'])
  const floorOf = (call: Call) => floors.find(workspaceOf(call).floorId)
  // The id in the path is a floor's here, not a workspace's as in workspaceOf.
  const onFloor = ({ params }: Call) => workspacesOn(store, [floors.find(params['id'])])
  return {
    ...resource('/rest/v1/workspace', workspaces, (list, { query }) => workspaceInfos(store, list, query)),
    ...contents('/rest/v1/workspace/:id', store, call => [workspaceOf(call)]),
    ...contents('/rest/v1/workspace', store, ({ query }) => chosen(workspaces, query)),
    'GET /rest/v1/workspace/:id/component/info': call =>
      componentInfos(store, componentsIn(store, [workspaceOf(call)]), call.query),
    'GET /rest/v1/workspace/component/info': ({ query }) => {
      // Without ids in the query all components are meant, so the way through the workspaces is
      // skipped.
      const list = query.has('id[]') ? componentsIn(store, chosen(workspaces, query)) : components.all()
      return componentInfos(store, list, query)
    },
    'GET /rest/v1/workspace/:id/kpi': call => kpiValues(store, [workspaceOf(call)]),
    'GET /rest/v1/workspace/:id/floor': floorOf,
    'GET /rest/v1/workspace/:id/parent': floorOf,
    'GET /rest/v1/workspace/:id/node/ascendant': call => {
      const floor = floorOf(call)
      const above = pathAbove(store, floor.buildingId, navigationIn(call.query))
      // The path runs from the inside outwards, because ascendants cuts off the first entry, which
      // has to be the workspace.
      return ascendants([workspaceOf(call), floor, buildings.find(floor.buildingId), ...above], call)
    },
    'GET /rest/v1/floor/:id/workspace': onFloor,
    'GET /rest/v1/floor/:id/workspace/info': call => workspaceInfos(store, onFloor(call), call.query),
  }
}

/** What one workspace answers below its own path, and several below the common one. */
function contents(path: string, store: Store, workspacesOf: (call: Call) => Workspace[]): Routes {
  // The set removes repeated ids, and the flatMap drops those for which no organisation is found.
  // Owners 7, 3 and 7 give organisations 7 and 3, in the order of first appearance.
  const organisations = (ids: (number | null)[]) => [...new Set(ids)].flatMap(id => store.organisations.get(id) ?? [])
  return {
    [`GET ${path}/person/placed`]: call => personsIn(store, workspacesOf(call)),
    [`GET ${path}/organisation/owning`]: call => organisations(workspacesOf(call).map(({ ownerId }) => ownerId)),
    [`GET ${path}/organisation/placed`]: call =>
      organisations(workspacesOf(call).flatMap(({ organisationIds }) => organisationIds)),
    // a service that two workspaces share is listed for each of them
    [`GET ${path}/extracleaningservicetype`]: call =>
      workspacesOf(call)
        .flatMap(({ extraCleaningServiceTypeIds }) => extraCleaningServiceTypeIds)
        .flatMap(id => store.extraCleaningServiceTypes.get(id) ?? []),
  }
}

export function classificationRoutes(store: Store): Routes {
  const { workspaceCategories, extraCleaningServiceTypes } = store
  const resources = Object.keys(classifications) as Classification[]
  return {
    ...resource('/rest/v1/extracleaningservicetype', extraCleaningServiceTypes),
    ...resource('/rest/v1/workspacecategory', workspaceCategories),
    'GET /rest/v1/workspacecategory/:id/workspacetype': ({ params }) => {
      const { id } = workspaceCategories.find(params['id'])
      return store.classifications.workspacetype.all().filter(({ categoryId }) => categoryId === id)
    },
    ...Object.assign({}, ...resources.map(name => valueRoutes(store, name))),
  }
}

function valueRoutes(store: Store, name: Classification): Routes {
  const values = store.classifications[name]
  return {
    ...resource(`/rest/v1/${name}`, values, list =>
      list.map(value => {
        const category = store.workspaceCategories.get(value.categoryId ?? null)
        // When no category is found, both added fields are undefined, and the value is still
        // listed.
        return { ...value, categoryName: category?.name, categoryColor: category?.color }
      }),
    ),
    /** Gives a value to the workspaces of the list, or takes theirs away: the value's id is then "null". */
    [`PUT /rest/v1/${name}/:valueId/workspace`]: call => {
      const { valueId } = call.params
      // The text "null" is checked first because it is no id that could be looked up.
      const value = valueId === 'null' ? null : values.find(valueId).id
      const ids = parseJson(call)
      if (!Array.isArray(ids)) throw new Refusal(400, 'The body is no list of workspace ids.')
      // All workspaces are looked up before the loop assigns anything, so a lookup that throws
      // leaves them unchanged. The field's name is the classification's entry plus "Id": an entry
      // "x" would set xId. An empty list changes nothing and still answers true.
      for (const workspace of ids.map(id => store.workspaces.find(id))) workspace[`${classifications[name]}Id`] = value
      return true
    },
  }
}
