/** The attributes by which a floor's workspaces can be coloured, with the colour key for each of them. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { FloorWorkspaceInfo, WorkspaceClassification } from '../../catalogue/records.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { allResults, chainResult, deferred, mapResult, type Result, successfulResult } from '../../core/deferred.ts'
import { splitColorList } from './colors.ts'

const { floor } = dataSources

/** A colour with the value for which it stands. */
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
  /** The column of the panel in which the user finds the attribute. */
  readonly column: 1 | 2
  /** Whether only generations with cleaning attributes offer this one. */
  readonly isCleaning?: boolean
  colorOf(workspace: FloorWorkspaceInfo): string | string[] | null | undefined
  /** The result never fails. If a request fails, the key is incomplete. */
  loadColorKey(floorId: number): Result<ColorKey>
}

type FloorList = typeof floor.workspaceCategories

/** Returns the function `loadColorKey` for an attribute whose values are in a single list. */
function loadFromList(list: FloorList): FillType['loadColorKey'] {
  return floorId => toColorKey(fetchList(list.get, floorId, { orderBy: 'name' }))
}

function toColorKey(loading: Result<ColorKeyItem[]>): Result<ColorKey> {
  const { result, succeed } = deferred<ColorKey>()
  loading.done(
    items => succeed({ items, isIncomplete: false }),
    () => succeed({ items: [], isIncomplete: true }),
  )
  return result
}

/** Loads the workspace types of all categories at once. They are sorted by category, which is their description. */
function loadTypesOfAllCategories(floorId: number): Result<ColorKey> {
  return chainResult(loadFromList(floor.workspaceCategories)(floorId), categoryKey => {
    if (categoryKey.isIncomplete) return successfulResult(categoryKey)
    const loadingKeys = categoryKey.items.map(category => loadTypesOfCategory(floorId, category))
    return mapResult(allResults(loadingKeys), mergeColorKeys)
  })
}

function loadTypesOfCategory(floorId: number, category: ColorKeyItem): Result<ColorKey> {
  const { workspaceTypes } = floor.workspaceCategory
  const loadingTypes = fetchList(workspaceTypes.get, floorId, category.id, { orderBy: 'name' })
  return toColorKey(mapResult(loadingTypes, types => types.map(type => ({ ...type, description: category.name }))))
}

const mergeColorKeys = (keys: ColorKey[]): ColorKey => ({
  items: keys.flatMap(({ items }) => items),
  isIncomplete: keys.some(({ isIncomplete }) => isIncomplete),
})

/** Returns one colour, or a list if the workspace has services with different colours. */
function colorOfExtraServices(workspace: FloorWorkspaceInfo): string | string[] | undefined {
  const colors = splitColorList(workspace.extraCleaningServiceTypeColors ?? '')
  return colors.length > 1 ? colors : colors[0]
}

/** The attributes by their names in `data-fillType`, in the order in which the panel shows them. */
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
