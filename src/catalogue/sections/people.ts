/** Persons, organisations, the data server's users, and the documents that they and others own. */
import { changes, put, query, read, record, remove, type Section, save, since } from '../declare.ts'
import type { Component, DocumentFile, GalleryImageFile, Organisation, Person, Workspace } from '../records.ts'
import { addressOf, attributes, documentFiles, infos, listedInfos, readFile } from './shared.ts'

export const organisation = {
  path: '/rest/v1/organisation/{organisationId}',
  get: read<Organisation>(),
  update: save<Organisation>(),
  /** Answers no record for a root. */
  parent: { path: '/parent', get: read<Organisation | undefined>() },
  children: { path: '/child', get: read<Organisation[]>() },
  ascendants: { path: '/ascendant', get: read<Organisation[]>() },
  persons: { path: '/person', get: read<Person[]>() },
  workspaces: {
    path: '/workspace',
    owning: { path: '/owning', get: read<Workspace[]>(), infos: listedInfos },
    placedIn: { path: '/placedin', get: read<Workspace[]>(), infos: listedInfos },
  },
  ...attributes,
  ...documentFiles,
  uid: { path: '/rest/v1/organisation/uid/{organisationUid}', get: read<Organisation>() },
} satisfies Section

export const organisations = {
  path: '/rest/v1/organisation',
  get: read<Organisation[]>(),
  roots: {
    path: '/root',
    get: read<Organisation[]>(),
    newDefault: { path: '/newdefault', get: read('uniqueIdPrefix', 'code', 'name') },
  },
} satisfies Section

export const placedOrganisations = {
  path: '/rest/v1/organisation/placed',
  get: read<Organisation[]>(),
} satisfies Section

export const person = {
  path: '/rest/v1/person/{personId}',
  get: read<Person>(),
  update: save<Person>(),
  /** Answers no record for a person who belongs to none. */
  organisation: { path: '/organisation', get: read<Organisation | undefined>() },
  placedIn: { path: '/placedin', workspaces: { path: '/workspace', get: read<Workspace[]>(), infos: listedInfos } },
  component: since('1.17', { path: '/component', get: read<Component[]>() }),
  ...attributes,
  floor: { path: '/floor/{floorId}', workspaces: { path: '/workspace', get: read<Workspace[]>() } },
  floors: { path: '/floor', infos },
  ...documentFiles,
  uid: { path: '/rest/v1/person/uid/{personUid}', get: read<Person>() },
} satisfies Section

export const persons = { path: '/rest/v1/person', get: read<Person[]>() } satisfies Section

export const placedPersons = { path: '/rest/v1/person/placed', get: read<Person[]>() } satisfies Section

export const user = { path: '/rest/v1/user', current: { path: '/current', get: read() } } satisfies Section

export const users = { path: '/rest/v1/user', get: read() } satisfies Section

export const documentFile = {
  path: '/rest/v1/documentfile[/{documentFileId}]',
  get: read<DocumentFile>(),
  update: changes({ '1.7': save<DocumentFile>(), '1.32': put(record, query), '1.33': save<DocumentFile>() }),
  del: remove(),
  data: { path: '/data', fullUri: addressOf, get: since('1.32', readFile) },
  galleryImageFile: since('2.2', { path: '/galleryimagefile', get: read<GalleryImageFile>() }),
} satisfies Section
