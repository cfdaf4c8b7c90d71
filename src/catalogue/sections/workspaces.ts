/** Operations on workspaces (usually rooms), and on the types, statuses and other values of workspaces. */
import { httpDelete, httpGet, httpPut, httpPutRecord, idBody, idListBody, type Resource } from '../declare.ts'
import type {
  ComponentInfo,
  Floor,
  NavigationNode,
  Organisation,
  Person,
  Workspace,
  WorkspaceClassification,
  WorkspaceInfo,
  WorkspaceTypeInfo,
} from '../records.ts'
import { attributeOperations, declareReference, documentFiles, placements, propertyValues } from './shared.ts'

export const workspace = {
  path: '/rest/v1/workspace/{workspaceId}',
  get: httpGet<Workspace>(),
  update: httpPutRecord<Workspace>(),
  del: httpDelete(),
  organisations: {
    path: '/organisation',
    owning: { path: '/owning', get: httpGet<Organisation[]>(), set: httpPut(idBody) },
    placed: { path: '/placed', get: httpGet<Organisation[]>() },
  },
  ...placements,
  extraCleaningServiceTypes: { path: '/extracleaningservicetype', get: httpGet<WorkspaceClassification[]>() },
  floor: { path: '/floor', get: httpGet<Floor>() },
  info: { path: '/info', get: httpGet<WorkspaceInfo>() },
  nodes: { path: '/node', ascendants: { path: '/ascendant', get: httpGet<NavigationNode[]>() } },
  ...attributeOperations,
  workspaceType: declareReference('/workspacetype'),
  workspaceStatus: declareReference('/workspacestatus'),
  workspaceRentalStatus: declareReference('/workspacerentalstatus'),
  workspaceChargeCode: declareReference('/workspacechargecode'),
  workspaceQualityCode: declareReference('/workspacequalitycode'),
  workspaceUsageLevel: declareReference('/workspaceusagelevel'),
  ...propertyValues,
  ...documentFiles,
  uid: { path: '/rest/v1/workspace/uid/{workspaceUid}', get: httpGet<Workspace>() },
  componentType: { path: '/componenttype/used', get: httpGet() },
  components: { path: '/component', infos: { path: '/info', get: httpGet<ComponentInfo[]>() } },
} satisfies Resource

/** Operations on several workspaces. The query contains the workspaces' ids as `id`. */
export const workspaces = {
  path: '/rest/v1/workspace',
  get: httpGet<Workspace[]>(),
  infos: { path: '/info', get: httpGet<WorkspaceInfo[]>() },
  floors: { path: '/floor', get: httpGet<Floor[]>() },
  persons: { path: '/person', placed: { path: '/placed', get: httpGet<Person[]>() } },
  organisations: {
    path: '/organisation',
    owning: { path: '/owning', get: httpGet<Organisation[]>() },
    placed: { path: '/placed', get: httpGet<Organisation[]>() },
  },
  extraCleaningServiceTypes: { path: '/extracleaningservicetype', get: httpGet<WorkspaceClassification[]>() },
  components: { path: '/component', infos: { path: '/info', get: httpGet<ComponentInfo[]>() } },
} satisfies Resource

/** Declares a value that can be assigned to workspaces, such as a type. `kind` is its name in the server's paths. */
function declareWorkspaceClassification<const Kind extends string>(kind: Kind) {
  return {
    path: `/rest/v1/${kind}/{${kind}Id}` as const,
    get: httpGet<WorkspaceClassification>(),
    ...attributeOperations,
    /** Assigns the value to workspaces. If the value's id is null, the workspaces' current value is removed. */
    workspace: { path: `/rest/v1/${kind}/{${kind}Id?}/workspace` as const, add: httpPut(idListBody) },
  }
}

function declareWorkspaceClassificationList<const Path extends `/${string}`>(path: Path) {
  return { path, get: httpGet<WorkspaceClassification[]>() }
}

export const workspaceCategory = {
  path: '/rest/v1/workspacecategory/{categoryId}',
  get: httpGet<WorkspaceClassification>(),
  ...attributeOperations,
  workspaceTypes: { path: '/workspacetype', get: httpGet<WorkspaceClassification[]>() },
} satisfies Resource
export const workspaceCategories = declareWorkspaceClassificationList('/rest/v1/workspacecategory')

export const workspaceType = {
  ...declareWorkspaceClassification('workspacetype'),
  workspaceCategory: { path: '/workspacecategory', get: httpGet<WorkspaceClassification>() },
} satisfies Resource
export const workspaceTypes = {
  ...declareWorkspaceClassificationList('/rest/v1/workspacetype'),
  infos: { path: '/info', get: httpGet<WorkspaceTypeInfo[]>() },
} satisfies Resource

export const workspaceStatus = declareWorkspaceClassification('workspacestatus')
export const workspaceStatuses = declareWorkspaceClassificationList('/rest/v1/workspacestatus')
export const workspaceRentalStatus = declareWorkspaceClassification('workspacerentalstatus')
export const workspaceRentalStatuses = declareWorkspaceClassificationList('/rest/v1/workspacerentalstatus')
export const workspaceChargeCode = declareWorkspaceClassification('workspacechargecode')
export const workspaceChargeCodes = declareWorkspaceClassificationList('/rest/v1/workspacechargecode')
export const workspaceQualityCode = declareWorkspaceClassification('workspacequalitycode')
export const workspaceQualityCodes = declareWorkspaceClassificationList('/rest/v1/workspacequalitycode')
export const workspaceUsageLevel = declareWorkspaceClassification('workspaceusagelevel')
export const workspaceUsageLevels = declareWorkspaceClassificationList('/rest/v1/workspaceusagelevel')
