/** Leases with their parties, costs and conditions, the objects that are let, and the indexes that raise the costs. */
import {
  body,
  bodyId,
  nothing,
  pathTo,
  post,
  put,
  query,
  read,
  remove,
  type Section,
  save,
  sending,
  unused,
} from '../declare.ts'
import { documentFiles, infos, listedInfos, reference, uiListData } from './shared.ts'

const newDefault = { path: '/newdefault', get: read(nothing) } satisfies Section

/** How a lease or a condition is tied to an index. */
const indexes = {
  index: {
    path: '/index',
    assign: put(body),
    info: { path: '/info', get: read() },
    raise: put('/raise', sending(true)),
    last: { path: '/last', del: remove() },
  },
  manualIndex: { path: '/manualindex', get: read() },
  repeatingIndex: { path: '/repeatingindex', get: read() },
  tableIndex: { path: '/tableindex', get: read() },
} satisfies Section

export const lease = {
  path: '/rest/v1/lease[/{leaseId}]',
  blankURI: pathTo('/rest/v1/lease/blank'),
  newDefault: { path: '/rest/v1/lease/newdefault', get: read('namePrefix') },
  get: read(),
  update: save(),
  extend: put('/extend', body, unused),
  geoLocation: { path: '/geolocation', get: read() },
  address: { path: '/address', get: read() },
  type: reference('/type'),
  landlord: reference('/landlord'),
  tenant: reference('/tenant'),
  boundObject: {
    path: '/boundobject',
    get: read(),
    building: { path: '/building', set: put(bodyId) },
    leaseObject: { path: '/leaseobject', set: put(bodyId) },
  },
  purposes: reference('/purpose'),
  costModel: reference('/costmodel'),
  costDefinitions: { path: '/costdefinition', get: read() },
  costs: { path: '/cost', get: read() },
  ...indexes,
  costInfo: { path: '/costinfo', get: read() },
  ...documentFiles,
  adjustment: { path: '/adjustment', newDefault },
  adjustments: { path: '/adjustment', get: read(), uiListData },
  condition: { path: '/condition', newDefault: { path: '/newdefault', get: read('conditionTypeId') } },
  conditions: { path: '/condition', get: read(), uiListData },
  conditionTypes: { path: '/conditiontype', unused: { path: '/unused', get: read() } },
} satisfies Section

export const leases = {
  path: '/rest/v1/lease',
  get: read(),
  infos: { ...listedInfos, charts: { path: '/chart', uri: pathTo(query), get: post(body, query) } },
  geoLocations: { path: '/geolocation', get: read() },
} satisfies Section

export const leaseType = { path: '/rest/v1/leasetype/{leaseTypeId}', get: read() } satisfies Section
export const leaseTypes = { path: '/rest/v1/leasetype', get: read() } satisfies Section

export const leasePurpose = {
  path: '/rest/v1/leasepurpose(/{leasePurposeId})',
  get: read(),
  update: save(),
  newDefault: { path: '/rest/v1/leasepurpose/newdefault', get: read('namePrefix') },
  del: remove(),
} satisfies Section
export const leasePurposes = { path: '/rest/v1/leasepurpose', get: read() } satisfies Section

export const leaseObject = {
  path: '/rest/v1/leaseobject[/{leaseObjectId}]',
  blankURI: pathTo('/rest/v1/leaseobject/blank'),
  get: read(),
  update: save(),
  address: { path: '/address', get: read() },
  object: { path: '/object', get: read() },
  floor: { path: '/floor/{floorId}', workspaces: { path: '/workspace', get: read() } },
  floors: { path: '/floor', get: read(), infos },
  leases: { path: '/lease', get: read(), infos: listedInfos },
  ...documentFiles,
} satisfies Section
export const leaseObjects = { path: '/rest/v1/leaseobject', get: read() } satisfies Section

export const leaseCostModel = { path: '/rest/v1/leasecostmodel/{leaseCostModelId}', get: read() } satisfies Section
export const leaseCostModels = { path: '/rest/v1/leasecostmodel', get: read() } satisfies Section
export const leaseCost = { path: '/rest/v1/leasecost[/{leaseCostId}]', update: save() } satisfies Section

export const manualIndex = {
  path: '/rest/v1/manualindex/{manualIndexId}',
  get: read(),
  update: save(),
} satisfies Section

export const repeatingIndex = {
  path: '/rest/v1/repeatingindex/{repeatingIndexId}',
  get: read(),
  update: save(),
} satisfies Section

export const tableIndex = {
  path: '/rest/v1/tableindex/{tableIndexId}',
  get: read(),
  update: save(),
  type: { path: '/type', get: read() },
} satisfies Section

export const tableIndexType = {
  path: '/rest/v1/tableindextype[/{tableIndexTypeId}]',
  get: read(),
  update: save(),
  newDefault: { path: '/rest/v1/tableindextype/newdefault', get: read('namePrefix') },
  del: remove(),
  value: { path: '/value', newDefault },
  values: { path: '/value', get: read(), uiListData },
} satisfies Section
export const tableIndexTypes = { path: '/rest/v1/tableindextype', get: read() } satisfies Section

export const tableIndexValue = {
  path: '/rest/v1/tableindexvalue[/{tableIndexValueId}]',
  get: read(),
  update: save(),
  del: remove(),
} satisfies Section

export const leaseAdjustment = {
  path: '/rest/v1/leaseadjustment/{leaseAdjustmentId}',
  get: read(),
  update: save(),
  del: remove(),
  type: reference('/type'),
} satisfies Section
export const leaseAdjustmentTypes = { path: '/rest/v1/leaseadjustmenttype', get: read() } satisfies Section

export const leaseCondition = {
  path: '/rest/v1/leasecondition/{leaseConditionId}',
  get: read(),
  update: save(),
  del: remove(),
  type: reference('/type'),
  ...indexes,
} satisfies Section

export const leaseConditionType = {
  path: '/rest/v1/leaseconditiontype[/{leaseConditionTypeId}]',
  get: read(),
  update: save(),
  newDefault: { path: '/rest/v1/leaseconditiontype/newdefault', get: read('namePrefix') },
  del: remove(),
} satisfies Section
export const leaseConditionTypes = { path: '/rest/v1/leaseconditiontype', get: read() } satisfies Section
