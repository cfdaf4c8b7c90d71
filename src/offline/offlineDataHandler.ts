/**
 * The interface of the offline data handler, which stores data and changes on the device and synchronises both with the
 * server. The framework has no handler: an organisation whose pages work without a network must write one and install
 * it as `$.offlineDataHandler`.
 */
import { hooks } from '../core/hooks.ts'

export interface OfflineDataHandler {
  sync(): void
  /** Downloads new data. Must call `onEnd` once at the end, even after a failure. */
  updateCacheByLightSync(onEnd: () => void): void
  checkUpdateQueue(onEnd?: () => void): void
  /** Calls back with a record that has a field for each change that waits for upload. */
  getSyncObject(onResponse: (waitingChanges: object | null | undefined) => void): void
  /**
   * Stores a change. `operationId` is one of `operationIds`. The page doesn't wait for the server: it gets the response
   * that the handler passes to `onResponse`.
   */
  updateDataByCBID(operationId: number, args: unknown, onResponse: (response: unknown) => void): void
  /** Reads data. `operationId` is one of `operationIds`. The response must have the same form as the server's. */
  getDataByCBID(operationId: number, args: unknown, onResponse: (response: unknown) => void): void
  /**
   * Called when the server has responded to a read operation. The page gets the returned value instead of `response`.
   * `requestStart` is the value of `performance.now()` at the time of the request.
   */
  received?(operationId: number, args: unknown, response: unknown, requestStart?: number): unknown
  /** Whether there are changes that must reach the server before any new one. */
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
