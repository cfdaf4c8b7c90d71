/** Resources and operations that several sections have in common. */
import { buildSettings } from '../../platform/buildSettings.ts'
import {
  buildFullUrl,
  buildPath,
  byVersion,
  fixedBody,
  fixedQueryParameter,
  formDataBody,
  httpGet,
  httpPost,
  httpPut,
  type idBody,
  type idListBody,
  jsonBody,
  jsonBodyField,
  query,
  queryParameter,
  type Resource,
  returns,
  since,
  withLongTimeout,
} from '../declare.ts'
import type { Comment, DocumentFile, Errand, GalleryImageFile, Person } from '../records.ts'

/** Records with the fields that screens with lists need. */
export const uiListData = { path: '/uilistdata', get: httpGet() } satisfies Resource

export const infos = { path: '/info', get: httpGet() } satisfies Resource

export const infosWithListData = { ...infos, uiListData } satisfies Resource

export const attributeOperations = {
  attribute: {
    path: '/attribute/{attributeType}',
    uri: buildPath('[/{attributeName?}]'),
    get: httpGet('[/{attributeName?}]', query),
    add: httpPost(jsonBody),
  },
  attributes: { path: '/attribute/{attributeType}', get: httpGet(), names: { path: '/name', get: httpGet() } },
} satisfies Resource

export const documentFiles = {
  documentFiles: { path: '/documentfile', get: httpGet<DocumentFile[]>(), uiListData },
  documentFile: { path: '/documentfile', upload: httpPost(formDataBody) },
} satisfies Resource

/** The values of a record's properties: of all properties in a category, or of a single property. */
export const propertyValues = {
  propertyCategory: {
    path: '/propertycategory/{propertyCategoryId}',
    properties: { path: '/property', outputValues: { path: '/outputvalue', get: httpGet() } },
  },
  property: {
    path: '/property/{propertyId}',
    inputValue: { path: '/inputvalue', get: httpGet(), set: httpPost(jsonBodyField('value')) },
  },
} satisfies Resource

/** The persons and organisations that have their place in a building, on a floor or in a workspace. */
export const placements = {
  persons: { path: '/person', placed: { path: '/placed', get: httpGet<Person[]>() } },
  placedPersons: { path: '/placedperson', get: httpGet(), uiListData },
  placedOrganisations: { path: '/placedorganisation', get: httpGet(), uiListData },
} satisfies Resource

/** The 3D model of a building or floor. `published` contains the published version of the model. */
export const graphModels = {
  gModel: since('1.34', { path: '/gmodel', get: httpGet() }),
  published: since('1.34', { path: '/published', gModel: { path: '/gmodel', get: httpGet() } }),
} satisfies Resource

/** The app's id as a query parameter, for URLs that the browser opens itself: such requests lack the app's headers. */
export const appIdParameter = fixedQueryParameter('tdAppId', () => buildSettings.applicationId)

export const fileUrl = buildFullUrl(appIdParameter)

/** Downloads a file as a data URL or, before framework 2.2, as text with one character for each byte. */
export const httpGetFile = byVersion({
  '1.7': { ...httpGet<string>(), responseFormat: 'bytes' },
  '2.2': { ...httpGet<string>(), responseFormat: 'dataUrl' },
})

/** The name of the app that requests a new record. */
export const originParameter = fixedQueryParameter('origin', () => 'TandrelWeb')

/**
 * Creates an errand that belongs to another record, such as a survey. The query can contain reference data, with which
 * the server fills the errand's fields.
 */
export const errandCreation = since('2.0', {
  path: '/errand',
  newDefault: httpPost('/newdefault', queryParameter('typeId'), query, returns<Errand>()),
})

/** The comments on a record. The component `commentBox` expects these operations. */
export const comments = {
  path: '/comment',
  get: httpGet<Comment[]>(),
  newDefault: { path: '/newdefault', get: httpPost(jsonBody) },
} satisfies Resource

export const galleryImages = {
  galleryImageFiles: { path: '/galleryimagefile', get: httpGet<GalleryImageFile[]>(), uiListData },
  galleryImageFile: { path: '/galleryimagefile', upload: httpPost(formDataBody) },
} satisfies Resource

/** Moves a record up or down in its list. */
export const moveOperations = { moveUp: httpPut('/moveup'), moveDown: httpPut('/movedown') } satisfies Resource

export const copyOperation = withLongTimeout(httpPost('/copy', queryParameter('namePrefix'), fixedBody(true)))

/** Declares a reference to other records. To set it, pass an id or a list of ids. */
export function declareReference<const Path extends `/${string}`>(path: Path) {
  return { path, get: httpGet(), set: httpPut(jsonBody as typeof idBody | typeof idListBody) }
}
