/** The page on which the user chooses a value for an attribute of workspaces. The caller of `open` saves the value. */
import type { Query } from '../../catalogue/query.ts'
import type { WorkspaceTypeInfo } from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { newElementWithRole } from '../../components/elements.ts'
import { createSimpleText } from '../../components/lists/factories.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../components/lists/gridViewItem.ts'
import { setLoadFailure } from '../../components/loadFailure.ts'
import { registerComponent } from '../../core/component.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { locale } from '../../core/locale.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import { dataSources } from '../dataSources.ts'
import { hideSign, showBusySign, startNavigation } from '../pendingAction.ts'

/** The id of the present value: null if it isn't set, and a list if several workspaces are selected. */
export type CurrentSelection = Id | null | undefined | (Id | null)[]

/** Receives the chosen value, or undefined for "(unset)". The page stays open until `close` is called. */
export type OnSelect = (value: WorkspaceTypeInfo | undefined, close: () => void) => void

type Texts = ReturnType<typeof texts>
const texts = () => locale.messages.roomvio.pages.selection

interface ValueList {
  headerKey: keyof Texts
  get(query: Query, onSuccess: (values?: WorkspaceTypeInfo[]) => void, events: RequestEvents): void
  /** By default, the values are sorted by name. */
  orderBy?: string
}

const valueLists = {
  workspaceType: {
    headerKey: 'workspaceTypePageHeader',
    get: dataSources.workspaceTypes.infos.get,
    orderBy: 'categoryName,name',
  },
  workspaceStatus: { headerKey: 'workspaceStatusPageHeader', get: dataSources.workspaceStatuses.get },
  workspaceRentalStatus: { headerKey: 'workspaceRentalStatusPageHeader', get: dataSources.workspaceRentalStatuses.get },
  workspaceChargeCode: { headerKey: 'workspaceChargeCodePageHeader', get: dataSources.workspaceChargeCodes.get },
  workspaceQualityCode: { headerKey: 'workspaceQualityCodePageHeader', get: dataSources.workspaceQualityCodes.get },
  workspaceUsageLevel: { headerKey: 'workspaceUsagePageHeader', get: dataSources.workspaceUsageLevels.get },
} satisfies Record<string, ValueList>

/** An attribute of workspaces whose value is chosen from a list. */
export type Classification = keyof typeof valueLists

const openCalls = trackLoads()

const block = () => document.getElementById('selectionGridBlock')

export const pageSelection = registerComponent(
  'pageSelection',
  {
    init() {},
    open(_page, classification: Classification, current: CurrentSelection, onSelect: OnSelect) {
      // Scripts may pass an unknown classification. The page is empty then.
      const valueList: ValueList | undefined = valueLists[classification]
      const isStillWanted = openCalls.start()
      gridViewBlock(block(), 'emptyItems')
      setLoadFailure(block()!)
      document.getElementById('selectionPageHeaderLabel')!.textContent = valueList ? texts()[valueList.headerKey] : ''
      if (valueList) loadValues(valueList, isStillWanted, values => showValues(values, current, onSelect))
    },
  },
  {},
  { setUp: 'oncePerComponent' },
)

function loadValues(
  valueList: ValueList,
  isStillWanted: () => boolean,
  onLoaded: (values: WorkspaceTypeInfo[]) => void,
): void {
  const isPending = startNavigation()
  showBusySign()
  const hideBusySign = () => {
    if (isPending()) hideSign()
  }
  const showIfWanted = (values: WorkspaceTypeInfo[]) => {
    if (isStillWanted()) onLoaded(values)
  }
  const retry = () => loadValues(valueList, isStillWanted, onLoaded)
  const onFailure = () => {
    if (isStillWanted()) setLoadFailure(block()!, retry)
  }
  fetchList(valueList.get, { orderBy: valueList.orderBy ?? 'name' })
    .done(showIfWanted, onFailure)
    .done(hideBusySign, hideBusySign)
}

function showValues(values: WorkspaceTypeInfo[], current: CurrentSelection, onSelect: OnSelect): void {
  const items = [undefined, ...values].map(value => createItem(value, isSelected(value?.id, current), onSelect))
  gridViewBlock(block(), 'getItemsContainer')?.append(...items)
}

function createItem(value: WorkspaceTypeInfo | undefined, isSelected: boolean, onSelect: OnSelect): HTMLElement {
  const item = newElementWithRole('gridViewItem', { 'data-displayType': 'selectable', 'data-selectable': 'true' })
  item.classList.toggle('selected', isSelected)
  item.append(createSimpleText(value ? value.name : texts().unsetLabel, 'text', value?.categoryName))
  gridViewItem(item)
  item.addEventListener('click', () => onSelect(value, close))
  return item
}

/**
 * Whether a value is selected. Undefined is "(unset)". Several workspaces can have several values, including that one.
 */
function isSelected(id: number | undefined, current: CurrentSelection): boolean {
  if (Array.isArray(current)) return current.includes(id ?? null)
  return id === undefined ? !current : sameId(id, current)
}

function close(): void {
  document.getElementById('selectionBackButton')?.click()
}
