/**
 * Two icons in a page header. The network icon shows whether the device is online. The sync icon shows whether changes
 * are being sent or have to wait, and a tap on it explains that state. The page sets the states of both icons.
 */
import './networkStatusHeader.css'
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { behaviourAt } from '../../core/versions.ts'
import { div } from '../elements.ts'
import { newMessageBox } from '../overlays/messageBox.ts'
import { makePressable } from '../pressable.ts'

interface NetworkStatusBehaviour {
  networkIconClass: string
  syncIconClass: string
  /** Whether the icons follow the header's label. Otherwise they are at the end of the header. */
  iconsFollowLabel: boolean
}

const networkStatusBehaviour = () =>
  behaviourAt<NetworkStatusBehaviour>(
    {
      '1.22': { networkIconClass: 'networkStatusHolder', syncIconClass: 'syncStatusHolder', iconsFollowLabel: false },
      '2.5': { networkIconClass: 'networkStatusHolders', syncIconClass: 'syncStatusHolders', iconsFollowLabel: true },
    },
    framework,
  )

const networkStates = ['networkStatusOnline', 'networkStatusOffline']

/**
 * The states of the sync icon. Each key is a class of the icon. The names of the state's texts begin with the value:
 * "inactiveTitleMessage", for example.
 */
const syncStates = { syncInactive: 'inactive', syncOffline: 'offline', syncActive: 'active' } as const
type SyncState = keyof typeof syncStates
const syncStateNames = Object.keys(syncStates) as SyncState[]

/** Returns the title and the explanation of a state in the user's language. */
function textsOf(state: SyncState) {
  const texts = locale.msgMobileCommon.networkStatusHeader
  const textName = syncStates[state]
  return { title: texts[`${textName}TitleMessage`], value: texts[`${textName}ValueMessage`] }
}

function setNetworkState(icon: Element | null, isOnline: boolean): void {
  icon?.classList.remove(...networkStates)
  icon?.classList.add(isOnline ? 'networkStatusOnline' : 'networkStatusOffline')
}

function setSyncState(icon: Element | null, state: SyncState): void {
  icon?.classList.remove(...syncStateNames)
  icon?.classList.add(state)
  icon?.setAttribute('aria-label', textsOf(state).title)
}

function explainSyncState(event: Event): void {
  event.preventDefault()
  const icon = event.currentTarget as Element
  const state = syncStateNames.find(name => icon.classList.contains(name))
  const activePage = document.querySelector('[data-role="page"][data-active="true"]')
  if (state) newMessageBox(activePage, textsOf(state))
}

function newSyncIcon(className: string): HTMLElement {
  const icon = div(className)
  setSyncState(icon, 'syncInactive')
  makePressable(icon)
  icon.addEventListener('click', explainSyncState)
  return icon
}

export const networkStatusHeader = registerComponent(
  'networkStatusHeader',
  {
    init(header) {
      const { networkIconClass, syncIconClass, iconsFollowLabel } = networkStatusBehaviour()
      const networkIcon = div(`${networkIconClass} networkStatusOnline`)
      const syncIcon = newSyncIcon(syncIconClass)
      const label = header.querySelector('div[data-role="pageHeaderLabel"]')
      const hasTitle = header.querySelector('span') !== null
      if (iconsFollowLabel && label && hasTitle) label.after(syncIcon, networkIcon)
      else header.append(networkIcon, syncIcon)
    },
    setNetworkStatus(element, isOnline: boolean) {
      if (typeof isOnline !== 'boolean') return
      setNetworkState(element.querySelector(`.${networkStatusBehaviour().networkIconClass}`), isOnline)
    },
    setSyncStatus(element, isOnline: boolean, isActive: boolean, hasSyncData: boolean) {
      const icon = element.querySelector(`.${networkStatusBehaviour().syncIconClass}`)
      if (isActive === true) setSyncState(icon, 'syncActive')
      else if (isOnline === false && hasSyncData === true) setSyncState(icon, 'syncOffline')
      else if (isActive === false) setSyncState(icon, 'syncInactive')
    },
  },
  {},
  // By default, `init` is skipped on elements that are already initialised, and the page header is one of them.
  { runInit: 'always' },
)
