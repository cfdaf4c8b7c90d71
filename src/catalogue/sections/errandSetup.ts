/** The configuration of errands: their types, fields and roles, and the access rights to these. */
import {
  byVersion,
  httpDelete,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  ignoredArgument,
  jsonBody,
  query,
  queryOrEmpty,
  queryParameter,
  type Resource,
  returns,
  since,
} from '../declare.ts'
import type { CodeRegistryEntry, ErrandField, ErrandType, ErrandValue, ErrorReportSetup } from '../records.ts'

/** Which user groups may access a record. To add or remove a group, pass its uid as the body. */
const access = {
  path: '/access',
  update: httpPut(jsonBody),
  del: httpDelete(jsonBody),
  get: httpGet(),
} satisfies Resource

/** Which user groups may access all records of a type. */
const accessToAll = {
  path: '/access',
  entityIdsOfUserGroup: { path: '/ofusergroup/{userGroupUid}/id', get: httpGet() },
  all: { path: '/all', update: httpPut(jsonBody), del: httpDelete(jsonBody) },
} satisfies Resource

/**
 * Error reports use the operations below `errorReport` instead of the ones next to it. These take the same arguments,
 * but ignore the id, because their paths have none.
 */
export const errandType = since('1.22', {
  path: '/rest/v1/errandtype[/{errandTypeId}]',
  get: httpGet<ErrandType>(),
  errandTypeVisibleValueTypeOfPhaseType: {
    path: '/errandtypevisiblevaluetypeofphasetype',
    dataInfos: { path: '/datainfo', get: httpPost(queryParameter('phaseTypeId'), query, returns<ErrandField[]>()) },
    errorReport: since('1.35', {
      path: '/rest/v1/errandtype/errandtypevisiblevaluetypeofphasetype/errorreport',
      dataInfos: {
        path: '/datainfo',
        get: httpPost(ignoredArgument, queryParameter('phaseTypeId'), query, returns<ErrandField[]>()),
      },
    }),
  },
  errandTypePhaseType: { path: '/errandtypephasetype', get: httpGet() },
  dataInfo: { path: '/datainfo', get: httpGet() },
  errandTypeValueTypes: { path: '/valuetype', get: httpGet() },
  errandTypeFilter: { path: '/errandtypefilter', get: httpGet() },
  ofCurrentUser: httpGet('/rest/v1/errandtype/currentuser', query),
  access,
  errorReport: since('1.35', {
    path: '/rest/v1/errandtype/errorreport',
    setupData: { path: '/setupdata', get: httpPost(queryOrEmpty, returns<ErrorReportSetup | undefined>()) },
  }),
})

export const errandTypes = since('1.22', {
  path: '/rest/v1/errandtype',
  get: httpGet(),
  dataInfos: { path: '/datainfo', get: httpGet() },
  access: accessToAll,
})

export const errandValue = since('1.22', {
  path: '/rest/v1/errandvalue[/{errandValueId}]',
  get: httpGet<ErrandValue | undefined>(),
  update: httpPutRecord<ErrandValue>(),
  valueType: { path: '/rest/v1/errandvalue/valuetype/{valueTypeId}', get: httpGet() },
})

export const errandValues = since('1.22', {
  path: '/rest/v1/errandvalue',
  getProjectionBySearchObject: byVersion({
    '1.22': httpPost('/projection', jsonBody),
    '2.2': httpPost('/projection', jsonBody, query),
  }),
})

export const errandTypePhaseTypeFlow = since('1.22', {
  path: byVersion({
    '1.22': '/rest/v1/errandtypephasetypeflow/{errandTypePhaseTypeFlowId}',
    '1.35': '/rest/v1/errandtypephasetypeflow[/{errandTypePhaseTypeFlowId}]',
  }),
  errandTypeVisibleValueTypeOfPhaseType: {
    path: '/errandtypevisiblevaluetypeofphasetype',
    dataInfo: { path: '/datainfo', get: httpGet<ErrandField[]>() },
    errorReport: since('1.35', {
      path: '/rest/v1/errandtypephasetypeflow/errandtypevisiblevaluetypeofphasetype/errorreport',
      dataInfo: { path: '/datainfo', get: httpGet(ignoredArgument, query, returns<ErrandField[]>()) },
    }),
  },
})

export const errandRole = since('1.22', {
  path: '/rest/v1/errandrole[/{errandRoleId}]',
  get: httpGet(),
  ofCurrentUser: httpGet('/rest/v1/errandrole/currentuser', query),
  access,
})

export const errandRoles = since('1.22', { path: '/rest/v1/errandrole', get: httpGet(), access: accessToAll })

export const errandDocument = since('1.22', { path: '/rest/v1/erranddocument/{errandDocumentId}', del: httpDelete() })

function codeRegistries<const Kind extends string>(kind: Kind) {
  return since('1.33', {
    path: `/rest/v1/${kind}coderegistry` as const,
    get: httpGet(),
    uiListData: {
      path: '/uilistdata',
      getBySearchObject: httpPost(jsonBody, query, returns<{ data: CodeRegistryEntry[] }>()),
    },
  })
}

export const standardCodeRegistries = codeRegistries('standard')
export const plannedMaintenanceCodeRegistries = codeRegistries('plannedmaintenance')
export const inspectionMaintenanceCodeRegistries = codeRegistries('inspectionmaintenance')
export const operationsManagementCodeRegistries = codeRegistries('operationsmanagement')
