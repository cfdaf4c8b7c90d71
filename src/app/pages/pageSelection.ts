/** Lets the user pick one value of a workspace's classification. The page changes nothing itself: its caller does. */

import type { Query } from '../../catalogue/query.ts'
import type { WorkspaceTypeInfo } from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { expectList } from '../../catalogue/responseContent.ts'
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

/** What one workspace has now, or a list of what several have: null where one has nothing. */
export type CurrentSelection = Id | null | undefined | (Id | null)[]

/** Is told the chosen value, nothing for "(unset)". The page stays open until `close` is called. */
export type OnSelect = (value: WorkspaceTypeInfo | undefined, close: () => void) => void

type Texts = ReturnType<typeof texts>
const texts = () => locale.messages.roomvio.pages.selection

interface Selection {
  header: keyof Texts
  get(query: Query, onSuccess: (values?: WorkspaceTypeInfo[]) => void, events: RequestEvents): void
  orderBy?: string
}

const selections = {
  workspaceType: {
    header: 'workspaceTypePageHeader',
    get: dataSources.workspaceTypes.infos.get,
    orderBy: 'categoryName,name',
  },
  workspaceStatus: { header: 'workspaceStatusPageHeader', get: dataSources.workspaceStatuses.get },
  workspaceRentalStatus: { header: 'workspaceRentalStatusPageHeader', get: dataSources.workspaceRentalStatuses.get },
  workspaceChargeCode: { header: 'workspaceChargeCodePageHeader', get: dataSources.workspaceChargeCodes.get },
  workspaceQualityCode: { header: 'workspaceQualityCodePageHeader', get: dataSources.workspaceQualityCodes.get },
  workspaceUsageLevel: { header: 'workspaceUsagePageHeader', get: dataSources.workspaceUsageLevels.get },
} satisfies Record<string, Selection>

/** Of what a workspace can have one value each. */
export type Classification = keyof typeof selections

const openings = trackLoads()

const block = () => document.getElementById('selectionGridBlock')

export const pageSelection = registerComponent(
  'pageSelection',
  {
    init() {},
    open(_page, type: Classification, current: CurrentSelection, onSelect: OnSelect) {
      const selection: Selection | undefined = selections[type]
      const isNewest = openings.start()
      gridViewBlock(block(), 'emptyItems')
      document.getElementById('selectionPageHeaderLabel')!.textContent = selection ? texts()[selection.header] : ''
      const show = (values: WorkspaceTypeInfo[]) => {
        if (isNewest()) showValues(values, current, onSelect)
      }
      const onAnyError = () => {
        if (isNewest()) setLoadFailure(block()!, load)
      }
      const load = () => {
        if (!selection) return
        const isAwaited = startNavigation()
        const onComplete = () => {
          if (isAwaited()) hideSign()
        }
        showBusySign()
        const events = { onAnyError, onComplete }
        selection.get({ orderBy: selection.orderBy ?? 'name' }, expectList(show, events), events)
      }
      setLoadFailure(block()!)
      load()
    },
  },
  {},
  { setUp: 'onceEach' },
)

function showValues(values: WorkspaceTypeInfo[], current: CurrentSelection, onSelect: OnSelect): void {
  const choices = [undefined, ...values].map(value => {
    const item = newElementWithRole('gridViewItem', { 'data-displayType': 'selectable', 'data-selectable': 'true' })
    item.classList.toggle('selected', isCurrent(value?.id, current))
    item.append(createSimpleText(value ? value.name : texts().unsetLabel, 'text', value?.categoryName))
    gridViewItem(item)
    item.addEventListener('click', () => onSelect(value, close))
    return item
  })
  gridViewBlock(block(), 'getItemsContainer')?.append(...choices)
}

/** Several workspaces can have several values between them, and "(unset)" besides. */
function isCurrent(id: number | undefined, current: CurrentSelection): boolean {
  if (Array.isArray(current)) return current.includes(id ?? null)
  return id === undefined ? !current : sameId(id, current)
}

function close(): void {
  document.getElementById('selectionBackButton')?.click()
}
