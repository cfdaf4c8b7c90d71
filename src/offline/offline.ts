/**
 * Keeps track of whether the page has a network: it listens to the browser's events and pings the organisation's
 * server. Also starts the handler's background tasks, and shows the state of both in the page headers. Nothing runs
 * before a script calls `init`.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import { networkStatusHeader } from '../components/frame/networkStatusHeader.ts'
import { runIfFunction } from '../core/callbacks.ts'
import { framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { formAt } from '../core/versions.ts'

interface OfflineForm {
  /** How often the network is checked, in milliseconds. */
  networkCheckInterval: number
  /**
   * Whether tasks run at fixed intervals. Otherwise each run schedules the next one, and `sync` is only called once.
   */
  usesIntervals: boolean
  networkIconSelector: string
  syncIconSelector: string
  hasForceDownload: boolean
}

const form = formAt<OfflineForm>(
  {
    '1.35': {
      networkCheckInterval: 2000,
      usesIntervals: false,
      networkIconSelector: '.networkStatusHolder',
      syncIconSelector: '.syncStatusHolder',
      hasForceDownload: false,
    },
    '1.37': { hasForceDownload: true },
    '2.4': { networkCheckInterval: 60_000 },
    '2.5': {
      networkCheckInterval: 5000,
      usesIntervals: true,
      networkIconSelector: '.networkStatusHolders',
      syncIconSelector: '.syncStatusHolders',
    },
  },
  framework,
)

/**
 * Milliseconds after which a ping counts as failed. Without this, it could take minutes if the server can't be reached.
 */
const pingTimeout = 10_000

let isStarted = false
let lastPingNumber = 0
/** The number of the newest ping that has succeeded or failed. The results of older pings are ignored. */
let newestFinishedPing = 0

const handler = () => {
  if (!hooks.offlineDataHandler) throw new Error('offline needs an offlineDataHandler, which no script has installed.')
  return hooks.offlineDataHandler
}

export const offline = {
  _forceOffline: false,
  _forceOnline: false,
  _syncTimerInMs: 5000,
  _syncTimerNetworkStatusInMs: form.networkCheckInterval,
  _syncDownloadTimerInMs: 10_000,
  _updateQueueTimerInMs: 200,
  /** Set by the handler while it uploads changes. */
  _uploadIsActive: false,
  _downloadIsActive: false,

  init(): void {
    if (isStarted) return
    const { sync } = handler()
    isStarted = true
    window.addEventListener('offline', () => offline.forceOffline())
    window.addEventListener('online', () => offline.reset())
    const schedule = form.usesIntervals ? setInterval : setTimeout
    schedule(() => sync.call(handler()), offline._syncTimerInMs)
    schedule(downloadLightSync, offline._syncDownloadTimerInMs)
    schedule(() => offline.checkNetworkStatus(), offline._syncTimerNetworkStatusInMs)
    schedule(checkUpdateQueue, offline._updateQueueTimerInMs)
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

  /** Ends `forceOffline` and `forceOnline`: `isOnline` returns the browser's state again. */
  reset(): void {
    offline._forceOffline = false
    offline._forceOnline = false
  },

  /** Sends a ping and updates the icons. They show the state before the ping: its result is shown at the next check. */
  checkNetworkStatus(): void {
    const isOnline = offline.isOnline()
    ping()
    for (const element of findIconContainers(form.networkIconSelector)) {
      networkStatusHeader(element, 'setNetworkStatus', isOnline)
    }
    offline.refreshSyncStatus()
    if (!form.usesIntervals) setTimeout(() => offline.checkNetworkStatus(), offline._syncTimerNetworkStatusInMs)
  },

  refreshSyncStatus(): void {
    handler().getSyncObject(waitingChanges => {
      const hasDataToSync = Object.keys(waitingChanges ?? {}).length > 0
      const isActive = offline._uploadIsActive === true || offline._downloadIsActive === true
      const isOnline = offline.isOnline()
      for (const element of findIconContainers(form.syncIconSelector)) {
        networkStatusHeader(element, 'setSyncStatus', isOnline, isActive, hasDataToSync)
      }
    })
  },

  setDownloadActive(downloadActive: boolean): void {
    offline._downloadIsActive = downloadActive
    offline.refreshSyncStatus()
  },

  ...(form.hasForceDownload && {
    forceDownloadLightSync(onComplete?: () => void): void {
      const callBack = () => runIfFunction(onComplete)
      if (offline.isOnline()) download(callBack)
      else callBack()
    },
  }),
}

/** Pings the server. A failure makes the page offline; a success returns the decision to the browser. */
function ping(): void {
  const pingNumber = ++lastPingNumber
  const finishWith = (applyResult: () => void) => () => {
    clearTimeout(timer)
    if (pingNumber < newestFinishedPing) return
    newestFinishedPing = pingNumber
    applyResult()
  }
  const timer = setTimeout(finishWith(offline.forceOffline), pingTimeout)
  dataSources.ping(finishWith(offline.reset), { onAnyError: finishWith(offline.forceOffline) })
}

function download(onEnd: () => void): void {
  offline.setDownloadActive(true)
  handler().updateCacheByLightSync(() => {
    offline.setDownloadActive(false)
    onEnd()
  })
}

function downloadLightSync(): void {
  const scheduleNext = () => {
    if (!form.usesIntervals) setTimeout(downloadLightSync, offline._syncDownloadTimerInMs)
  }
  if (offline.isOnline()) download(scheduleNext)
  else scheduleNext()
}

function checkUpdateQueue(): void {
  if (form.usesIntervals) handler().checkUpdateQueue()
  else handler().checkUpdateQueue(() => setTimeout(checkUpdateQueue, offline._updateQueueTimerInMs))
}

/** Returns the elements that contain the icons of the page headers in the document. */
function findIconContainers(iconSelector: string): HTMLElement[] {
  const icons = document.body.querySelectorAll(`[data-role="pageHeader"] ${iconSelector}`)
  return [...icons].map(icon => icon.parentElement!)
}
