/**
 * The catalogue of the page's framework version. All data about buildings, rooms and people comes from its operations:
 *
 *     dataSources.building.floors.get(7, { orderBy: 'name' }, showFloors, { onAnyError: showFailure })
 */

import type { FailedResponse } from '../core/failedResponse.ts'
import { framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { createOperationCatalogue } from './catalogue.ts'
import type { Catalogue } from './catalogueTypes.ts'
import { dispatchFailure, type RequestEvents } from './requestEvents.ts'
import { createBrowserTransport } from './transport.ts'
import type { FrameworkVersion } from './versions.ts'

/** The operations of the page's framework version. Their types are always those of the newest version. */
export const dataSources: Catalogue<'2.6'> = createOperationCatalogue({
  framework: framework.version as '2.6',
  transport: createBrowserTransport(framework),
})

/** Returns `dataSources` with the types of an older framework version, for code that only runs in that version. */
export function dataSourcesTypedFor<V extends FrameworkVersion>(_version: V): Catalogue<V> {
  return dataSources as unknown as Catalogue<V>
}

/**
 * Returns the operations for a component with the option `offlineSupport`. With `true`, these are the operations that
 * also work offline, if a script has installed them. Call this function for each request, because scripts can install
 * them at any time.
 */
export function chooseDataSources(offlineSupport: boolean | undefined): typeof dataSources {
  const offlineDataSources = offlineSupport === true ? hooks.offlineDataManager?.dataSources : undefined
  return (offlineDataSources ?? dataSources) as typeof dataSources
}

/**
 * Calls an operation and returns a promise of its response. A failure rejects the promise and also runs the callbacks
 * in `events`. After the status 401 or 403, the hook `onUnauthorized` runs twice: the operation calls it, and
 * `dispatchFailure` calls it again.
 */
export function callAsPromise<Arguments extends unknown[], Response>(
  operation: (...args: [...Arguments, onSuccess: (response: Response) => void, events: RequestEvents]) => void,
  args: Arguments,
  events?: RequestEvents,
): Promise<Response> {
  return new Promise((resolve, reject) => {
    const onAnyError = (failure: FailedResponse) => {
      dispatchFailure(failure, events)
      reject(failure)
    }
    operation(...args, resolve, { onAnyError })
  })
}

/**
 * Returns the server's current time in milliseconds, or the device's time if the request fails. Exists since framework
 * 2.2.
 */
export async function getServerTime(): Promise<number> {
  const start = Date.now()
  const responseText = await callAsPromise(dataSources.settings.server.time.get, []).catch(() => '')
  const requestDuration = Date.now() - start
  return (Number(responseText) || Date.now()) + requestDuration
}
