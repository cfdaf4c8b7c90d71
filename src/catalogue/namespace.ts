/** The calls to the organisation's servers, on `$`. */
import { hooks } from '../core/hooks.ts'
import { publish } from '../core/library/publish.ts'
import { dataSources, dataSourceWrapper, getServerTime } from './dataSources.ts'

publish({
  // `security.onUnauthorized` is one of the hooks.
  dataManager: { dataSources, security: hooks },
  dataSourceWrapper,
  getServerTime,
})
