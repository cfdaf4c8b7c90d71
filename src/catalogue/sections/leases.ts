/** Operations on leases with their parties, costs and conditions, on leased objects, and on price indexes. */
import {
  buildPath,
  fixedBody,
  httpDelete,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  idBody,
  ignoredArgument,
  jsonBody,
  noQuery,
  query,
  queryParameter,
  type Resource,
} from '../declare.ts'
import { declareReference, documentFiles, infos, infosWithListData, uiListData } from './shared.ts'

/**
 * For defaults that need no query. The path is relative, so it lands below whichever resource
 * includes it: `/adjustment/newdefault` in a lease, `/value/newdefault` in a table index type.
 * Resources whose defaults need a name prefix or a type id declare their own.
 */
const newDefault = { path: '/newdefault', get: httpGet(noQuery) } satisfies Resource

/** The price indexes of a lease or of a lease's condition. */
const indexes = {
  index: {
    path: '/index',
    assign: httpPut(jsonBody),
    info: { path: '/info', get: httpGet() },
    raise: httpPut('/raise', fixedBody(true)),
    last: { path: '/last', del: httpDelete() },
  },
  manualIndex: { path: '/manualindex', get: httpGet() },
  repeatingIndex: { path: '/repeatingindex', get: httpGet() },
  tableIndex: { path: '/tableindex', get: httpGet() },
} satisfies Resource

/**
 * The id is an optional part of the path. `newDefault` and `blankURI` therefore spell out their
 * paths from `/rest`, so that no lease id gets in between. `extend` accepts one more argument
 * after the body, which is ignored. A bound object is set through the path of its kind, building
 * or lease object, but read through the common `/boundobject`. The default for a condition depends
 * on its type, so it takes `conditionTypeId` instead of a name prefix.
 */
export const lease = {
  path: '/rest/v1/lease[/{leaseId}]',
  blankURI: buildPath('/rest/v1/lease/blank'),
  newDefault: { path: '/rest/v1/lease/newdefault', get: httpGet(queryParameter('namePrefix')) },
  get: httpGet(),
  update: httpPutRecord(),
  extend: httpPut('/extend', jsonBody, ignoredArgument),
  geoLocation: { path: '/geolocation', get: httpGet() },
  address: { path: '/address', get: httpGet() },
  type: declareReference('/type'),
  landlord: declareReference('/landlord'),
  tenant: declareReference('/tenant'),
  boundObject: {
    path: '/boundobject',
    get: httpGet(),
    building: { path: '/building', set: httpPut(idBody) },
    leaseObject: { path: '/leaseobject', set: httpPut(idBody) },
  },
  purposes: declareReference('/purpose'),
  costModel: declareReference('/costmodel'),
  costDefinitions: { path: '/costdefinition', get: httpGet() },
  costs: { path: '/cost', get: httpGet() },
  ...indexes,
  costInfo: { path: '/costinfo', get: httpGet() },
  ...documentFiles,
  adjustment: { path: '/adjustment', newDefault },
  adjustments: { path: '/adjustment', get: httpGet(), uiListData },
  condition: {
    path: '/condition',
    newDefault: { path: '/newdefault', get: httpGet(queryParameter('conditionTypeId')) },
  },
  conditions: { path: '/condition', get: httpGet(), uiListData },
  conditionTypes: { path: '/conditiontype', unused: { path: '/unused', get: httpGet() } },
} satisfies Resource

/**
 * `charts.get` is a POST despite its name, because the selection travels as a JSON body next to
 * the query; `uri` builds the address of the same path from the query alone. The spread copies the
 * shared object, so adding `charts` here doesn't give charts to the other resources that use
 * `infosWithListData`.
 */
export const leases = {
  path: '/rest/v1/lease',
  get: httpGet(),
  infos: { ...infosWithListData, charts: { path: '/chart', uri: buildPath(query), get: httpPost(jsonBody, query) } },
  geoLocations: { path: '/geolocation', get: httpGet() },
} satisfies Resource

export const leaseType = { path: '/rest/v1/leasetype/{leaseTypeId}', get: httpGet() } satisfies Resource
export const leaseTypes = { path: '/rest/v1/leasetype', get: httpGet() } satisfies Resource

/**
 * The default has no id yet, so its path is written in full instead of continuing after
 * `{leasePurposeId}`.
 */
export const leasePurpose = {
  path: '/rest/v1/leasepurpose(/{leasePurposeId})',
  get: httpGet(),
  update: httpPutRecord(),
  newDefault: { path: '/rest/v1/leasepurpose/newdefault', get: httpGet(queryParameter('namePrefix')) },
  del: httpDelete(),
} satisfies Resource
export const leasePurposes = { path: '/rest/v1/leasepurpose', get: httpGet() } satisfies Resource

/**
 * `floor` and `floors` share a segment: `floors` lists the floors of the lease object, while
 * `floor` needs an id and leads to its workspaces, as in
 * `/rest/v1/leaseobject/5/floor/2/workspace`. No delete operation is declared here.
 */
export const leaseObject = {
  path: '/rest/v1/leaseobject[/{leaseObjectId}]',
  blankURI: buildPath('/rest/v1/leaseobject/blank'),
  get: httpGet(),
  update: httpPutRecord(),
  address: { path: '/address', get: httpGet() },
  object: { path: '/object', get: httpGet() },
  floor: { path: '/floor/{floorId}', workspaces: { path: '/workspace', get: httpGet() } },
  floors: { path: '/floor', get: httpGet(), infos },
  leases: { path: '/lease', get: httpGet(), infos: infosWithListData },
  ...documentFiles,
} satisfies Resource
export const leaseObjects = { path: '/rest/v1/leaseobject', get: httpGet() } satisfies Resource

export const leaseCostModel = { path: '/rest/v1/leasecostmodel/{leaseCostModelId}', get: httpGet() } satisfies Resource
export const leaseCostModels = { path: '/rest/v1/leasecostmodel', get: httpGet() } satisfies Resource
/**
 * Has only an update; the costs are read through `lease.costs`.
 */
export const leaseCost = { path: '/rest/v1/leasecost[/{leaseCostId}]', update: httpPutRecord() } satisfies Resource

/**
 * Addressed by the index's own id. To find the manual index of a lease or condition, use the
 * `manualIndex` entry of that owner, which only reads.
 */
export const manualIndex = {
  path: '/rest/v1/manualindex/{manualIndexId}',
  get: httpGet(),
  update: httpPutRecord(),
} satisfies Resource

export const repeatingIndex = {
  path: '/rest/v1/repeatingindex/{repeatingIndexId}',
  get: httpGet(),
  update: httpPutRecord(),
} satisfies Resource

/**
 * Here `type` is a plain read, unlike the types of leases, adjustments and conditions, which use
 * `declareReference`.
 */
export const tableIndex = {
  path: '/rest/v1/tableindex/{tableIndexId}',
  get: httpGet(),
  update: httpPutRecord(),
  type: { path: '/type', get: httpGet() },
} satisfies Resource

/**
 * `value` and `values` share the path `/value`: the first only offers the defaults for a new
 * value, the second lists the existing ones. Changing or deleting a value goes through
 * `tableIndexValue`.
 */
export const tableIndexType = {
  path: '/rest/v1/tableindextype[/{tableIndexTypeId}]',
  get: httpGet(),
  update: httpPutRecord(),
  newDefault: { path: '/rest/v1/tableindextype/newdefault', get: httpGet(queryParameter('namePrefix')) },
  del: httpDelete(),
  value: { path: '/value', newDefault },
  values: { path: '/value', get: httpGet(), uiListData },
} satisfies Resource
export const tableIndexTypes = { path: '/rest/v1/tableindextype', get: httpGet() } satisfies Resource

/**
 * A value is addressed by its own id, without the id of its table index type.
 */
export const tableIndexValue = {
  path: '/rest/v1/tableindexvalue[/{tableIndexValueId}]',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
} satisfies Resource

/**
 * Lists of adjustments and defaults for new ones come from the lease, through `adjustments` and
 * `adjustment.newDefault`.
 */
export const leaseAdjustment = {
  path: '/rest/v1/leaseadjustment/{leaseAdjustmentId}',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
  type: declareReference('/type'),
} satisfies Resource
export const leaseAdjustmentTypes = { path: '/rest/v1/leaseadjustmenttype', get: httpGet() } satisfies Resource

/**
 * Shares the index operations with `lease`. Their paths are relative, so raising the index of
 * condition 8 goes to `/rest/v1/leasecondition/8/index/raise`. A change to `indexes` affects both
 * resources.
 */
export const leaseCondition = {
  path: '/rest/v1/leasecondition/{leaseConditionId}',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
  type: declareReference('/type'),
  ...indexes,
} satisfies Resource

/**
 * The ids of these types are what `lease.condition.newDefault` expects as `conditionTypeId`.
 */
export const leaseConditionType = {
  path: '/rest/v1/leaseconditiontype[/{leaseConditionTypeId}]',
  get: httpGet(),
  update: httpPutRecord(),
  newDefault: { path: '/rest/v1/leaseconditiontype/newdefault', get: httpGet(queryParameter('namePrefix')) },
  del: httpDelete(),
} satisfies Resource
export const leaseConditionTypes = { path: '/rest/v1/leaseconditiontype', get: httpGet() } satisfies Resource
