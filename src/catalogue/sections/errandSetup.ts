/** How errands are set up: their types, fields and roles, and who may use them. */
import {
  answers,
  body,
  changes,
  openQuery,
  post,
  put,
  query,
  read,
  remove,
  type Section,
  save,
  since,
  unused,
} from '../declare.ts'
import type { CodeRegistryEntry, ErrandField, ErrandType, ErrandValue, ErrorReportSetup } from '../records.ts'

/** A user group's access to one entity. The group's uid is the whole body. */
const access = { path: '/access', update: put(body), del: remove(body), get: read() } satisfies Section

/** A user group's access to all entities of a kind. */
const accessToAll = {
  path: '/access',
  entityIdsOfUserGroup: { path: '/ofusergroup/{userGroupUid}/id', get: read() },
  all: { path: '/all', update: put(body), del: remove(body) },
} satisfies Section

/**
 * The `errorReport` nodes stand in for their siblings when an error report is made. They take the same arguments, and
 * their paths have no id.
 */
export const errandType = since('1.22', {
  path: '/rest/v1/errandtype[/{errandTypeId}]',
  get: read<ErrandType>(),
  errandTypeVisibleValueTypeOfPhaseType: {
    path: '/errandtypevisiblevaluetypeofphasetype',
    dataInfos: { path: '/datainfo', get: post('phaseTypeId', query, answers<ErrandField[]>()) },
    errorReport: since('1.35', {
      path: '/rest/v1/errandtype/errandtypevisiblevaluetypeofphasetype/errorreport',
      dataInfos: { path: '/datainfo', get: post(unused, 'phaseTypeId', query, answers<ErrandField[]>()) },
    }),
  },
  errandTypePhaseType: { path: '/errandtypephasetype', get: read() },
  dataInfo: { path: '/datainfo', get: read() },
  errandTypeValueTypes: { path: '/valuetype', get: read() },
  errandTypeFilter: { path: '/errandtypefilter', get: read() },
  ofCurrentUser: read('/rest/v1/errandtype/currentuser', query),
  access,
  errorReport: since('1.35', {
    path: '/rest/v1/errandtype/errorreport',
    setupData: { path: '/setupdata', get: post(openQuery, answers<ErrorReportSetup | undefined>()) },
  }),
})

export const errandTypes = since('1.22', {
  path: '/rest/v1/errandtype',
  get: read(),
  dataInfos: { path: '/datainfo', get: read() },
  access: accessToAll,
})

export const errandValue = since('1.22', {
  path: '/rest/v1/errandvalue[/{errandValueId}]',
  get: read<ErrandValue | undefined>(),
  update: save<ErrandValue>(),
  valueType: { path: '/rest/v1/errandvalue/valuetype/{valueTypeId}', get: read() },
})

export const errandValues = since('1.22', {
  path: '/rest/v1/errandvalue',
  getProjectionBySearchObject: changes({ '1.22': post('/projection', body), '2.2': post('/projection', body, query) }),
})

export const errandTypePhaseTypeFlow = since('1.22', {
  path: changes({
    '1.22': '/rest/v1/errandtypephasetypeflow/{errandTypePhaseTypeFlowId}',
    '1.35': '/rest/v1/errandtypephasetypeflow[/{errandTypePhaseTypeFlowId}]',
  }),
  errandTypeVisibleValueTypeOfPhaseType: {
    path: '/errandtypevisiblevaluetypeofphasetype',
    dataInfo: { path: '/datainfo', get: read<ErrandField[]>() },
    errorReport: since('1.35', {
      path: '/rest/v1/errandtypephasetypeflow/errandtypevisiblevaluetypeofphasetype/errorreport',
      dataInfo: { path: '/datainfo', get: read(unused, query, answers<ErrandField[]>()) },
    }),
  },
})

export const errandRole = since('1.22', {
  path: '/rest/v1/errandrole[/{errandRoleId}]',
  get: read(),
  ofCurrentUser: read('/rest/v1/errandrole/currentuser', query),
  access,
})

export const errandRoles = since('1.22', { path: '/rest/v1/errandrole', get: read(), access: accessToAll })

export const errandDocument = since('1.22', { path: '/rest/v1/erranddocument/{errandDocumentId}', del: remove() })

const codeRegistries = <const Kind extends string>(kind: Kind) =>
  since('1.33', {
    path: `/rest/v1/${kind}coderegistry` as const,
    get: read(),
    uiListData: { path: '/uilistdata', getBySearchObject: post(body, query, answers<{ data: CodeRegistryEntry[] }>()) },
  })

export const standardCodeRegistries = codeRegistries('standard')
export const plannedMaintenanceCodeRegistries = codeRegistries('plannedmaintenance')
export const inspectionMaintenanceCodeRegistries = codeRegistries('inspectionmaintenance')
export const operationsManagementCodeRegistries = codeRegistries('operationsmanagement')
