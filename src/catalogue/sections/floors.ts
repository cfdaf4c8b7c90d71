/** Operations on floors: their contents, their drawing, and the attributes by which users can colour the drawing. */
import { settings } from '../../core/settings.ts'
import {
  asText,
  byVersion,
  fixedQueryParameter,
  httpDelete,
  httpGet,
  httpPutRecord,
  query,
  queryParameter,
  type Resource,
  returns,
  since,
} from '../declare.ts'
import type {
  AssetInfo,
  Building,
  ComponentInfo,
  ComponentTypeWithGraphics,
  Floor,
  FloorInfo,
  FloorWorkspaceInfo,
  NamedRecord,
  NavigationNode,
  WorkspaceClassification,
} from '../records.ts'
import {
  attributeOperations,
  documentFiles,
  graphModels,
  infos,
  placements,
  propertyValues,
  uiListData,
} from './shared.ts'

/**
 * The floor's classification lists, such as statuses, charge codes and cleaning types, share this
 * one operation object. The entry that uses it supplies the path, so changing the response type or
 * adding a parameter here changes those lists together.
 */
const getClassifications = httpGet<WorkspaceClassification[]>()

/**
 * Nested paths continue their parent's: for floor 12, `workspaces.infos` reads
 * `/rest/v1/floor/12/workspace/info`. The `uid` path is spelled out from `/rest` because that
 * lookup has no floor id. A `byVersion` entry holds until the next listed version, and `undefined`
 * ends it: `components` exists in 2.2 but not from 2.3, and cleaning frequencies move to
 * `/cleaningfrequency` at 1.30. The stroke width is passed as a function, so the setting isn't
 * read while this module loads. In the spreads, a later key replaces an earlier one of the same
 * name, so their position matters.
 */
export const floor = {
  path: '/rest/v1/floor/{floorId}',
  get: httpGet<Floor>(),
  update: httpPutRecord<Floor>(),
  del: httpDelete(),
  uid: { path: '/rest/v1/floor/uid/{floorUid}', get: httpGet<Floor>() },
  ...graphModels,
  assets: since('2.6', { path: '/asset', infos: { path: '/info', get: httpGet<AssetInfo[]>() } }),
  workspaces: {
    path: '/workspace',
    get: httpGet<NavigationNode[]>(),
    newDefault: { path: '/newdefault', get: httpGet(queryParameter('namePrefix')) },
    infos: { path: '/info', get: httpGet<FloorWorkspaceInfo[]>(), uiListData },
    components: { path: '/component', infos: { path: '/info', get: httpGet<ComponentInfo[]>() } },
  },
  building: {
    path: '/building',
    get: httpGet<Building>(),
    info: since('1.21', { path: '/info', get: httpGet<NamedRecord>() }),
  },
  info: { path: '/info', get: httpGet<FloorInfo>() },
  nodes: { path: '/node', ascendants: { path: '/ascendant', get: httpGet<NavigationNode[]>() } },
  /** The floor's drawing as SVG text. */
  graphics: {
    path: '/graphic',
    get: asText(
      httpGet(
        query,
        fixedQueryParameter('sWMulti', () => settings.commonMobile.floorplan.strokeWidthMultiplyer),
        returns<string>(),
      ),
    ),
    exists: { path: '/exist', get: httpGet() },
  },
  components: byVersion({
    '2.2': { path: '/component', infos, all: { path: '/all', infos } },
    '2.3': undefined,
  }),

  workspaceCategory: {
    path: '/workspacecategory/{categoryId}',
    workspaceTypes: { path: '/workspacetype', get: getClassifications },
  },
  workspaceCategories: { path: '/workspacecategory', get: getClassifications },
  workspaceTypes: { path: '/workspacetype', get: getClassifications, infos },
  workspaceStatuses: { path: '/workspacestatus', get: getClassifications },
  workspaceRentalStatuses: { path: '/workspacerentalstatus', get: getClassifications },
  workspaceChargeCodes: { path: '/workspacechargecode', get: getClassifications },
  workspaceQualityCodes: { path: '/workspacequalitycode', get: getClassifications },
  workspaceUsageLevels: { path: '/workspaceusagelevel', get: getClassifications },
  workspaceCleaningTypes: { path: '/workspacecleaningtype', get: getClassifications },
  workspaceCleaningFrequencies: {
    path: byVersion({ '1.7': '/workspacecleaningfrequency', '1.30': '/cleaningfrequency' }),
    get: getClassifications,
  },
  workspaceCleaningQualityTypes: { path: '/workspacecleaningqualitytype', get: getClassifications },
  extraCleaningServiceTypes: { path: '/extracleaningservicetype', get: getClassifications },

  ...placements,
  ...attributeOperations,
  ...propertyValues,
  ...documentFiles,
  componentTypesWithGraphics: since('1.21', {
    path: '/componenttypewithgraphics',
    used: { path: '/used', all: { path: '/all', get: httpGet<ComponentTypeWithGraphics[]>() } },
  }),
} satisfies Resource

/**
 * Kept apart from `floor` because the list's path has no `{floorId}`. `satisfies` checks the shape
 * but keeps the exact inferred type, so callers still see `Floor[]`.
 */
export const floors = { path: '/rest/v1/floor', get: httpGet<Floor[]>() } satisfies Resource
