/** Navigations, folders, buildings and floors: what they are, what hangs below them and what lies above. */
import type { Call, Routes } from '../http/call.ts'
import type { Building, Floor, Workspace } from '../organisation/records.ts'
import { resource } from '../tables/resource.ts'
import { floorInfos } from './floorInfos.ts'
import { areaInfo, componentInfos, componentsIn, personsIn, workspacesOn } from './infos.ts'
import { kpiValues } from './kpis.ts'
import type { Store } from './store.ts'
import { folderBranch, folderPath, type Node, navigationIn, pathAbove, placesIn } from './tree.ts'

/** A list that begins with the item itself, which the query may ask to leave out. */
export function ascendants(path: readonly unknown[], { query }: Call) {
  // The path has to start with the item itself, since the first entry is what gets cut off. Only
  // the exact text "true" keeps it; without the parameter, floor, building, navigation becomes
  // building, navigation.
  return query.get('includeSelf') === 'true' ? path : path.slice(1)
}

/** The people and the things within a part of the organisation. */
function contents(path: string, store: Store, workspacesOf: (call: Call) => Workspace[]): Routes {
  // The caller decides through workspacesOf which workspaces belong to the path, so the same three
  // routes serve navigations, folders, buildings and floors.
  return {
    [`GET ${path}/person/placed`]: call => personsIn(store, workspacesOf(call)),
    [`GET ${path}/kpi`]: call => kpiValues(store, workspacesOf(call)),
    [`GET ${path}/workspace/component/info`]: call =>
      componentInfos(store, componentsIn(store, workspacesOf(call)), call.query),
  }
}

/**
 * Without folders, the buildings of the whole navigation are returned. A set limits them to places
 * directly in those folders, and null in the set selects the buildings directly below the
 * navigation. Places whose building isn't found are left out, and a building with two matching
 * places is listed twice.
 */
function buildingsIn(store: Store, navigationId: number, folders?: ReadonlySet<number | null>) {
  return placesIn(store, store.buildingPlaces)
    .filter(place => place.navigationId === navigationId && (!folders || folders.has(place.folderId)))
    .flatMap(place => store.buildings.get(place.buildingId) ?? [])
}

/**
 * Goes one level down, and a parentId of null gives the top folders. The first entry of folderPath
 * is used as the folder itself, so that path must not be empty for a place from this list.
 */
function foldersIn(store: Store, navigationId: number, parentId: number | null): Node[] {
  return placesIn(store, store.folderPlaces)
    .filter(place => place.navigationId === navigationId && place.parentId === parentId)
    .map(place => folderPath(store, place.folderId, navigationId)[0]!)
}

function floorsOf({ floors }: Store, buildings: readonly Building[]): Floor[] {
  // The set absorbs repeated buildings: ids 5, 5 and 8 become 5 and 8, and a floor is still listed
  // once. The result has the order of the floors table, not of the buildings.
  const ids = new Set(buildings.map(({ id }) => id))
  return floors.all().filter(({ buildingId }) => ids.has(buildingId))
}

function workspacesOf(store: Store, buildings: readonly Building[]) {
  return workspacesOn(store, floorsOf(store, buildings))
}

export function navigationRoutes(store: Store): Routes {
  const { navigations } = store
  const idOf = ({ params }: Call) => navigations.find(params['id']).id
  return {
    ...resource('/rest/v1/navigation', navigations, list =>
      list.map(row => ({ ...row, ...areaInfo(store, workspacesOf(store, buildingsIn(store, row.id))) })),
    ),
    'GET /rest/v1/navigation/primary': () => navigations.find(1),
    'GET /rest/v1/navigation/:id/folder/root': call => foldersIn(store, idOf(call), null),
    'GET /rest/v1/navigation/:id/building/root': call => buildingsIn(store, idOf(call), new Set([null])),
    'GET /rest/v1/navigation/:id/building/descendant': call => buildingsIn(store, idOf(call)),
    ...contents('/rest/v1/navigation/:id', store, call => workspacesOf(store, buildingsIn(store, idOf(call)))),
  }
}

export function folderRoutes(store: Store): Routes {
  const { navigations, folders, folderPlaces } = store

  function seen({ params, query }: Call) {
    const { id } = folders.find(params['id'])
    const path = folderPath(store, id, navigationIn(query))
    // The last entry of the path is taken as the navigation. For folder 12, folder 4 and
    // navigation 2 the id is 2; an empty path gives -1, which must not be the id of a navigation.
    return { id, path, navigationId: path.at(-1)?.id ?? -1 }
  }
  function buildingsBelow(call: Call) {
    const { id, navigationId } = seen(call)
    // Passes on the set from folderBranch, whereas the route for the direct buildings passes a set
    // with just this folder.
    return buildingsIn(store, navigationId, folderBranch(store, id, navigationId))
  }
  const path = '/rest/v1/navigationfolder'
  const ascendantPaths = ['ascendant', 'ascendant/info', 'node/ascendant'].map(end => `GET ${path}/:id/${end}`)
  return {
    ...resource(path, folders),
    // Gives one row per place rather than per folder, so a folder in two navigations appears
    // twice. The row keeps the folder's own id: place 31 of folder 4 yields id 4 and
    // navigationNavigationFolderId 31.
    [`GET ${path}/info`]: () =>
      placesIn(store, folderPlaces).map(({ id, folderId, navigationId }) => ({
        ...folders.find(folderId),
        navigationId,
        navigationName: navigations.find(navigationId).name,
        navigationNavigationFolderId: id,
      })),
    [`GET ${path}/:id/info`]: call => ({
      ...folders.find(call.params['id']),
      ...areaInfo(store, workspacesOf(store, buildingsBelow(call))),
    }),
    [`GET ${path}/:id/child`]: call => {
      const { id, navigationId } = seen(call)
      return foldersIn(store, navigationId, id)
    },
    [`GET ${path}/:id/building`]: call => {
      const { id, navigationId } = seen(call)
      return buildingsIn(store, navigationId, new Set([id]))
    },
    [`GET ${path}/:id/building/descendant`]: buildingsBelow,
    /** The folder above, or nothing where the navigation itself comes next. */
    [`GET ${path}/:id/parent`]: call => {
      // Entry 0 is the folder itself, so entry 1 is what contains it. The treeLevel property tells
      // folders from navigations, so the path must carry it on folders alone.
      const parent = seen(call).path[1]
      return parent && 'treeLevel' in parent ? parent : null
    },
    // Unlike the parent route, this one also returns the navigation when the folder is at the top.
    [`GET ${path}/:id/node/parent`]: call => seen(call).path[1],
    ...Object.fromEntries(ascendantPaths.map(name => [name, (call: Call) => ascendants(seen(call).path, call)])),
    ...contents(`${path}/:id`, store, call => workspacesOf(store, buildingsBelow(call))),
  }
}

export function buildingRoutes(store: Store): Routes {
  const { buildings, floors } = store
  const buildingOf = ({ params }: Call) => buildings.find(params['id'])
  const floorOf = ({ params }: Call) => floors.find(params['id'])
  // The building has to come first, because the parent route reads entry 1 and ascendants may cut
  // off entry 0.
  const pathOf = (building: Building, { query }: Call) => [
    building,
    ...pathAbove(store, building.id, navigationIn(query)),
  ]
  return {
    ...resource('/rest/v1/building', buildings, list =>
      list.map(row => ({ ...row, ...areaInfo(store, workspacesOf(store, [row])) })),
    ),
    'GET /rest/v1/building/:id/floor': call => floorsOf(store, [buildingOf(call)]),
    'GET /rest/v1/building/:id/node/parent': call => ({ value: pathOf(buildingOf(call), call)[1] ?? null }),
    'GET /rest/v1/building/:id/node/ascendant': call => ascendants(pathOf(buildingOf(call), call), call),
    'GET /rest/v1/building/:id/node/ascendant/info': call => ascendants(pathOf(buildingOf(call), call), call),
    ...contents('/rest/v1/building/:id', store, call => workspacesOf(store, [buildingOf(call)])),

    ...resource('/rest/v1/floor', floors, (list, { query }) => floorInfos(store, list, query)),
    'GET /rest/v1/floor/:id/building': call => buildings.find(floorOf(call).buildingId),
    'GET /rest/v1/floor/:id/building/info': call => buildings.find(floorOf(call).buildingId),
    'GET /rest/v1/floor/:id/node/ascendant': call => {
      const floor = floorOf(call)
      // With the floor in front, it is the floor that ascendants may cut off, and the building
      // stays in the answer.
      return ascendants([floor, ...pathOf(buildings.find(floor.buildingId), call)], call)
    },
    ...contents('/rest/v1/floor/:id', store, call => workspacesOn(store, [floorOf(call)])),
  }
}
