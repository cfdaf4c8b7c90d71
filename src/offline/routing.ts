/**
 * Decides where the call of an offline operation goes: to the server, or to the offline data handler, which has stored
 * data on the device.
 */
import type { Framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { behaviourAt } from '../core/versions.ts'
import { getOfflineDataHandler } from './offlineDataHandler.ts'

export type Destination = 'server' | 'handler'

export interface OfflineCall {
  /** The number of the operation, one of `cbids`. */
  CBID: number
  /** Whether the operation changes data. */
  isWrite: boolean
  /** The arguments as the handler gets them. */
  handlerArgs: unknown
  onSuccess: ((response: unknown) => void) | undefined
  /** Sends the call to the server, whose response goes to the caller. Undefined if the server has no such operation. */
  callServer: (() => void) | undefined
  /** Where the call should go if there is a network. Not all framework versions respect it. */
  preferredDestination: Destination | undefined
}

interface RoutingBehaviour {
  /** Whether a call goes to the server if there is a network. */
  usesServer(preferredDestination: Destination | undefined): boolean
  /** Whether the console shows how long the handler took for each response. */
  logsDuration: boolean
}

const routingBehaviourOf = (framework: Framework) =>
  behaviourAt<RoutingBehaviour>(
    {
      '1.35': { usesServer: preferredDestination => preferredDestination === 'server', logsDuration: true },
      '2.0': { logsDuration: false },
      '2.4': { usesServer: () => true },
      '2.5': { usesServer: preferredDestination => preferredDestination !== 'handler' },
    },
    framework,
  )

/** Returns a function that passes each call on to the server or the handler. */
export function createRouter(framework: Framework, isOnline: () => boolean): (call: OfflineCall) => void {
  const { usesServer, logsDuration } = routingBehaviourOf(framework)
  return call => {
    const { callServer, isWrite, preferredDestination } = call
    // If a new change went directly to the server, older ones would arrive later and overwrite it.
    const mustWaitForOlderChanges = isWrite && hooks.offlineDataHandler?.hasChanges?.() === true
    if (callServer && !mustWaitForOlderChanges && usesServer(preferredDestination) && isOnline()) callServer()
    else callHandler(call, logsDuration)
  }
}

function callHandler({ CBID, isWrite, handlerArgs, onSuccess }: OfflineCall, logsDuration: boolean): void {
  const handler = getOfflineDataHandler()
  const start = Date.now()
  const onResponse = (response: unknown) => {
    if (logsDuration) console.log(`Offline Call [CBID=${CBID}] TIME: ${Date.now() - start} ms.`)
    onSuccess?.(response)
  }
  if (isWrite) handler.updateDataByCBID(CBID, handlerArgs, onResponse)
  else handler.getDataByCBID(CBID, handlerArgs, onResponse)
}
