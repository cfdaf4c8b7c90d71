/** Operations on the configuration of errands: types, fields and roles, and the user groups that may access these. */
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

/** The user groups that may access a record. To add or remove a group, pass the group's uid as the body. */
const access = {
  path: '/access',
  update: httpPut(jsonBody),
  del: httpDelete(jsonBody),
  get: httpGet(),
} satisfies Resource

/**
 * The errand types or roles that a user group may access. `all` gives a group access to all of them, or removes that
 * access. To do so, pass the group's uid as the body.
 */
const accessOfUserGroups = {
  path: '/access',
  entityIdsOfUserGroup: { path: '/ofusergroup/{userGroupUid}/id', get: httpGet() },
  all: { path: '/all', update: httpPut(jsonBody), del: httpDelete(jsonBody) },
} satisfies Resource

/**
 * Operations on an errand type. For error reports, call `errorReport.dataInfos.get` instead of `dataInfos.get`. Both
 * have the same arguments, but the operation for error reports ignores the errand type's id.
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
  access: accessOfUserGroups,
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

export const errandRoles = since('1.22', { path: '/rest/v1/errandrole', get: httpGet(), access: accessOfUserGroups })

export const errandDocument = since('1.22', { path: '/rest/v1/erranddocument/{errandDocumentId}', del: httpDelete() })

function declareCodeRegistries<const Kind extends string>(kind: Kind) {
  return since('1.33', {
    path: `/rest/v1/${kind}coderegistry` as const,
    get: httpGet(),
    uiListData: {
      path: '/uilistdata',
      getBySearchObject: httpPost(jsonBody, query, returns<{ data: CodeRegistryEntry[] }>()),
    },
  })
}

export const standardCodeRegistries = declareCodeRegistries('standard')
export const plannedMaintenanceCodeRegistries = declareCodeRegistries('plannedmaintenance')
export const inspectionMaintenanceCodeRegistries = declareCodeRegistries('inspectionmaintenance')
export const operationsManagementCodeRegistries = declareCodeRegistries('operationsmanagement')
