/**
 * The catalogue of the page's own framework: everything that the app knows of buildings, rooms and people comes through
 * it.
 *
 *     dataSources.building.floors.get(7, { orderBy: 'name' }, floors => list(floors), { onComplete: endLoading })
 */

import type { FailedResponse } from '../core/failedResponse.ts'
import { framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { createCatalogue } from './catalogue.ts'
import type { Catalogue } from './catalogueTypes.ts'
import { dispatchFailure, type RequestEvents } from './requestEvents.ts'
import { browserTransport } from './transport.ts'
import type { FrameworkVersion } from './versions.ts'

/** Typed as the newest framework has it. */
export const dataSources: Catalogue<'2.6'> = createCatalogue({
  framework: framework.version as '2.6',
  transport: browserTransport(framework),
})

/** The same catalogue, typed as an older framework has it: for code that runs there only. */
export function dataSourcesTypedFor<V extends FrameworkVersion>(_version: V): Catalogue<V> {
  return dataSources as unknown as Catalogue<V>
}

/**
 * For components with an option `offlineSupport`: the operations that answer without a network too, where a script has
 * brought them. Looked up at each call.
 */
export function chooseDataSources(offlineSupport: boolean | undefined): typeof dataSources {
  const offline = offlineSupport === true ? hooks.offlineDataManager : undefined
  return (offline?.dataSources ?? dataSources) as typeof dataSources
}

/**
 * Calls an operation and promises its answer. A failure is told to the caller's `events` as well, so after a refusal
 * `hooks.onUnauthorized` runs twice.
 */
export function dataSourceWrapper<Arguments extends unknown[], Answer>(
  operation: (...args: [...Arguments, onSuccess: (answer: Answer) => void, events: RequestEvents]) => void,
  args: Arguments,
  events?: RequestEvents,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const onAnyError = (failed: FailedResponse) => {
      dispatchFailure(failed, events)
      reject(failed)
    }
    operation(...args, resolve, { onAnyError })
  })
}

/** The server's time in milliseconds; the device's own when the server does not tell one. From framework 2.2 on. */
export async function getServerTime(): Promise<number> {
  const start = Date.now()
  const text = await dataSourceWrapper(dataSources.settings.server.time.get, []).catch(() => '')
  return (Number(text) || Date.now()) + (Date.now() - start)
}
