/**
 * Detects whether the page has a network, with the browser's events and regular pings to the organisation's server.
 * Also runs the regular tasks of the offline data handler. Icons in the page headers show the network and the handler's
 * transfers. Nothing runs before a script calls `init`.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import { networkStatusHeader } from '../components/frame/networkStatusHeader.ts'
import { runIfFunction } from '../core/callbacks.ts'
import { framework } from '../core/framework.ts'
import { behaviourAt } from '../core/versions.ts'
import { getOfflineDataHandler } from './offlineDataHandler.ts'

interface OfflineBehaviour {
  /** Milliseconds between two checks of the network. */
  networkCheckInterval: number
  /**
   * Whether each regular task runs once, and then has to start the timer for its next run itself. Otherwise, all tasks
   * run at fixed intervals. The `sync` function of the offline data handler doesn't start a timer, so before framework
   * 2.5 it runs only once.
   */
  tasksRescheduleThemselves: boolean
  networkIconSelector: string
  syncIconSelector: string
  hasForceDownload: boolean
}

const offlineBehaviour = () =>
  behaviourAt<OfflineBehaviour>(
    {
      '1.35': {
        networkCheckInterval: 2000,
        tasksRescheduleThemselves: true,
        networkIconSelector: '.networkStatusHolder',
        syncIconSelector: '.syncStatusHolder',
        hasForceDownload: false,
      },
      '1.37': { hasForceDownload: true },
      '2.4': { networkCheckInterval: 60_000 },
      '2.5': {
        networkCheckInterval: 5000,
        tasksRescheduleThemselves: false,
        networkIconSelector: '.networkStatusHolders',
        syncIconSelector: '.syncStatusHolders',
      },
    },
    framework,
  )

/**
 * Milliseconds after which a ping counts as failed. Browsers may wait for minutes if the server can't be reached.
 */
const pingTimeout = 10_000

let isStarted = false
let pingCount = 0
/** The number of the newest ping whose result is known. Results of older pings are ignored. */
let newestPingWithResult = 0

export const offline = {
  _forceOffline: false,
  _forceOnline: false,
  _syncTimerInMs: 5000,
  _syncTimerNetworkStatusInMs: offlineBehaviour().networkCheckInterval,
  _syncDownloadTimerInMs: 10_000,
  _updateQueueTimerInMs: 200,
  /** The offline data handler sets this to true while it uploads changes. */
  _uploadIsActive: false,
  _downloadIsActive: false,

  init(): void {
    if (isStarted) return
    const { sync } = getOfflineDataHandler()
    isStarted = true
    window.addEventListener('offline', () => offline.forceOffline())
    window.addEventListener('online', () => offline.reset())
    const startTimer = offlineBehaviour().tasksRescheduleThemselves ? setTimeout : setInterval
    startTimer(() => sync.call(getOfflineDataHandler()), offline._syncTimerInMs)
    startTimer(downloadRegularly, offline._syncDownloadTimerInMs)
    startTimer(() => offline.checkNetworkStatus(), offline._syncTimerNetworkStatusInMs)
    startTimer(checkUpdateQueue, offline._updateQueueTimerInMs)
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

  /** Ends the effect of `forceOffline` and `forceOnline`: `isOnline` returns the browser's state again. */
  reset(): void {
    offline._forceOffline = false
    offline._forceOnline = false
  },

  /** Pings the server and updates the icons without waiting for the response. The next check shows its result. */
  checkNetworkStatus(): void {
    const isOnline = offline.isOnline()
    startPing()
    const { networkIconSelector, tasksRescheduleThemselves } = offlineBehaviour()
    for (const container of findIconContainers(networkIconSelector)) {
      networkStatusHeader(container, 'setNetworkStatus', isOnline)
    }
    offline.refreshSyncStatus()
    if (tasksRescheduleThemselves) setTimeout(() => offline.checkNetworkStatus(), offline._syncTimerNetworkStatusInMs)
  },

  /** Updates the icons that show whether data is being transferred, and whether changes wait for a network. */
  refreshSyncStatus(): void {
    getOfflineDataHandler().getSyncObject(waitingChanges => {
      const hasWaitingChanges = Object.keys(waitingChanges ?? {}).length > 0
      const isTransferring = offline._uploadIsActive === true || offline._downloadIsActive === true
      const isOnline = offline.isOnline()
      for (const container of findIconContainers(offlineBehaviour().syncIconSelector)) {
        networkStatusHeader(container, 'setSyncStatus', isOnline, isTransferring, hasWaitingChanges)
      }
    })
  },

  setDownloadActive(downloadActive: boolean): void {
    offline._downloadIsActive = downloadActive
    offline.refreshSyncStatus()
  },

  ...(offlineBehaviour().hasForceDownload && {
    /** Lets the offline data handler download new data now. Without a network, calls `onComplete` at once. */
    forceDownloadLightSync(onComplete?: () => void): void {
      if (offline.isOnline()) download(() => runIfFunction(onComplete))
      else runIfFunction(onComplete)
    },
  }),
}

/**
 * Checks whether the server responds. If it doesn't, `isOnline` returns false until a later ping succeeds or the
 * browser reports a network.
 */
function startPing(): void {
  pingCount++
  const pingNumber = pingCount
  const handleResult = (isReachable: boolean) => {
    clearTimeout(timeout)
    const isOutdated = pingNumber < newestPingWithResult
    if (isOutdated) return
    newestPingWithResult = pingNumber
    if (isReachable) offline.reset()
    else offline.forceOffline()
  }
  const timeout = setTimeout(() => handleResult(false), pingTimeout)
  dataSources.ping(() => handleResult(true), { onAnyError: () => handleResult(false) })
}

/**
 * Lets the offline data handler download new data. Until the end, icons in the page headers show that data is being
 * transferred.
 */
function download(onEnd: () => void): void {
  offline.setDownloadActive(true)
  getOfflineDataHandler().updateCacheByLightSync(() => {
    offline.setDownloadActive(false)
    onEnd()
  })
}

/** The regular download of new data, which is skipped without a network. */
function downloadRegularly(): void {
  const scheduleNextDownload = () => {
    if (offlineBehaviour().tasksRescheduleThemselves) setTimeout(downloadRegularly, offline._syncDownloadTimerInMs)
  }
  if (offline.isOnline()) download(scheduleNextDownload)
  else scheduleNextDownload()
}

function checkUpdateQueue(): void {
  const handler = getOfflineDataHandler()
  const scheduleNextCheck = () => setTimeout(checkUpdateQueue, offline._updateQueueTimerInMs)
  if (offlineBehaviour().tasksRescheduleThemselves) handler.checkUpdateQueue(scheduleNextCheck)
  else handler.checkUpdateQueue()
}

/** Returns the parents of these icons in all page headers. `networkStatusHeader` expects them instead of the icons. */
function findIconContainers(iconSelector: string): HTMLElement[] {
  const icons = document.body.querySelectorAll(`[data-role="pageHeader"] ${iconSelector}`)
  return [...icons].map(icon => icon.parentElement!)
}
