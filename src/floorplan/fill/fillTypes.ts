/** The attributes by which a floor's workspaces can be coloured, and the lists that explain their colours. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { FloorWorkspaceInfo, WorkspaceClassification } from '../../catalogue/records.ts'
import { expectList } from '../../catalogue/responseContent.ts'
import { splitColorList } from './colors.ts'

const { floor } = dataSources
const byName = { orderBy: 'name' }

/** One line of the key. */
export interface KeyItem extends WorkspaceClassification {
  description?: string | undefined
}

/** Hands on what is found, and tells whether that is all: some of it may have failed. */
type AskKey = (floorId: number, end: (items: KeyItem[], isWhole: boolean) => void) => void

type FloorList = typeof floor.workspaceCategories

export interface FillType {
  readonly label: string
  readonly column: 1 | 2
  readonly isCleaning?: boolean
  colorOf(workspace: FloorWorkspaceInfo): string | string[] | null | undefined
  readonly askKey: AskKey
}

function listed(list: FloorList): AskKey {
  return (floorId, end) => {
    let items: KeyItem[] | undefined
    const keep = (found: KeyItem[]) => {
      items = found
    }
    const events = { onComplete: () => end(items ?? [], items !== undefined) }
    list.get(floorId, byName, expectList(keep, events), events)
  }
}

/** The types of all categories, asked for at once, in the order of the categories. */
const typesOfCategories: AskKey = (floorId, end) => {
  listed(floor.workspaceCategories)(floorId, (categories, isWhole) => {
    /** A list for each category, but for those that have failed. */
    const types: KeyItem[][] = []
    let awaited = categories.length
    if (awaited === 0) end([], isWhole)
    for (const [index, { id, name }] of categories.entries()) {
      const keep = (found: KeyItem[]) => {
        types[index] = found.map(type => ({ ...type, description: name }))
      }
      const onComplete = () => {
        awaited--
        if (awaited === 0) end(types.flat(), Object.keys(types).length === categories.length)
      }
      floor.workspaceCategory.workspaceTypes.get(floorId, id, byName, expectList(keep, { onComplete }), { onComplete })
    }
  })
}

function servicesColor({ extraCleaningServiceTypeColors: colors }: FloorWorkspaceInfo) {
  const [only, ...others] = splitColorList(colors ?? '')
  return others.length > 0 ? [only!, ...others] : only
}

/** In the order of the panel, by the names in `data-fillType`. */
export const fillTypes: Readonly<Record<string, FillType>> = {
  category: {
    label: 'Category',
    column: 1,
    colorOf: workspace => workspace.categoryColor,
    askKey: listed(floor.workspaceCategories),
  },
  type: { label: 'Type', column: 1, colorOf: workspace => workspace.typeColor, askKey: typesOfCategories },
  status: {
    label: 'Status',
    column: 1,
    colorOf: workspace => workspace.statusColor,
    askKey: listed(floor.workspaceStatuses),
  },
  cleaningType: {
    label: 'Cleaning type',
    column: 1,
    isCleaning: true,
    colorOf: workspace => workspace.cleaningTypeColor,
    askKey: listed(floor.workspaceCleaningTypes),
  },
  cleaningQualityType: {
    label: 'Cleaning quality type',
    column: 1,
    isCleaning: true,
    colorOf: workspace => workspace.cleaningQualityTypeColor,
    askKey: listed(floor.workspaceCleaningQualityTypes),
  },
  rentalStatus: {
    label: 'Rental status',
    column: 2,
    colorOf: workspace => workspace.rentalStatusColor,
    askKey: listed(floor.workspaceRentalStatuses),
  },
  chargeCode: {
    label: 'Charge code',
    column: 2,
    colorOf: workspace => workspace.chargeCodeColor,
    askKey: listed(floor.workspaceChargeCodes),
  },
  qualityCode: {
    label: 'Quality code',
    column: 2,
    colorOf: workspace => workspace.qualityCodeColor,
    askKey: listed(floor.workspaceQualityCodes),
  },
  usage: {
    label: 'Usage',
    column: 2,
    colorOf: workspace => workspace.usageLevelColor,
    askKey: listed(floor.workspaceUsageLevels),
  },
  cleaningFrequency: {
    label: 'Cleaning frequency',
    column: 2,
    isCleaning: true,
    colorOf: workspace => workspace.cleaningFrequencyColor,
    askKey: listed(floor.workspaceCleaningFrequencies),
  },
  extraCleaningServiceType: {
    label: 'Extra cleaning service type',
    column: 2,
    isCleaning: true,
    colorOf: servicesColor,
    askKey: listed(floor.extraCleaningServiceTypes),
  },
}
