/** Navigations, the named trees of folders and buildings, and their folders. */
import {
  answers,
  body,
  bodyId,
  changes,
  id,
  post,
  put,
  query,
  read,
  remove,
  type Section,
  save,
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
import { documentFiles, origin, placements, propertyValues } from './shared.ts'

export const navigation = {
  path: '/rest/v1/navigation(/{navigationId})',
  get: read<Navigation>(),
  update: save<Navigation>(),
  del: remove(),
  byName: { path: '/rest/v1/navigation/name/{name}', get: read<Navigation>() },
  info: { path: '/info', get: read<AreaInfo>() },
  newDefault: { path: '/rest/v1/navigation/newdefault', get: read('namePrefix', origin) },
  primary: { path: '/rest/v1/navigation/primary', get: read<Navigation>() },
  folders: {
    path: '/folder',
    roots: {
      path: '/root',
      get: read<NavigationFolder[]>(),
      newDefault: { path: '/newdefault', get: read('namePrefix') },
    },
  },
  building: {
    path: '/building/{buildingId}',
    remove: remove(),
    navigationFolders: { path: '/navigationfolder', ascendants: { path: '/ascendant', get: read<NavigationNode[]>() } },
  },
  buildings: {
    path: '/building',
    roots: { path: '/root', get: read<Building[]>(), add: post(bodyId) },
    descendants: { path: '/descendant', get: read<Building[]>() },
    notIncluded: { path: '/notincluded', get: read<Building[]>() },
  },
  persons: placements.persons,
  uid: { path: '/rest/v1/navigation/uid/{navigationUid}', get: read<Navigation>() },
} satisfies Section

export const navigations = { path: '/rest/v1/navigation', get: read<Navigation[]>() } satisfies Section

/** Reads a folder as the tree of one navigation shows it: the navigation's id travels in the query. From 1.17 on. */
const readWithin = <Result>() =>
  changes({ '1.7': read<Result>(), '1.17': read('navigationId', query, answers<Result>()) })

export const navigationFolder = {
  path: '/rest/v1/navigationfolder(/{navigationFolderId})',
  get: read<NavigationFolder>(),
  update: save<NavigationFolder>(),
  del: remove(),
  move: put('/move', body),
  info: { path: '/info', get: readWithin<AreaInfo>() },
  children: {
    path: '/child',
    get: changes({
      '1.7': read<NavigationFolder[]>(),
      // The navigation's id comes first here, unlike in its siblings.
      '1.17': read('navigationId', id, query, answers<NavigationFolder[]>()),
    }),
    newDefault: { path: '/newdefault', get: read('namePrefix') },
  },
  ascendants: since('1.17', {
    path: '/ascendant',
    get: read('navigationId', query, answers<NavigationNode[]>()),
    infos: { path: '/info', get: read<NavigationNode[]>() },
  }),
  /** Answers no record for a folder at the top of its navigation. */
  parent: { path: '/parent', get: readWithin<NavigationFolder | undefined>() },
  nodes: changes({
    '1.7': {
      path: '/node',
      ascendants: { path: '/ascendant', get: read<NavigationNode[]>() },
      parent: { path: '/parent', get: read<NavigationNode>() },
    },
    '1.17': undefined,
  }),
  buildings: {
    path: '/building',
    get: read<Building[]>(),
    add: post(bodyId),
    descendants: changes({ '1.7': { path: '/descendant', get: read<Building[]>() }, '1.17': undefined }),
  },
  persons: { path: '/person', placed: { path: '/placed', get: readWithin<Person[]>() } },
  ...propertyValues,
  ...documentFiles,
} satisfies Section

export const navigationFolders = {
  path: '/rest/v1/navigationfolder',
  get: read<NavigationFolder[]>(),
  infos: since('1.17', { path: '/info', get: read<NavigationFolderInfo[]>() }),
} satisfies Section
