/** Navigations, folders, buildings and floors: what they are, what hangs below them and what lies above. */
import type { Call, Routes } from '../http/call.ts'
import type { Building, Floor, Workspace } from '../organisation/records.ts'
import { resource } from '../tables/resource.ts'
import { floorInfos } from './floorInfos.ts'
import { areaInfo, componentInfos, componentsIn, personsIn, workspacesOn } from './infos.ts'
import type { Store } from './store.ts'
import { abovePath, folderPath, foldersBelow, type Node } from './tree.ts'

export function placeRoutes(store: Store): Routes {
  const { navigations, folders, folderPlaces, buildings, buildingPlaces, floors } = store

  function buildingsIn(navigationId: number, folderIds?: ReadonlySet<number | null>): Building[] {
    return buildingPlaces
      .all()
      .filter(place => place.navigationId === navigationId && (!folderIds || folderIds.has(place.folderId)))
      .flatMap(place => buildings.get(place.buildingId) ?? [])
  }
  function childFolders(navigationId: number, parentId: number | null): Node[] {
    return folderPlaces
      .all()
      .filter(place => place.navigationId === navigationId && place.parentId === parentId)
      .map(place => folderPath(store, place.folderId, new URLSearchParams({ navigationId: `${navigationId}` }))[0]!)
  }
  const floorsOf = (list: readonly Building[]): Floor[] => {
    const ids = new Set(list.map(({ id }) => id))
    return floors.all().filter(({ buildingId }) => ids.has(buildingId))
  }
  const spaces = (list: readonly Building[]) => workspacesOn(store, floorsOf(list))

  /** The navigation through which a folder is seen: the one that the query names, or the first that holds it. */
  function folderOf({ params, query }: Call) {
    const { id } = folders.find(params['id'])
    const path = folderPath(store, id, query)
    const navigationId = path.at(-1)?.id ?? 0
    return { id, path, navigationId, below: () => buildingsIn(navigationId, foldersBelow(store, id, navigationId)) }
  }
  function withoutSelf(path: unknown[], { query }: Call) {
    return query.get('includeSelf') === 'true' ? path : path.slice(1)
  }
  const abovePathOf = (building: Building, { query }: Call) => [building, ...abovePath(store, building.id, query)]

  return {
    ...resource('/rest/v1/navigation', navigations, list =>
      list.map(navigation => ({ ...navigation, ...areaInfo(store, spaces(buildingsIn(navigation.id))) })),
    ),
    'GET /rest/v1/navigation/primary': () => navigations.find('1'),
    'GET /rest/v1/navigation/:id/folder/root': ({ params }) => childFolders(navigations.find(params['id']).id, null),
    'GET /rest/v1/navigation/:id/building/root': ({ params }) => buildingsIn(Number(params['id']), new Set([null])),
    'GET /rest/v1/navigation/:id/building/descendant': ({ params }) => buildingsIn(Number(params['id'])),
    ...contents('/rest/v1/navigation/:id', store, ({ params }) => spaces(buildingsIn(Number(params['id'])))),

    ...resource('/rest/v1/navigationfolder', folders),
    'GET /rest/v1/navigationfolder/info': () =>
      folderPlaces.all().map(({ id, folderId, navigationId }) => ({
        ...folders.get(folderId),
        navigationId,
        navigationName: navigations.get(navigationId)?.name,
        navigationNavigationFolderId: id,
      })),
    'GET /rest/v1/navigationfolder/:id/info': call => {
      const { id, below } = folderOf(call)
      return { ...folders.get(id), ...areaInfo(store, spaces(below())) }
    },
    'GET /rest/v1/navigationfolder/:id/child': call => {
      const { id, navigationId } = folderOf(call)
      return childFolders(navigationId, id)
    },
    'GET /rest/v1/navigationfolder/:id/parent': call => {
      const parent = folderOf(call).path[1]
      return parent && 'treeLevel' in parent ? parent : null
    },
    'GET /rest/v1/navigationfolder/:id/node/parent': call => folderOf(call).path[1],
    'GET /rest/v1/navigationfolder/:id/building': call => {
      const { id, navigationId } = folderOf(call)
      return buildingsIn(navigationId, new Set([id]))
    },
    'GET /rest/v1/navigationfolder/:id/building/descendant': call => folderOf(call).below(),
    'GET /rest/v1/navigationfolder/:id/ascendant': call => withoutSelf(folderOf(call).path, call),
    'GET /rest/v1/navigationfolder/:id/ascendant/info': call => withoutSelf(folderOf(call).path, call),
    'GET /rest/v1/navigationfolder/:id/node/ascendant': call => withoutSelf(folderOf(call).path, call),
    ...contents('/rest/v1/navigationfolder/:id', store, call => spaces(folderOf(call).below())),

    ...resource('/rest/v1/building', buildings, list =>
      list.map(building => ({ ...building, ...areaInfo(store, spaces([building])) })),
    ),
    'GET /rest/v1/building/:id/floor': ({ params }) => floorsOf([buildings.find(params['id'])]),
    'GET /rest/v1/building/:id/node/parent': call => ({
      value: abovePathOf(buildings.find(call.params['id']), call)[1] ?? null,
    }),
    'GET /rest/v1/building/:id/node/ascendant': call =>
      withoutSelf(abovePathOf(buildings.find(call.params['id']), call), call),
    'GET /rest/v1/building/:id/node/ascendant/info': call =>
      withoutSelf(abovePathOf(buildings.find(call.params['id']), call), call),
    ...contents('/rest/v1/building/:id', store, ({ params }) => spaces([buildings.find(params['id'])])),

    ...resource('/rest/v1/floor', floors, (list, { query }) => floorInfos(store, list, query)),
    'GET /rest/v1/floor/:id/building': ({ params }) => buildings.get(floors.find(params['id']).buildingId),
    'GET /rest/v1/floor/:id/building/info': ({ params }) => buildings.get(floors.find(params['id']).buildingId),
    'GET /rest/v1/floor/:id/node/ascendant': call => {
      const floor = floors.find(call.params['id'])
      return withoutSelf([floor, ...abovePathOf(buildings.get(floor.buildingId)!, call)], call)
    },
    ...contents('/rest/v1/floor/:id', store, ({ params }) => workspacesOn(store, [floors.find(params['id'])])),
  }
}

/** The people and the things within a part of the organisation. */
function contents(path: string, store: Store, workspacesOf: (call: Call) => Workspace[]): Routes {
  return {
    [`GET ${path}/person/placed`]: call => personsIn(store, workspacesOf(call)),
    [`GET ${path}/workspace/component/info`]: call =>
      componentInfos(store, componentsIn(store, workspacesOf(call)), call.query),
  }
}
