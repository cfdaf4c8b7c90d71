/**
 * Two icons in a page header: whether the device is online, and whether changes wait or are on their way. It watches
 * nothing by itself: it shows what it is told, and explains the second icon to whoever taps it.
 */
import './networkStatusHeader.css'
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { formAt } from '../../core/versions.ts'
import { div } from '../elements.ts'
import { newMessageBox } from '../overlays/messageBox.ts'
import { makePressable } from '../pressable.ts'

interface Form {
  networkHolder: string
  syncHolder: string
  /** The icons stand beside the header's label, not over its right end. */
  inRow: boolean
}

const formNow = () =>
  formAt<Form>(
    {
      '1.22': { networkHolder: 'networkStatusHolder', syncHolder: 'syncStatusHolder', inRow: false },
      '2.5': { networkHolder: 'networkStatusHolders', syncHolder: 'syncStatusHolders', inRow: true },
    },
    framework,
  )

const networkStates = ['networkStatusOnline', 'networkStatusOffline'] as const

/** The states of the second icon, by their classes, with the names of their texts. */
const syncStates = { syncInactive: 'inactive', syncOffline: 'offline', syncActive: 'active' } as const
type SyncState = keyof typeof syncStates

const shownSyncState = (holder: Element) =>
  (Object.keys(syncStates) as SyncState[]).find(state => holder.classList.contains(state))

/** The user's words for a state, at the moment in which they are needed. */
function textsOf(state: SyncState) {
  const texts = locale.msgMobileCommon.networkStatusHeader
  const name = syncStates[state]
  return { title: texts[`${name}TitleMessage`], value: texts[`${name}ValueMessage`] }
}

function showState(holder: Element | null, state: string, states: readonly string[]): void {
  holder?.classList.remove(...states)
  holder?.classList.add(state)
}

function showSyncState(holder: Element | null, state: SyncState): void {
  showState(holder, state, Object.keys(syncStates))
  holder?.setAttribute('aria-label', textsOf(state).title)
}

function explain(event: Event): void {
  event.preventDefault()
  const state = shownSyncState(event.currentTarget as Element)
  const activePage = document.querySelector('[data-role="page"][data-active="true"]')
  if (state) newMessageBox(activePage, textsOf(state))
}

export const networkStatusHeader = registerComponent(
  'networkStatusHeader',
  {
    init(header) {
      const { networkHolder, syncHolder, inRow } = formNow()
      const network = div(`${networkHolder} networkStatusOnline`)
      const sync = div(syncHolder)
      showSyncState(sync, 'syncInactive')
      makePressable(sync)
      sync.addEventListener('click', explain)
      const label = inRow && header.querySelector('span') && header.querySelector('div[data-role="pageHeaderLabel"]')
      if (label) label.after(sync, network)
      else header.append(network, sync)
    },
    /** Anything but true and false changes nothing. */
    setNetworkStatus(element, isOnline: boolean) {
      if (typeof isOnline !== 'boolean') return
      const holder = element.querySelector(`.${formNow().networkHolder}`)
      showState(holder, networkStates[isOnline ? 0 : 1], networkStates)
    },
    setSyncStatus(element, isOnline: boolean, isActive: boolean, hasSyncData: boolean) {
      const holder = element.querySelector(`.${formNow().syncHolder}`)
      if (isActive === true) showSyncState(holder, 'syncActive')
      else if (isOnline === false && hasSyncData === true) showSyncState(holder, 'syncOffline')
      else if (isActive === false) showSyncState(holder, 'syncInactive')
    },
  },
  {},
  // The header is a started component already.
  { setUp: 'always' },
)
