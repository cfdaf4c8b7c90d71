/** Workspaces (usually rooms), and the types, statuses and other values that can be assigned to them. */
import { httpDelete, httpGet, httpPut, httpPutRecord, idAsBody, idsAsBody, type Resource } from '../declare.ts'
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
import { attributes, documentFiles, placements, propertyValues, reference } from './shared.ts'

export const workspace = {
  path: '/rest/v1/workspace/{workspaceId}',
  get: httpGet<Workspace>(),
  update: httpPutRecord<Workspace>(),
  del: httpDelete(),
  organisations: {
    path: '/organisation',
    owning: { path: '/owning', get: httpGet<Organisation[]>(), set: httpPut(idAsBody) },
    placed: { path: '/placed', get: httpGet<Organisation[]>() },
  },
  ...placements,
  extraCleaningServiceTypes: { path: '/extracleaningservicetype', get: httpGet<WorkspaceClassification[]>() },
  floor: { path: '/floor', get: httpGet<Floor>() },
  info: { path: '/info', get: httpGet<WorkspaceInfo>() },
  nodes: { path: '/node', ascendants: { path: '/ascendant', get: httpGet<NavigationNode[]>() } },
  ...attributes,
  workspaceType: reference('/workspacetype'),
  workspaceStatus: reference('/workspacestatus'),
  workspaceRentalStatus: reference('/workspacerentalstatus'),
  workspaceChargeCode: reference('/workspacechargecode'),
  workspaceQualityCode: reference('/workspacequalitycode'),
  workspaceUsageLevel: reference('/workspaceusagelevel'),
  ...propertyValues,
  ...documentFiles,
  uid: { path: '/rest/v1/workspace/uid/{workspaceUid}', get: httpGet<Workspace>() },
  componentType: { path: '/componenttype/used', get: httpGet() },
  components: { path: '/component', infos: { path: '/info', get: httpGet<ComponentInfo[]>() } },
} satisfies Resource

/** Operations on several workspaces. Their ids are in the query, under `id`. */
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

/** A type, status or other value that can be assigned to workspaces. `kind` is its name in the server's paths. */
function classification<const Kind extends string>(kind: Kind) {
  return {
    path: `/rest/v1/${kind}/{${kind}Id}` as const,
    get: httpGet<WorkspaceClassification>(),
    ...attributes,
    /** Assigns the value to workspaces. If its id is null, their current value is removed. */
    workspace: { path: `/rest/v1/${kind}/{${kind}Id?}/workspace` as const, add: httpPut(idsAsBody) },
  }
}

function classifications<const Path extends `/${string}`>(path: Path) {
  return { path, get: httpGet<WorkspaceClassification[]>() }
}

export const workspaceCategory = {
  path: '/rest/v1/workspacecategory/{categoryId}',
  get: httpGet<WorkspaceClassification>(),
  ...attributes,
  workspaceTypes: { path: '/workspacetype', get: httpGet<WorkspaceClassification[]>() },
} satisfies Resource
export const workspaceCategories = classifications('/rest/v1/workspacecategory')

export const workspaceType = {
  ...classification('workspacetype'),
  workspaceCategory: { path: '/workspacecategory', get: httpGet<WorkspaceClassification>() },
} satisfies Resource
export const workspaceTypes = {
  ...classifications('/rest/v1/workspacetype'),
  infos: { path: '/info', get: httpGet<WorkspaceTypeInfo[]>() },
} satisfies Resource

export const workspaceStatus = classification('workspacestatus')
export const workspaceStatuses = classifications('/rest/v1/workspacestatus')
export const workspaceRentalStatus = classification('workspacerentalstatus')
export const workspaceRentalStatuses = classifications('/rest/v1/workspacerentalstatus')
export const workspaceChargeCode = classification('workspacechargecode')
export const workspaceChargeCodes = classifications('/rest/v1/workspacechargecode')
export const workspaceQualityCode = classification('workspacequalitycode')
export const workspaceQualityCodes = classifications('/rest/v1/workspacequalitycode')
export const workspaceUsageLevel = classification('workspaceusagelevel')
export const workspaceUsageLevels = classifications('/rest/v1/workspaceusagelevel')
