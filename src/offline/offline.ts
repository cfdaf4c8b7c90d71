/**
 * Keeps track of whether the page has a network: it listens to the browser's events and pings the organisation's
 * server. Also starts the regular tasks of the offline data handler, and shows the state of both in the page headers.
 * Nothing runs before a script calls `init`.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import { networkStatusHeader } from '../components/frame/networkStatusHeader.ts'
import { runIfFunction } from '../core/callbacks.ts'
import { framework } from '../core/framework.ts'
import { behaviourAt } from '../core/versions.ts'
import { getOfflineDataHandler } from './offlineDataHandler.ts'

interface OfflineBehaviour {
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

const offlineBehaviour = () =>
  behaviourAt<OfflineBehaviour>(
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
 * Milliseconds after which a ping counts as failed. Without this timeout, it could take minutes if the server can't be
 * reached.
 */
const pingTimeout = 10_000

let isStarted = false
let latestPingNumber = 0
/** The number of the latest ping that has succeeded or failed. The results of earlier pings are ignored. */
let latestFinishedPing = 0

export const offline = {
  _forceOffline: false,
  _forceOnline: false,
  _syncTimerInMs: 5000,
  _syncTimerNetworkStatusInMs: offlineBehaviour().networkCheckInterval,
  _syncDownloadTimerInMs: 10_000,
  _updateQueueTimerInMs: 200,
  /** Set by the handler while it uploads changes. */
  _uploadIsActive: false,
  _downloadIsActive: false,

  init(): void {
    if (isStarted) return
    const handler = getOfflineDataHandler()
    isStarted = true
    window.addEventListener('offline', () => offline.forceOffline())
    window.addEventListener('online', () => offline.reset())
    const schedule = offlineBehaviour().usesIntervals ? setInterval : setTimeout
    schedule(handler.sync.bind(handler), offline._syncTimerInMs)
    schedule(downloadRegularly, offline._syncDownloadTimerInMs)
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
    const { networkIconSelector, usesIntervals } = offlineBehaviour()
    ping()
    for (const element of findIconContainers(networkIconSelector)) {
      networkStatusHeader(element, 'setNetworkStatus', isOnline)
    }
    offline.refreshSyncStatus()
    if (!usesIntervals) setTimeout(() => offline.checkNetworkStatus(), offline._syncTimerNetworkStatusInMs)
  },

  /** Shows in the page headers whether changes wait for upload, and whether data is being transferred. */
  refreshSyncStatus(): void {
    getOfflineDataHandler().getSyncObject(waitingChanges => {
      const hasWaitingChanges = Object.keys(waitingChanges ?? {}).length > 0
      const isTransferring = offline._uploadIsActive === true || offline._downloadIsActive === true
      const isOnline = offline.isOnline()
      for (const element of findIconContainers(offlineBehaviour().syncIconSelector)) {
        networkStatusHeader(element, 'setSyncStatus', isOnline, isTransferring, hasWaitingChanges)
      }
    })
  },

  setDownloadActive(downloadActive: boolean): void {
    offline._downloadIsActive = downloadActive
    offline.refreshSyncStatus()
  },

  ...(offlineBehaviour().hasForceDownload && {
    /** Downloads new data now. Without a network, only calls back. */
    forceDownloadLightSync(onComplete?: () => void): void {
      if (offline.isOnline()) download(() => runIfFunction(onComplete))
      else runIfFunction(onComplete)
    },
  }),
}

/** Pings the server. After a failure, the page is offline. After a success, the browser's state counts again. */
function ping(): void {
  latestPingNumber++
  const pingNumber = latestPingNumber
  const finishPing = (isReachable: boolean) => {
    clearTimeout(timeout)
    const isOutdated = pingNumber < latestFinishedPing
    if (isOutdated) return
    latestFinishedPing = pingNumber
    if (isReachable) offline.reset()
    else offline.forceOffline()
  }
  const timeout = setTimeout(finishPing, pingTimeout, false)
  dataSources.ping(() => finishPing(true), { onAnyError: () => finishPing(false) })
}

/** Lets the handler download new data. Meanwhile, the page headers show that data is being transferred. */
function download(onEnd: () => void): void {
  offline.setDownloadActive(true)
  getOfflineDataHandler().updateCacheByLightSync(() => {
    offline.setDownloadActive(false)
    onEnd()
  })
}

/** Downloads new data if there is a network. Schedules the next download if the framework version has no intervals. */
function downloadRegularly(): void {
  const scheduleNextDownload = () => {
    if (!offlineBehaviour().usesIntervals) setTimeout(downloadRegularly, offline._syncDownloadTimerInMs)
  }
  if (offline.isOnline()) download(scheduleNextDownload)
  else scheduleNextDownload()
}

function checkUpdateQueue(): void {
  const handler = getOfflineDataHandler()
  if (offlineBehaviour().usesIntervals) handler.checkUpdateQueue()
  else handler.checkUpdateQueue(() => setTimeout(checkUpdateQueue, offline._updateQueueTimerInMs))
}

/** Returns the elements in the page headers that contain the icons. */
function findIconContainers(iconSelector: string): HTMLElement[] {
  const icons = document.body.querySelectorAll(`[data-role="pageHeader"] ${iconSelector}`)
  return [...icons].map(icon => icon.parentElement!)
}
