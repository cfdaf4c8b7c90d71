/**
 * Provides the operations of the catalogue that also work without a network. They are called like those of
 * `dataSources`. The response comes from the server or from the data on the device.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import { framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { offline } from './offline.ts'
import { createOfflineDataSources, type OfflineDataSources } from './operations/offlineDataSources.ts'
import { createRouter } from './routing.ts'

export const offlineDataManager: { dataSources: OfflineDataSources } = {
  dataSources: createOfflineDataSources({
    framework,
    catalogue: dataSources,
    route: createRouter(framework, offline.isOnline),
  }),
}
// Code in lower layers can't import this module, so it reads the hook at each call.
hooks.offlineDataManager = offlineDataManager
