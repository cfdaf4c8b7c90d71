/** Operations on navigations and their folders. A navigation is a tree of folders and buildings. */
import {
  byVersion,
  httpDelete,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  idBody,
  jsonBody,
  pathId,
  query,
  queryParameter,
  type Resource,
  returns,
  since,
} from '../declare.ts'
import type {
  AreaInfo,
  Building,
  Navigation,
  NavigationFolder,
  NavigationFolderInfo,
  NavigationNode,
  Person,
} from '../records.ts'
import { documentFiles, originParameter, placements, propertyValues } from './shared.ts'

/**
 * Lookups by name or uid, the primary navigation and the defaults for a new one have full paths,
 * because they don't start from a navigation id. Removing a building needs both ids, as in
 * `/rest/v1/navigation/4/building/9`, whereas adding one at the top sends the building's id in the
 * body to `/building/root`. Only the `persons` part of the shared placements is taken over, not
 * the whole set.
 */
export const navigation = {
  path: '/rest/v1/navigation(/{navigationId})',
  get: httpGet<Navigation>(),
  update: httpPutRecord<Navigation>(),
  del: httpDelete(),
  byName: { path: '/rest/v1/navigation/name/{name}', get: httpGet<Navigation>() },
  info: { path: '/info', get: httpGet<AreaInfo>() },
  newDefault: { path: '/rest/v1/navigation/newdefault', get: httpGet(queryParameter('namePrefix'), originParameter) },
  primary: { path: '/rest/v1/navigation/primary', get: httpGet<Navigation>() },
  folders: {
    path: '/folder',
    roots: {
      path: '/root',
      get: httpGet<NavigationFolder[]>(),
      newDefault: { path: '/newdefault', get: httpGet(queryParameter('namePrefix')) },
    },
  },
  building: {
    path: '/building/{buildingId}',
    remove: httpDelete(),
    navigationFolders: {
      path: '/navigationfolder',
      ascendants: { path: '/ascendant', get: httpGet<NavigationNode[]>() },
    },
  },
  buildings: {
    path: '/building',
    roots: { path: '/root', get: httpGet<Building[]>(), add: httpPost(idBody) },
    descendants: { path: '/descendant', get: httpGet<Building[]>() },
    notIncluded: { path: '/notincluded', get: httpGet<Building[]>() },
  },
  persons: placements.persons,
  uid: { path: '/rest/v1/navigation/uid/{navigationUid}', get: httpGet<Navigation>() },
} satisfies Resource

export const navigations = { path: '/rest/v1/navigation', get: httpGet<Navigation[]>() } satisfies Resource

/**
 * Declares an operation that reads data of a folder. Since framework 1.17, callers also pass the id of the navigation,
 * because a folder can be in several navigations.
 */
function httpGetInNavigation<Response>() {
  // The folder's id stays the first argument in both forms; from 1.17 the navigation's id follows
  // it as a query parameter. `Response` is passed to both branches so that the result type doesn't
  // depend on the version. Inside this function the name hides the global fetch type `Response`.
  return byVersion({
    '1.7': httpGet<Response>(),
    '1.17': httpGet(queryParameter('navigationId'), query, returns<Response>()),
  })
}

/**
 * Version 1.17 is the turning point. The ascendants move from `nodes` to `ascendants`, and `nodes`
 * and `buildings.descendants` disappear. `children.get` can't use `httpGetInNavigation`, because
 * its arguments are in the opposite order: for folder 8 in navigation 3, callers pass 8 up to
 * 1.16, but 3 and then 8 from 1.17. Swapping them would ask for the wrong folder without a type
 * error if both ids have the same type. `ascendants.infos` takes no navigation id, although
 * `ascendants.get` does.
 */
export const navigationFolder = {
  path: '/rest/v1/navigationfolder(/{navigationFolderId})',
  get: httpGet<NavigationFolder>(),
  update: httpPutRecord<NavigationFolder>(),
  del: httpDelete(),
  move: httpPut('/move', jsonBody),
  info: { path: '/info', get: httpGetInNavigation<AreaInfo>() },
  children: {
    path: '/child',
    get: byVersion({
      '1.7': httpGet<NavigationFolder[]>(),
      // Unlike in other operations, the first argument is the navigation's id, and the second one the folder's id.
      '1.17': httpGet(queryParameter('navigationId'), pathId, query, returns<NavigationFolder[]>()),
    }),
    newDefault: { path: '/newdefault', get: httpGet(queryParameter('namePrefix')) },
  },
  ascendants: since('1.17', {
    path: '/ascendant',
    get: httpGet(queryParameter('navigationId'), query, returns<NavigationNode[]>()),
    infos: { path: '/info', get: httpGet<NavigationNode[]>() },
  }),
  /** The response is empty if the folder is at the top of its navigation. */
  parent: { path: '/parent', get: httpGetInNavigation<NavigationFolder | undefined>() },
  nodes: byVersion({
    '1.7': {
      path: '/node',
      ascendants: { path: '/ascendant', get: httpGet<NavigationNode[]>() },
      parent: { path: '/parent', get: httpGet<NavigationNode>() },
    },
    '1.17': undefined,
  }),
  buildings: {
    path: '/building',
    get: httpGet<Building[]>(),
    add: httpPost(idBody),
    descendants: byVersion({ '1.7': { path: '/descendant', get: httpGet<Building[]>() }, '1.17': undefined }),
  },
  persons: { path: '/person', placed: { path: '/placed', get: httpGetInNavigation<Person[]>() } },
  ...propertyValues,
  ...documentFiles,
} satisfies Resource

/**
 * The list itself has no version limit here; only `infos` needs 1.17.
 */
export const navigationFolders = {
  path: '/rest/v1/navigationfolder',
  get: httpGet<NavigationFolder[]>(),
  infos: since('1.17', { path: '/info', get: httpGet<NavigationFolderInfo[]>() }),
} satisfies Resource
