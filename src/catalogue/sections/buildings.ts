/** Operations on buildings: their floors and workspaces, their position on the map, their leases and properties. */
import {
  buildPath,
  httpDelete,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  jsonBody,
  query,
  queryParameter,
  type Resource,
  since,
} from '../declare.ts'
import type { AreaInfo, Building, ComponentInfo, Floor, NavigationNode, ParentNodeResponse } from '../records.ts'
import {
  attributeOperations,
  documentFiles,
  fileUrl,
  graphModels,
  infosWithListData,
  originParameter,
  placements,
  propertyValues,
} from './shared.ts'

export const building = {
  path: '/rest/v1/building(/{buildingId})',
  get: httpGet<Building>(),
  update: httpPutRecord<Building>(),
  del: httpDelete(),
  ...graphModels,
  newDefault: { path: '/rest/v1/building/newdefault', get: httpGet(queryParameter('namePrefix'), originParameter) },
  floors: {
    path: '/floor',
    get: httpGet<Floor[]>(),
    newDefault: { path: '/newdefault', get: httpGet(queryParameter('namePrefix')) },
    infos: infosWithListData,
  },
  workspaces: {
    path: '/workspace',
    infos: infosWithListData,
    components: { path: '/component', infos: { path: '/info', get: httpGet<ComponentInfo[]>() } },
  },
  info: { path: '/info', get: httpGet<AreaInfo>() },
  nodes: {
    path: '/node',
    ascendants: {
      path: '/ascendant',
      get: httpGet<NavigationNode[]>(),
      infos: since('1.17', { path: '/info', get: httpGet<NavigationNode[]>() }),
    },
    parent: { path: '/parent', get: httpGet<ParentNodeResponse>() },
  },
  ...placements,
  ...attributeOperations,
  geoLocation: {
    path: '/geolocation',
    update: httpPut(jsonBody),
    /** The server looks up the position of the building's address. */
    updateFromAddress: httpPut('/address'),
    world: { path: '/world', get: httpGet() },
  },
  leaseObjects: { path: '/leaseobject', get: httpGet() },
  leases: { path: '/lease', infos: infosWithListData },
  ...propertyValues,
  property: {
    ...propertyValues.property,
    outputValue: { path: '/outputvalue', excel: { path: '/excel', fullUri: fileUrl } },
  },
  ...documentFiles,
  uid: { path: '/rest/v1/building/uid/{buildingUid}', get: httpGet<Building>() },
} satisfies Resource

export const buildings = {
  path: '/rest/v1/building',
  get: httpGet<Building[]>(),
  infos: { ...infosWithListData, charts: { path: '/chart', uri: buildPath(query), get: httpPost(jsonBody, query) } },
  geoLocations: { path: '/geolocation', get: httpGet() },
} satisfies Resource
