/** Workspaces, one by one and several at once, and the values by which they are classified. */
import { bodyId, bodyIds, put, read, remove, type Section, save } from '../declare.ts'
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
  get: read<Workspace>(),
  update: save<Workspace>(),
  del: remove(),
  organisations: {
    path: '/organisation',
    owning: { path: '/owning', get: read<Organisation[]>(), set: put(bodyId) },
    placed: { path: '/placed', get: read<Organisation[]>() },
  },
  ...placements,
  extraCleaningServiceTypes: { path: '/extracleaningservicetype', get: read<WorkspaceClassification[]>() },
  floor: { path: '/floor', get: read<Floor>() },
  info: { path: '/info', get: read<WorkspaceInfo>() },
  nodes: { path: '/node', ascendants: { path: '/ascendant', get: read<NavigationNode[]>() } },
  ...attributes,
  workspaceType: reference('/workspacetype'),
  workspaceStatus: reference('/workspacestatus'),
  workspaceRentalStatus: reference('/workspacerentalstatus'),
  workspaceChargeCode: reference('/workspacechargecode'),
  workspaceQualityCode: reference('/workspacequalitycode'),
  workspaceUsageLevel: reference('/workspaceusagelevel'),
  ...propertyValues,
  ...documentFiles,
  uid: { path: '/rest/v1/workspace/uid/{workspaceUid}', get: read<Workspace>() },
  componentType: { path: '/componenttype/used', get: read() },
  components: { path: '/component', infos: { path: '/info', get: read<ComponentInfo[]>() } },
} satisfies Section

/** The query's `id` names the workspaces. */
export const workspaces = {
  path: '/rest/v1/workspace',
  get: read<Workspace[]>(),
  infos: { path: '/info', get: read<WorkspaceInfo[]>() },
  floors: { path: '/floor', get: read<Floor[]>() },
  persons: { path: '/person', placed: { path: '/placed', get: read<Person[]>() } },
  organisations: {
    path: '/organisation',
    owning: { path: '/owning', get: read<Organisation[]>() },
    placed: { path: '/placed', get: read<Organisation[]>() },
  },
  extraCleaningServiceTypes: { path: '/extracleaningservicetype', get: read<WorkspaceClassification[]>() },
  components: { path: '/component', infos: { path: '/info', get: read<ComponentInfo[]>() } },
} satisfies Section

const classification = <const Kind extends string>(kind: Kind) => ({
  path: `/rest/v1/${kind}/{${kind}Id}` as const,
  get: read<WorkspaceClassification>(),
  ...attributes,
  /** Gives this value to the listed workspaces; the id null takes away what they have. */
  workspace: { path: `/rest/v1/${kind}/{${kind}Id?}/workspace` as const, add: put(bodyIds) },
})

const classifications = <const Path extends `/${string}`>(path: Path) => ({
  path,
  get: read<WorkspaceClassification[]>(),
})

export const workspaceCategory = {
  path: '/rest/v1/workspacecategory/{categoryId}',
  get: read<WorkspaceClassification>(),
  ...attributes,
  workspaceTypes: { path: '/workspacetype', get: read<WorkspaceClassification[]>() },
} satisfies Section
export const workspaceCategories = classifications('/rest/v1/workspacecategory')

export const workspaceType = {
  ...classification('workspacetype'),
  workspaceCategory: { path: '/workspacecategory', get: read<WorkspaceClassification>() },
} satisfies Section
export const workspaceTypes = {
  ...classifications('/rest/v1/workspacetype'),
  infos: { path: '/info', get: read<WorkspaceTypeInfo[]>() },
} satisfies Section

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
