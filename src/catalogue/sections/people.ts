/** Operations on persons, organisations, the users of the data server, and documents. */
import {
  byVersion,
  httpDelete,
  httpGet,
  httpPut,
  httpPutRecord,
  query,
  queryParameter,
  type Resource,
  recordWithId,
  since,
} from '../declare.ts'
import type { Component, DocumentFile, GalleryImageFile, Organisation, Person, Workspace } from '../records.ts'
import { attributeOperations, documentFiles, fileUrl, httpGetFile, infos, infosWithListData } from './shared.ts'

/**
 * `workspaces` can't be read as a whole: callers choose between the workspaces that the
 * organisation owns and those in which it is placed.
 */
export const organisation = {
  path: '/rest/v1/organisation/{organisationId}',
  get: httpGet<Organisation>(),
  update: httpPutRecord<Organisation>(),
  /** The response is empty if the organisation is at the top of its tree. */
  parent: { path: '/parent', get: httpGet<Organisation | undefined>() },
  children: { path: '/child', get: httpGet<Organisation[]>() },
  ascendants: { path: '/ascendant', get: httpGet<Organisation[]>() },
  persons: { path: '/person', get: httpGet<Person[]>() },
  workspaces: {
    path: '/workspace',
    owning: { path: '/owning', get: httpGet<Workspace[]>(), infos: infosWithListData },
    placedIn: { path: '/placedin', get: httpGet<Workspace[]>(), infos: infosWithListData },
  },
  ...attributeOperations,
  ...documentFiles,
  uid: { path: '/rest/v1/organisation/uid/{organisationUid}', get: httpGet<Organisation>() },
} satisfies Resource

/**
 * The defaults belong to `roots`, so they are for an organisation at the top of the tree.
 */
export const organisations = {
  path: '/rest/v1/organisation',
  get: httpGet<Organisation[]>(),
  roots: {
    path: '/root',
    get: httpGet<Organisation[]>(),
    newDefault: {
      path: '/newdefault',
      get: httpGet(queryParameter('uniqueIdPrefix'), queryParameter('code'), queryParameter('name')),
    },
  },
} satisfies Resource

/**
 * A separate resource, because `placed` stands where `organisation` has its id and the result is a
 * list.
 */
export const placedOrganisations = {
  path: '/rest/v1/organisation/placed',
  get: httpGet<Organisation[]>(),
} satisfies Resource

/**
 * `component` returns an array despite its singular name, and needs 1.17. `floors` offers only
 * `infos`, while `floor` takes a floor id and lists the person's workspaces there, as in
 * `/rest/v1/person/6/floor/2/workspace`.
 */
export const person = {
  path: '/rest/v1/person/{personId}',
  get: httpGet<Person>(),
  update: httpPutRecord<Person>(),
  /** The response is empty if the person belongs to no organisation. */
  organisation: { path: '/organisation', get: httpGet<Organisation | undefined>() },
  placedIn: {
    path: '/placedin',
    workspaces: { path: '/workspace', get: httpGet<Workspace[]>(), infos: infosWithListData },
  },
  component: since('1.17', { path: '/component', get: httpGet<Component[]>() }),
  ...attributeOperations,
  floor: { path: '/floor/{floorId}', workspaces: { path: '/workspace', get: httpGet<Workspace[]>() } },
  floors: { path: '/floor', infos },
  ...documentFiles,
  uid: { path: '/rest/v1/person/uid/{personUid}', get: httpGet<Person>() },
} satisfies Resource

export const persons = { path: '/rest/v1/person', get: httpGet<Person[]>() } satisfies Resource

export const placedPersons = { path: '/rest/v1/person/placed', get: httpGet<Person[]>() } satisfies Resource

/**
 * Only the current user can be read here; there is no path with a user id.
 */
export const user = { path: '/rest/v1/user', current: { path: '/current', get: httpGet() } } satisfies Resource

export const users = { path: '/rest/v1/user', get: httpGet() } satisfies Resource

/**
 * Framework 1.32 alone needs a different update, which passes the record with its id and a query.
 * The entry for 1.33 repeats the one for 1.7 on purpose: an entry holds until the next version
 * listed, so without it the special form would also apply to all later frameworks. Reading the
 * data also starts at 1.32, but `fullUri` has no such limit. The gallery image needs 2.2.
 */
export const documentFile = {
  path: '/rest/v1/documentfile[/{documentFileId}]',
  get: httpGet<DocumentFile>(),
  update: byVersion({
    '1.7': httpPutRecord<DocumentFile>(),
    '1.32': httpPut(recordWithId, query),
    '1.33': httpPutRecord<DocumentFile>(),
  }),
  del: httpDelete(),
  data: { path: '/data', fullUri: fileUrl, get: since('1.32', httpGetFile) },
  galleryImageFile: since('2.2', { path: '/galleryimagefile', get: httpGet<GalleryImageFile>() }),
} satisfies Resource
