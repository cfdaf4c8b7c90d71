/** Buildings, one by one and all together. */
import { body, pathTo, post, put, query, read, remove, type Section, save, since } from '../declare.ts'
import type { AreaInfo, Building, ComponentInfo, Floor, NavigationNode, ParentNodeResponse } from '../records.ts'
import {
  addressOf,
  attributes,
  documentFiles,
  graphModels,
  listedInfos,
  origin,
  placements,
  propertyValues,
} from './shared.ts'

export const building = {
  path: '/rest/v1/building(/{buildingId})',
  get: read<Building>(),
  update: save<Building>(),
  del: remove(),
  ...graphModels,
  newDefault: { path: '/rest/v1/building/newdefault', get: read('namePrefix', origin) },
  floors: {
    path: '/floor',
    get: read<Floor[]>(),
    newDefault: { path: '/newdefault', get: read('namePrefix') },
    infos: listedInfos,
  },
  workspaces: {
    path: '/workspace',
    infos: listedInfos,
    components: { path: '/component', infos: { path: '/info', get: read<ComponentInfo[]>() } },
  },
  info: { path: '/info', get: read<AreaInfo>() },
  nodes: {
    path: '/node',
    ascendants: {
      path: '/ascendant',
      get: read<NavigationNode[]>(),
      infos: since('1.17', { path: '/info', get: read<NavigationNode[]>() }),
    },
    parent: { path: '/parent', get: read<ParentNodeResponse>() },
  },
  ...placements,
  ...attributes,
  geoLocation: {
    path: '/geolocation',
    update: put(body),
    /** The server finds the place by the building's address. */
    updateFromAddress: put('/address'),
    world: { path: '/world', get: read() },
  },
  leaseObjects: { path: '/leaseobject', get: read() },
  leases: { path: '/lease', infos: listedInfos },
  ...propertyValues,
  property: {
    ...propertyValues.property,
    outputValue: { path: '/outputvalue', excel: { path: '/excel', fullUri: addressOf } },
  },
  ...documentFiles,
  uid: { path: '/rest/v1/building/uid/{buildingUid}', get: read<Building>() },
} satisfies Section

export const buildings = {
  path: '/rest/v1/building',
  get: read<Building[]>(),
  infos: { ...listedInfos, charts: { path: '/chart', uri: pathTo(query), get: post(body, query) } },
  geoLocations: { path: '/geolocation', get: read() },
} satisfies Section
