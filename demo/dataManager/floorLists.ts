/** What a floor page lists beside workspaces: the values used on the floor, its doors and windows, its furniture types. */
import type { Routes } from '../http/call.ts'
import { type Classification, classifications, type Floor } from '../organisation/records.ts'
import { workspacesOn } from './infos.ts'
import type { Store } from './store.ts'

export function floorListRoutes(store: Store): Routes {
  const floor = '/rest/v1/floor/:id'
  const on = (id: string | undefined) => workspacesOn(store, [store.floors.find(id)])

  function valuesUsed(resource: Classification, floorId: string | undefined) {
    const used = new Set(on(floorId).map(workspace => workspace[`${classifications[resource]}Id`]))
    return store.classifications[resource].all().filter(({ id }) => used.has(id))
  }

  const routes: Routes = {}
  for (const resource of Object.keys(classifications) as Classification[]) {
    routes[`GET ${floor}/${resource}`] = ({ params }) => valuesUsed(resource, params['id'])
  }
  return {
    ...routes,
    // the newer of the two addresses of the same list
    [`GET ${floor}/cleaningfrequency`]: ({ params }) => valuesUsed('workspacecleaningfrequency', params['id']),
    [`GET ${floor}/workspacecategory`]: ({ params }) => {
      const used = new Set(valuesUsed('workspacetype', params['id']).map(({ categoryId }) => categoryId))
      return store.workspaceCategories.all().filter(({ id }) => used.has(id))
    },
    [`GET ${floor}/workspacecategory/:categoryId/workspacetype`]: ({ params }) =>
      valuesUsed('workspacetype', params['id']).filter(({ categoryId }) => categoryId === Number(params['categoryId'])),
    [`GET ${floor}/extracleaningservicetype`]: ({ params }) => {
      const used = new Set(on(params['id']).flatMap(({ extraCleaningServiceTypeIds }) => extraCleaningServiceTypeIds))
      return store.extraCleaningServiceTypes.all().filter(({ id }) => used.has(id))
    },
    [`GET ${floor}/asset/info`]: ({ params }) => assetInfos(store, store.floors.find(params['id'])),
  }
}

function assetInfos({ doors, windows, components, componentTypes }: Store, { id: ofFloor }: Floor) {
  const here = <T extends { floorId: number }>(rows: T[]) => rows.filter(({ floorId }) => floorId === ofFloor)
  return [
    ...here(doors.all()).map(({ id }) => ({ entityId: id, entityType: 'DOOR', typeName: 'Door' })),
    ...here(windows.all()).map(({ id }) => ({ entityId: id, entityType: 'WINDOW', typeName: 'Window' })),
    ...here(components.all()).map(({ id, typeId }) => {
      return { entityId: id, entityType: 'COMPONENT', typeName: componentTypes.get(typeId)?.name }
    }),
  ]
}
