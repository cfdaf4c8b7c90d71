/**
 * Provides the operations of the catalogue that also work without a network. They have the same names and arguments as
 * in `dataSources`, but the response comes either from the server or from the data on the device.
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
// Components with the option `offlineSupport` get the operations through this hook: they can't import this module.
hooks.offlineDataManager = offlineDataManager
