/** The calls to the organisation's servers, on `$`. */
import { hooks } from '../core/hooks.ts'
import { publish } from '../core/library/publish.ts'
import { dataSources, dataSourceWrapper, getServerTime } from './dataSources.ts'
import { beforeSend } from './transport.ts'

publish({
  // `security.onUnauthorized` is one of the hooks.
  dataManager: { beforeSend, dataSources, dataTypes: { JSON: 'json', TEXT: 'text' }, security: hooks },
  dataSourceWrapper,
  getServerTime,
})
