/**
 * The catalogue's operations for whoever works without a network too: called like those of `dataSources`, and answered by
 * the server or by the device's own data.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import { framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { offline } from './offline.ts'
import { createOfflineDataSources, type OfflineDataSources } from './operations/offlineDataSources.ts'
import { routing } from './routing.ts'

/** Callers of lower floors look it up there at each call. */
export const offlineDataManager: { dataSources: OfflineDataSources } = {
  dataSources: createOfflineDataSources({
    framework,
    catalogue: dataSources,
    route: routing(framework, offline.isOnline),
  }),
}
hooks.offlineDataManager = offlineDataManager
