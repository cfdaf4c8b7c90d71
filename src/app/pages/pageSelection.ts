/** The page on which the user chooses a value for an attribute of workspaces, such as their status. */
import type { Query } from '../../catalogue/query.ts'
import type { WorkspaceTypeInfo } from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { newElementWithRole } from '../../components/elements.ts'
import { createSimpleText } from '../../components/lists/factories.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../components/lists/gridViewItem.ts'
import { removeLoadFailure, setLoadFailure } from '../../components/loadFailure.ts'
import { registerComponent } from '../../core/component.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { locale } from '../../core/locale.ts'
import { dataSources } from '../dataSources.ts'
import { hideActionStatus, showActionSpinner, startAction } from '../pendingAction.ts'

/**
 * The id of the attribute's current value, or null if it isn't set. If several workspaces are selected, this is a list
 * with their values.
 */
export type CurrentSelection = Id | null | undefined | (Id | null)[]

/** Receives the chosen value, or undefined for "(unset)". The page remains open until `close` is called. */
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

/** The name of an attribute of workspaces whose value the user chooses from a list. */
export type Classification = keyof typeof valueLists

/** A choice between the values of a list. `onSelect` receives the value that the user taps. */
interface Choice {
  readonly valueList: ValueList
  readonly currentSelection: CurrentSelection
  readonly onSelect: OnSelect
}

/** The choice that the page shows, or undefined if the page is empty. */
let latestChoice: Choice | undefined

const block = () => document.getElementById('selectionGridBlock')

export const pageSelection = registerComponent(
  'pageSelection',
  {
    init() {},
    open(_page, classification: Classification, currentSelection: CurrentSelection, onSelect: OnSelect) {
      // If a script passes an unknown classification, the page remains empty.
      const valueList: ValueList | undefined = valueLists[classification]
      latestChoice = valueList && { valueList, currentSelection, onSelect }
      gridViewBlock(block(), 'emptyItems')
      removeLoadFailure(block()!)
      document.getElementById('selectionPageHeaderLabel')!.textContent = valueList ? texts()[valueList.headerKey] : ''
      if (latestChoice) loadValues(latestChoice)
    },
  },
  {},
  { runInit: 'oncePerComponent' },
)

function loadValues(choice: Choice): void {
  const { valueList } = choice
  const actionSignal = startAction({ isCancelledByPageChange: true })
  showActionSpinner()
  const onLoaded = (values: WorkspaceTypeInfo[]) => {
    if (choice === latestChoice) showValues(choice, values)
  }
  const onFailure = () => {
    if (choice === latestChoice) setLoadFailure(block()!, () => loadValues(choice))
  }
  const removeSpinner = () => {
    if (!actionSignal.aborted) hideActionStatus()
  }
  fetchList(valueList.get, { orderBy: valueList.orderBy ?? 'name' })
    .done(onLoaded, onFailure)
    .done(removeSpinner, removeSpinner)
}

function showValues(choice: Choice, values: WorkspaceTypeInfo[]): void {
  const unsetValue = undefined
  const items = [unsetValue, ...values].map(value => createItem(choice, value))
  gridViewBlock(block(), 'getItemsContainer')?.append(...items)
}

function createItem({ currentSelection, onSelect }: Choice, value: WorkspaceTypeInfo | undefined): HTMLElement {
  const item = newElementWithRole('gridViewItem', { 'data-displayType': 'selectable', 'data-selectable': 'true' })
  item.classList.toggle('selected', isSelected(value?.id, currentSelection))
  item.append(createSimpleText(value ? value.name : texts().unsetLabel, 'text', value?.categoryName))
  gridViewItem(item, 'init')
  item.addEventListener('click', () => onSelect(value, close))
  return item
}

/**
 * Whether the item with this id is selected. The item "(unset)" has the id undefined. If several workspaces are being
 * changed, `currentSelection` is a list with the value of each workspace.
 */
function isSelected(id: number | undefined, currentSelection: CurrentSelection): boolean {
  if (Array.isArray(currentSelection)) return currentSelection.includes(id ?? null)
  return id === undefined ? !currentSelection : sameId(id, currentSelection)
}

function close(): void {
  document.getElementById('selectionBackButton')?.click()
}
