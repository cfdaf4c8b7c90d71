/** Floors: their contents, their drawing, and the values by which their workspaces are coloured. */
import { settings } from '../../core/settings.ts'
import { adding, answers, asText, changes, query, read, remove, type Section, save, since } from '../declare.ts'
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
import { attributes, documentFiles, graphModels, infos, placements, propertyValues, uiListData } from './shared.ts'

const readClassifications = read<WorkspaceClassification[]>()

export const floor = {
  path: '/rest/v1/floor/{floorId}',
  get: read<Floor>(),
  update: save<Floor>(),
  del: remove(),
  uid: { path: '/rest/v1/floor/uid/{floorUid}', get: read<Floor>() },
  ...graphModels,
  assets: since('2.6', { path: '/asset', infos: { path: '/info', get: read<AssetInfo[]>() } }),
  workspaces: {
    path: '/workspace',
    get: read<NavigationNode[]>(),
    newDefault: { path: '/newdefault', get: read('namePrefix') },
    infos: { path: '/info', get: read<FloorWorkspaceInfo[]>(), uiListData },
    components: { path: '/component', infos: { path: '/info', get: read<ComponentInfo[]>() } },
  },
  building: {
    path: '/building',
    get: read<Building>(),
    info: since('1.21', { path: '/info', get: read<NamedRecord>() }),
  },
  info: { path: '/info', get: read<FloorInfo>() },
  nodes: { path: '/node', ascendants: { path: '/ascendant', get: read<NavigationNode[]>() } },
  /** The floor's drawing, as SVG text. */
  graphics: {
    path: '/graphic',
    get: asText(
      read(
        query,
        adding('sWMulti', () => settings.commonMobile.floorplan.strokeWidthMultiplyer),
        answers<string>(),
      ),
    ),
    exists: { path: '/exist', get: read() },
  },
  components: changes({
    '2.2': { path: '/component', infos, all: { path: '/all', infos } },
    '2.3': undefined,
  }),

  workspaceCategory: {
    path: '/workspacecategory/{categoryId}',
    workspaceTypes: { path: '/workspacetype', get: readClassifications },
  },
  workspaceCategories: { path: '/workspacecategory', get: readClassifications },
  workspaceTypes: { path: '/workspacetype', get: readClassifications, infos },
  workspaceStatuses: { path: '/workspacestatus', get: readClassifications },
  workspaceRentalStatuses: { path: '/workspacerentalstatus', get: readClassifications },
  workspaceChargeCodes: { path: '/workspacechargecode', get: readClassifications },
  workspaceQualityCodes: { path: '/workspacequalitycode', get: readClassifications },
  workspaceUsageLevels: { path: '/workspaceusagelevel', get: readClassifications },
  workspaceCleaningTypes: { path: '/workspacecleaningtype', get: readClassifications },
  workspaceCleaningFrequencies: {
    path: changes({ '1.7': '/workspacecleaningfrequency', '1.30': '/cleaningfrequency' }),
    get: readClassifications,
  },
  workspaceCleaningQualityTypes: { path: '/workspacecleaningqualitytype', get: readClassifications },
  extraCleaningServiceTypes: { path: '/extracleaningservicetype', get: readClassifications },

  ...placements,
  ...attributes,
  ...propertyValues,
  ...documentFiles,
  componentTypesWithGraphics: since('1.21', {
    path: '/componenttypewithgraphics',
    used: { path: '/used', all: { path: '/all', get: read<ComponentTypeWithGraphics[]>() } },
  }),
} satisfies Section

export const floors = { path: '/rest/v1/floor', get: read<Floor[]>() } satisfies Section
