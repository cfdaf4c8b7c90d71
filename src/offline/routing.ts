/**
 * Decides where the call of an offline operation goes: to the server, or to the handler that has the data stored on the
 * device.
 */
import type { Framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { formAt } from '../core/versions.ts'
import type { OfflineOperation } from './operations/declare.ts'

/**
 * Stores data and changes on the device, and synchronises both with the server. An organisation's page that works
 * without a network must bring its own handler: the framework only calls it.
 */
export interface OfflineDataHandler {
  sync(): void
  /** Downloads new data. Must call back once at the end, also after a failure. */
  updateCacheByLightSync(onEnd: () => void): void
  checkUpdateQueue(onEnd?: () => void): void
  /** Calls back with the changes that wait for upload: a record, which is empty if there are none. */
  getSyncObject(onAnswer: (waitingChanges: object | null | undefined) => void): void
  updateDataByCBID(CBID: number, args: unknown, onAnswer: (answer: unknown) => void): void
  getDataByCBID(CBID: number, args: unknown, onAnswer: (answer: unknown) => void): void
  /**
   * Called with each response to a read operation that came from the server. The caller gets what this returns.
   * `requestedAt` is the time of the request, in terms of `performance.now()`.
   */
  received?(CBID: number, args: unknown, answer: unknown, requestedAt?: number): unknown
  /** Whether there are changes that must reach the server before any new one. */
  hasChanges?(): boolean
}

declare module '../core/hooks.ts' {
  interface Hooks {
    offlineDataHandler?: OfflineDataHandler
  }
}

export interface OfflineCall {
  operation: OfflineOperation
  args: unknown
  onSuccess: ((response: unknown) => void) | undefined
  /** Sends the call to the server, whose response goes to the caller. Absent if the operation never uses the server. */
  callServer?: (() => void) | undefined
  prefersHandler: boolean
  prefersServer: boolean
}

interface RoutingForm {
  /** Whether a call goes to the server if there is a network. */
  usesServer(call: OfflineCall): boolean
  /** Whether the console shows how long the handler took for each response. */
  logsDuration: boolean
}

const routingFormOf = (framework: Framework) =>
  formAt<RoutingForm>(
    {
      '1.35': { usesServer: ({ prefersServer }) => prefersServer, logsDuration: true },
      '2.0': { logsDuration: false },
      '2.4': { usesServer: () => true },
      '2.5': { usesServer: ({ prefersHandler }) => !prefersHandler },
    },
    framework,
  )

export function createRouter(framework: Framework, isOnline: () => boolean): (call: OfflineCall) => void {
  const { usesServer, logsDuration } = routingFormOf(framework)
  return call => {
    const { operation, args, onSuccess, callServer } = call
    const handler = hooks.offlineDataHandler
    // If a new change went directly to the server, the older ones would arrive later and overwrite it.
    const mustQueue = operation.isWrite && handler?.hasChanges?.() === true
    if (callServer && !mustQueue && usesServer(call) && isOnline()) {
      callServer()
      return
    }
    if (!handler) throw new Error('No offlineDataHandler is installed, and the server is out of reach.')
    const start = Date.now()
    const onAnswer = (answer: unknown) => {
      if (logsDuration) console.log(`Offline Call [CBID=${operation.CBID}] TIME: ${Date.now() - start} ms.`)
      onSuccess?.(answer)
    }
    if (operation.isWrite) handler.updateDataByCBID(operation.CBID, args, onAnswer)
    else handler.getDataByCBID(operation.CBID, args, onAnswer)
  }
}
