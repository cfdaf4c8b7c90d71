/** Operations on components (furniture and equipment), their types, and attributes of records. */
import {
  buildPath,
  byVersion,
  formDataBody,
  httpDelete,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  jsonBody,
  noBody,
  noQuery,
  type Resource,
  since,
  toVorhold,
  withLongTimeout,
} from '../declare.ts'
import type { Component, ComponentInfo, Organisation, Person } from '../records.ts'
import { fileUrl, httpGetFile } from './shared.ts'

export const component = {
  path: '/rest/v1/component/{componentId}',
  get: byVersion({ '1.7': toVorhold(httpGet<Component>()), '2.2': httpGet<Component>() }),
  uid: { path: '/rest/v1/component/uid/{componentUid}', get: httpGet<Component>() },
  info: { path: '/info', get: httpGet<ComponentInfo>() },
  persons: since('1.17', { path: '/person', get: httpGet<Person[]>() }),
  organisations: since('1.17', { path: '/organisation', get: httpGet<Organisation[]>() }),
} satisfies Resource

export const components = {
  path: '/rest/v1/component',
  get: byVersion({ '1.7': toVorhold(httpGet<Component[]>()), '2.2': httpGet<Component[]>() }),
  infos: { path: '/info', get: httpGet<ComponentInfo[]>() },
} satisfies Resource

export const attribute = {
  path: '/rest/v1/attribute/{attributeType}/{attributeId}',
  blankURI: buildPath('/rest/v1/attribute/{attributeType}'),
  blank: httpGet('/rest/v1/attribute/{attributeType}', noQuery),
  get: httpGet(),
  update: httpPut(jsonBody),
  del: httpDelete(noBody),
} satisfies Resource

export const componentTypeModel3D = since('1.21', {
  path: '/rest/v1/componenttypemodel3d/{componentTypeModel3DId}',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(noBody),
  uploadModelFile: withLongTimeout(httpPost('/modelfile', formDataBody)),
  modelFileData: { path: '/modelfiledata', fullUri: fileUrl },
})

export const componentTypeIcon = since('1.23', {
  path: '/rest/v1/componenttypeicon/{componentTypeIconId}',
  get: httpGet(),
  update: httpPutRecord(),
  fileData: { path: '/filedata', fullUri: fileUrl, get: httpGetFile },
})
