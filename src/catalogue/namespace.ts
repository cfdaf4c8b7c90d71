/** Publishes the operations of the data servers on `$`, for organisations' scripts. */
import { hooks } from '../core/hooks.ts'
import { publish } from '../core/library/publish.ts'
import { dataSources, dataSourceWrapper, getServerTime } from './dataSources.ts'
import { beforeSend } from './transport.ts'

publish({
  // Scripts set `security.onUnauthorized`, which is one of the hooks.
  dataManager: { beforeSend, dataSources, dataTypes: { JSON: 'json', TEXT: 'text' }, security: hooks },
  dataSourceWrapper,
  getServerTime,
})
