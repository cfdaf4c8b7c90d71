/** Components, that is furniture, equipment and other assets, with their types, and attributes by their own id. */
import {
  body,
  changes,
  form,
  fromVorhold,
  nothing,
  pathTo,
  post,
  put,
  read,
  remove,
  type Section,
  save,
  since,
  takesLong,
} from '../declare.ts'
import type { Component, ComponentInfo, Organisation, Person } from '../records.ts'
import { addressOf, readFile } from './shared.ts'

export const component = {
  path: '/rest/v1/component/{componentId}',
  get: changes({ '1.7': fromVorhold(read<Component>()), '2.2': read<Component>() }),
  uid: { path: '/rest/v1/component/uid/{componentUid}', get: read<Component>() },
  info: { path: '/info', get: read<ComponentInfo>() },
  persons: since('1.17', { path: '/person', get: read<Person[]>() }),
  organisations: since('1.17', { path: '/organisation', get: read<Organisation[]>() }),
} satisfies Section

export const components = {
  path: '/rest/v1/component',
  get: changes({ '1.7': fromVorhold(read<Component[]>()), '2.2': read<Component[]>() }),
  infos: { path: '/info', get: read<ComponentInfo[]>() },
} satisfies Section

export const attribute = {
  path: '/rest/v1/attribute/{attributeType}/{attributeId}',
  blankURI: pathTo('/rest/v1/attribute/{attributeType}'),
  blank: read('/rest/v1/attribute/{attributeType}', nothing),
  get: read(),
  update: put(body),
  del: remove(nothing),
} satisfies Section

export const componentTypeModel3D = since('1.21', {
  path: '/rest/v1/componenttypemodel3d/{componentTypeModel3DId}',
  get: read(),
  update: save(),
  del: remove(nothing),
  uploadModelFile: takesLong(post('/modelfile', form)),
  modelFileData: { path: '/modelfiledata', fullUri: addressOf },
})

export const componentTypeIcon = since('1.23', {
  path: '/rest/v1/componenttypeicon/{componentTypeIconId}',
  get: read(),
  update: save(),
  fileData: { path: '/filedata', fullUri: addressOf, get: readFile },
})
