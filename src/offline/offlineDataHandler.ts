/**
 * The interface of the offline data handler, which stores data and changes on the device and synchronises both with the
 * server. The framework has no handler: an organisation whose pages work without a network must write one and install
 * it as `$.offlineDataHandler`. `demo/ownPages/offlineDataHandler.js` is a small example.
 *
 * `offline.init` starts the regular calls of the first four functions. The other functions are called when a page uses
 * the operations in `$.offlineDataManager.dataSources`. `operations/operationIds.ts` lists the ids of these operations,
 * `operations/operations.ts` their parameters, and `operations/declare.ts` explains which `args` the handler gets.
 */
import { hooks } from '../core/hooks.ts'

export interface OfflineDataHandler {
  /**
   * Uploads the stored changes. Called every 5 seconds, also without a network. Before framework 2.5, called only once,
   * 5 seconds after `offline.init`.
   */
  sync(): void
  /**
   * Downloads new data. Called every 10 seconds if there is a network, and by `offline.forceDownloadLightSync`. Must
   * call `onEnd` once at the end, even after a failure. Before framework 2.5, the 10 seconds begin with that call.
   */
  updateCacheByLightSync(onEnd: () => void): void
  /**
   * Uploads new changes without the delay of `sync`. Called every 200 milliseconds, also without a network. Before
   * framework 2.5, must call `onEnd`, and is called again 200 milliseconds later.
   */
  checkUpdateQueue(onEnd?: () => void): void
  /**
   * Calls back with a record that has a field for each change that waits for upload. Called whenever the icons in the
   * page headers are updated: at each check of the network, and when a download begins or ends.
   */
  getSyncObject(onResponse: (waitingChanges: object | null | undefined) => void): void
  /**
   * Stores a change. Called once for each change that doesn't go directly to the server: if there is no network, if
   * `hasChanges` returns true, or if the operation always uses the handler. `routing.ts` has the differences between
   * framework versions. The page doesn't wait for the server: it gets the response that the handler passes to
   * `onResponse`. The handler can't report a failure to the page.
   */
  updateDataByCBID(operationId: number, args: unknown, onResponse: (response: unknown) => void): void
  /**
   * Reads data. Called once for each read operation that doesn't go to the server, usually because there is no network.
   * The response must have the same form as the server's.
   */
  getDataByCBID(operationId: number, args: unknown, onResponse: (response: unknown) => void): void
  /**
   * Called when the server has responded to a read operation. The page gets the returned value instead of `response`.
   * `requestStart` is the value of `performance.now()` at the time of the request.
   */
  received?(operationId: number, args: unknown, response: unknown, requestStart?: number): unknown
  /** Whether there are changes that must reach the server before any new one. Called before each change. */
  hasChanges?(): boolean
}

declare module '../core/hooks.ts' {
  interface Hooks {
    offlineDataHandler?: OfflineDataHandler
  }
}

export function getOfflineDataHandler(): OfflineDataHandler {
  if (hooks.offlineDataHandler) return hooks.offlineDataHandler
  throw new Error('Work without a network needs an offlineDataHandler, which no script has installed.')
}
