/** Nodes that stand below many sections in the same form. */
import { buildSettings } from '../../platform/buildSettings.ts'
import {
  adding,
  address,
  answers,
  body,
  type bodyId,
  type bodyIds,
  changes,
  form,
  member,
  pathTo,
  post,
  put,
  query,
  read,
  type Section,
  sending,
  since,
  takesLong,
} from '../declare.ts'
import type { Comment, DocumentFile, Errand, GalleryImageFile, Person } from '../records.ts'

/** The rows of a list screen. */
export const uiListData = { path: '/uilistdata', get: read() } satisfies Section

export const infos = { path: '/info', get: read() } satisfies Section

/** Infos that also come as the rows of a list screen. */
export const listedInfos = { ...infos, uiListData } satisfies Section

export const attributes = {
  attribute: {
    path: '/attribute/{attributeType}',
    uri: pathTo('[/{attributeName?}]'),
    get: read('[/{attributeName?}]', query),
    add: post(body),
  },
  attributes: { path: '/attribute/{attributeType}', get: read(), names: { path: '/name', get: read() } },
} satisfies Section

export const documentFiles = {
  documentFiles: { path: '/documentfile', get: read<DocumentFile[]>(), uiListData },
  documentFile: { path: '/documentfile', upload: post(form) },
} satisfies Section

/** The values that an entity holds for its properties. */
export const propertyValues = {
  propertyCategory: {
    path: '/propertycategory/{propertyCategoryId}',
    properties: { path: '/property', outputValues: { path: '/outputvalue', get: read() } },
  },
  property: {
    path: '/property/{propertyId}',
    inputValue: { path: '/inputvalue', get: read(), set: post(member('value')) },
  },
} satisfies Section

export const placements = {
  persons: { path: '/person', placed: { path: '/placed', get: read<Person[]>() } },
  placedPersons: { path: '/placedperson', get: read(), uiListData },
  placedOrganisations: { path: '/placedorganisation', get: read(), uiListData },
} satisfies Section

/** The graph model from which the building scene is built, as edited and as published. */
export const graphModels = {
  gModel: since('1.34', { path: '/gmodel', get: read() }),
  published: since('1.34', { path: '/published', gModel: { path: '/gmodel', get: read() } }),
} satisfies Section

/** The address under which a browser loads a file by itself; it names the app and carries no token. */
export const namingApp = adding('tdAppId', () => buildSettings.applicationId)
export const addressOf = address(namingApp)

/** A file's content: text with one character per byte up to framework 2.1, a data address from 2.2 on. */
export const readFile = changes({
  '1.7': { ...read<string>(), answer: 'bytes' },
  '2.2': { ...read<string>(), answer: 'dataUrl' },
})

/** Tells the server who asks for a template. */
export const origin = adding('origin', () => 'TandrelWeb')

/** Creates an errand whose creator is the entity above; the query may bring reference data for its fields. */
export const createdErrands = since('2.0', {
  path: '/errand',
  newDefault: post('/newdefault', 'typeId', query, answers<Errand>()),
})

/** What hangs on an entity as comments; the comment box takes the node as it is. */
export const comments = {
  path: '/comment',
  get: read<Comment[]>(),
  newDefault: { path: '/newdefault', get: post(body) },
} satisfies Section

export const galleryImages = {
  galleryImageFiles: { path: '/galleryimagefile', get: read<GalleryImageFile[]>(), uiListData },
  galleryImageFile: { path: '/galleryimagefile', upload: post(form) },
} satisfies Section

/** Entities that stand in an order of their own. */
export const movable = { moveUp: put('/moveup'), moveDown: put('/movedown') } satisfies Section

export const copy = takesLong(post('/copy', 'namePrefix', sending(true)))

/** What an entity refers to: read it, or set it by the other's id, or by the ids of all. */
export const reference = <const Path extends `/${string}`>(path: Path) => ({
  path,
  get: read(),
  set: put(body as typeof bodyId | typeof bodyIds),
})
