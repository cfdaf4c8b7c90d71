/** The attributes by which a floor's workspaces can be coloured, and the requests for their colour keys. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { FloorWorkspaceInfo, WorkspaceClassification } from '../../catalogue/records.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { allResults, chainResult, deferred, mapResult, type Result, successfulResult } from '../../core/deferred.ts'
import { splitColorList } from './colors.ts'

const { floor } = dataSources

/** A possible value of an attribute by which workspaces are coloured, and the colour of this value. */
export interface ColorKeyItem extends WorkspaceClassification {
  description?: string | undefined
}

export interface ColorKey {
  items: ColorKeyItem[]
  /** Whether some items are missing because a request failed. */
  isIncomplete: boolean
}

export interface FillType {
  readonly label: string
  /** The column of the panel that contains the attribute. */
  readonly column: 1 | 2
  /**
   * Whether the attribute is about cleaning. Such attributes are only offered if the host's `hasCleaningAttributes` is
   * true.
   */
  readonly isCleaning?: boolean
  colorOf(workspace: FloorWorkspaceInfo): string | string[] | null | undefined
  /** Loads the possible values and their colours. The result never fails: if a request fails, the key is incomplete. */
  loadColorKey(floorId: number): Result<ColorKey>
}

/** An attribute's resource on the server. Its operation `get` returns the attribute's possible values on a floor. */
type ValueList = typeof floor.workspaceCategories

/** Creates the function `loadColorKey` for an attribute whose values are in a single list. */
function loadFromList(list: ValueList): FillType['loadColorKey'] {
  return floorId => toColorKey(fetchList(list.get, floorId, { orderBy: 'name' }))
}

/** Converts the response to a colour key. If the request fails, the key is empty and incomplete. */
function toColorKey(response: Result<ColorKeyItem[]>): Result<ColorKey> {
  const { result, succeed } = deferred<ColorKey>()
  response.done(items => succeed({ items, isIncomplete: false }))
  response.fail(() => succeed({ items: [], isIncomplete: true }))
  return result
}

/** Loads the categories, and then the workspace types of all categories at once. The types are sorted by category. */
function loadTypesOfAllCategories(floorId: number): Result<ColorKey> {
  const loadCategories = loadFromList(floor.workspaceCategories)
  return chainResult(loadCategories(floorId), categories => {
    if (categories.isIncomplete) return successfulResult(categories)
    const typesByCategory = categories.items.map(category => loadTypesOfCategory(floorId, category))
    return mapResult(allResults(typesByCategory), mergeColorKeys)
  })
}

/** Loads the workspace types of a category. The name of the category becomes their description. */
function loadTypesOfCategory(floorId: number, category: ColorKeyItem): Result<ColorKey> {
  const { workspaceTypes } = floor.workspaceCategory
  const response = fetchList(workspaceTypes.get, floorId, category.id, { orderBy: 'name' })
  return toColorKey(mapResult(response, types => types.map(type => ({ ...type, description: category.name }))))
}

const mergeColorKeys = (keys: ColorKey[]): ColorKey => ({
  items: keys.flatMap(({ items }) => items),
  isIncomplete: keys.some(({ isIncomplete }) => isIncomplete),
})

/** Returns the colour of the workspace's extra services, or a list if they have different colours. */
function colorOfExtraServices(workspace: FloorWorkspaceInfo): string | string[] | undefined {
  const colors = splitColorList(workspace.extraCleaningServiceTypeColors ?? '')
  return colors.length > 1 ? colors : colors[0]
}

/** The attributes in the order of the panel. Each key is the `data-fillType` of the attribute's item in the panel. */
export const fillTypes: Readonly<Record<string, FillType>> = {
  category: {
    label: 'Category',
    column: 1,
    colorOf: workspace => workspace.categoryColor,
    loadColorKey: loadFromList(floor.workspaceCategories),
  },
  type: {
    label: 'Type',
    column: 1,
    colorOf: workspace => workspace.typeColor,
    loadColorKey: loadTypesOfAllCategories,
  },
  status: {
    label: 'Status',
    column: 1,
    colorOf: workspace => workspace.statusColor,
    loadColorKey: loadFromList(floor.workspaceStatuses),
  },
  cleaningType: {
    label: 'Cleaning type',
    column: 1,
    isCleaning: true,
    colorOf: workspace => workspace.cleaningTypeColor,
    loadColorKey: loadFromList(floor.workspaceCleaningTypes),
  },
  cleaningQualityType: {
    label: 'Cleaning quality type',
    column: 1,
    isCleaning: true,
    colorOf: workspace => workspace.cleaningQualityTypeColor,
    loadColorKey: loadFromList(floor.workspaceCleaningQualityTypes),
  },
  rentalStatus: {
    label: 'Rental status',
    column: 2,
    colorOf: workspace => workspace.rentalStatusColor,
    loadColorKey: loadFromList(floor.workspaceRentalStatuses),
  },
  chargeCode: {
    label: 'Charge code',
    column: 2,
    colorOf: workspace => workspace.chargeCodeColor,
    loadColorKey: loadFromList(floor.workspaceChargeCodes),
  },
  qualityCode: {
    label: 'Quality code',
    column: 2,
    colorOf: workspace => workspace.qualityCodeColor,
    loadColorKey: loadFromList(floor.workspaceQualityCodes),
  },
  usage: {
    label: 'Usage',
    column: 2,
    colorOf: workspace => workspace.usageLevelColor,
    loadColorKey: loadFromList(floor.workspaceUsageLevels),
  },
  cleaningFrequency: {
    label: 'Cleaning frequency',
    column: 2,
    isCleaning: true,
    colorOf: workspace => workspace.cleaningFrequencyColor,
    loadColorKey: loadFromList(floor.workspaceCleaningFrequencies),
  },
  extraCleaningServiceType: {
    label: 'Extra cleaning service type',
    column: 2,
    isCleaning: true,
    colorOf: colorOfExtraServices,
    loadColorKey: loadFromList(floor.extraCleaningServiceTypes),
  },
}
