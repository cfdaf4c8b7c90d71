/**
 * Whether the page has a network, for everything on it. It hears the browser and pings the organisation's server, sets off
 * the handler's work in the background, and shows both in the page headers. Nothing runs before a script calls `init`.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import { networkStatusHeader } from '../components/overlays/networkStatusHeader.ts'
import { runIfFunction } from '../core/callbacks.ts'
import { framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { formAt } from '../core/versions.ts'

interface Form {
  /** How often the network is checked, in milliseconds. */
  networkTimer: number
  /** All work comes again by itself, or each piece arms its own next run. */
  repeats: boolean
  networkHolders: string
  syncHolders: string
  canForceDownload: boolean
}

const form = formAt<Form>(
  {
    '1.35': {
      networkTimer: 2000,
      repeats: false,
      networkHolders: '.networkStatusHolder',
      syncHolders: '.syncStatusHolder',
      canForceDownload: false,
    },
    '1.37': { canForceDownload: true },
    '2.4': { networkTimer: 60_000 },
    '2.5': {
      networkTimer: 5000,
      repeats: true,
      networkHolders: '.networkStatusHolders',
      syncHolders: '.syncStatusHolders',
    },
  },
  framework,
)

/** A server out of reach may leave a ping without an answer for minutes. */
const pingPatience = 10_000

let isStarted = false
let sentPings = 0
/** The newest ping that was answered: what an older one says no longer counts. */
let answeredPing = 0

const handler = () => {
  if (!hooks.offlineDataHandler) throw new Error('offline needs an offlineDataHandler, which no script has installed.')
  return hooks.offlineDataHandler
}

export const offline = {
  _forceOffline: false,
  _forceOnline: false,
  _syncTimerInMs: 5000,
  _syncTimerNetworkStatusInMs: form.networkTimer,
  _syncDownloadTimerInMs: 10_000,
  _updateQueueTimerInMs: 200,
  /** Set by whoever uploads the waiting changes. */
  _uploadIsActive: false,
  _downloadIsActive: false,

  init(): void {
    if (isStarted) return
    const { sync } = handler()
    isStarted = true
    window.addEventListener('offline', () => offline.forceOffline())
    window.addEventListener('online', () => offline.reset())
    const arm = form.repeats ? setInterval : setTimeout
    arm(() => sync.call(handler()), offline._syncTimerInMs)
    arm(downloadLightSync, offline._syncDownloadTimerInMs)
    arm(() => offline.checkNetworkStatus(), offline._syncTimerNetworkStatusInMs)
    arm(checkUpdateQueue, offline._updateQueueTimerInMs)
  },

  isOnline(): boolean {
    try {
      if (offline._forceOffline) return false
      return offline._forceOnline || navigator.onLine === true
    } catch {
      console.log('Cannot detect if online.')
      return true
    }
  },

  forceOffline(): void {
    offline._forceOffline = true
    offline._forceOnline = false
  },

  forceOnline(): void {
    offline._forceOffline = false
    offline._forceOnline = true
  },

  /** From now on the browser decides. */
  reset(): void {
    offline._forceOffline = false
    offline._forceOnline = false
  },

  /** The icons show what is known so far; what the ping tells shows at the next check. */
  checkNetworkStatus(): void {
    const isOnline = offline.isOnline()
    ping()
    for (const element of around(form.networkHolders)) networkStatusHeader(element, 'setNetworkStatus', isOnline)
    offline.refreshSyncStatus()
    if (!form.repeats) setTimeout(() => offline.checkNetworkStatus(), offline._syncTimerNetworkStatusInMs)
  },

  refreshSyncStatus(): void {
    handler().getSyncObject(waiting => {
      const hasDataToSync = Object.keys(waiting ?? {}).length > 0
      const isActive = offline._uploadIsActive === true || offline._downloadIsActive === true
      const isOnline = offline.isOnline()
      for (const element of around(form.syncHolders)) {
        networkStatusHeader(element, 'setSyncStatus', isOnline, isActive, hasDataToSync)
      }
    })
  },

  setDownloadActive(downloadActive: boolean): void {
    offline._downloadIsActive = downloadActive
    offline.refreshSyncStatus()
  },

  ...(form.canForceDownload && {
    forceDownloadLightSync(onComplete?: () => void): void {
      const end = () => runIfFunction(onComplete)
      if (offline.isOnline()) download(end)
      else end()
    },
  }),
}

function ping(): void {
  const own = ++sentPings
  const settle = (act: () => void) => () => {
    clearTimeout(timer)
    if (own < answeredPing) return
    answeredPing = own
    act()
  }
  const timer = setTimeout(settle(offline.forceOffline), pingPatience)
  dataSources.ping(settle(offline.reset), { onAnyError: settle(offline.forceOffline) })
}

function download(onEnd: () => void): void {
  offline.setDownloadActive(true)
  handler().updateCacheByLightSync(() => {
    offline.setDownloadActive(false)
    onEnd()
  })
}

function downloadLightSync(): void {
  const armNext = () => {
    if (!form.repeats) setTimeout(downloadLightSync, offline._syncDownloadTimerInMs)
  }
  if (offline.isOnline()) download(armNext)
  else armNext()
}

function checkUpdateQueue(): void {
  if (form.repeats) handler().checkUpdateQueue()
  else handler().checkUpdateQueue(() => setTimeout(checkUpdateQueue, offline._updateQueueTimerInMs))
}

/** What holds an icon of each page header in the document. */
function around(icons: string): HTMLElement[] {
  const shown = document.body.querySelectorAll(`[data-role="pageHeader"] ${icons}`)
  return [...shown].map(icon => icon.parentElement!)
}
