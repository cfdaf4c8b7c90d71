/**
 * Decides whether the server or the offline data handler responds to the call of an operation. The handler has data
 * that is stored on the device.
 */
import type { Framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { behaviourAt } from '../core/versions.ts'
import { getOfflineDataHandler } from './offlineDataHandler.ts'

export type Destination = 'server' | 'offlineHandler'

export interface OfflineCall {
  /** The id of the operation, one of `operationIds`. */
  operationId: number
  /** Whether the operation changes data. */
  isWrite: boolean
  /** The arguments in the form that the offline data handler expects. */
  offlineHandlerArgs: unknown
  onSuccess: ((response: unknown) => void) | undefined
  /** Sends the call to the server, and the response to the caller. Undefined if only the handler may respond. */
  callServer: (() => void) | undefined
  /** Where the call should go if there is a network. Some framework versions ignore this. */
  preferredDestination: Destination | undefined
}

interface RoutingBehaviour {
  usesServerIfOnline(preferredDestination: Destination | undefined): boolean
  /** Whether the time that the offline data handler needs for each response is logged to the console. */
  logsDuration: boolean
}

const routingBehaviourOf = (framework: Framework) =>
  behaviourAt<RoutingBehaviour>(
    {
      '1.35': { usesServerIfOnline: preferredDestination => preferredDestination === 'server', logsDuration: true },
      '2.0': { logsDuration: false },
      '2.4': { usesServerIfOnline: () => true },
      '2.5': { usesServerIfOnline: preferredDestination => preferredDestination !== 'offlineHandler' },
    },
    framework,
  )

/** Creates a function that sends each call either to the server or to the offline data handler. */
export function createRouter(framework: Framework, isOnline: () => boolean): (call: OfflineCall) => void {
  const { usesServerIfOnline, logsDuration } = routingBehaviourOf(framework)
  return call => {
    // If a new change went directly to the server, older ones would arrive later and overwrite it.
    const mustWaitForOlderChanges = call.isWrite && hooks.offlineDataHandler?.hasChanges?.() === true
    const canUseServer = !mustWaitForOlderChanges && usesServerIfOnline(call.preferredDestination) && isOnline()
    if (call.callServer && canUseServer) call.callServer()
    else callHandler(call, logsDuration)
  }
}

function callHandler(
  { operationId, isWrite, offlineHandlerArgs, onSuccess }: OfflineCall,
  logsDuration: boolean,
): void {
  const handler = getOfflineDataHandler()
  const startTime = Date.now()
  const onResponse = (response: unknown) => {
    if (logsDuration) console.log(`Offline Call [CBID=${operationId}] TIME: ${Date.now() - startTime} ms.`)
    onSuccess?.(response)
  }
  if (isWrite) handler.updateDataByCBID(operationId, offlineHandlerArgs, onResponse)
  else handler.getDataByCBID(operationId, offlineHandlerArgs, onResponse)
}
