/** Publishes the operations of the data servers on `$` for organisations' scripts. */
import { hooks } from '../core/hooks.ts'
import { publish } from '../core/library/publish.ts'
import { callAsPromise, dataSources, getServerTime } from './dataSources.ts'
import { prepareRequest } from './transport.ts'

publish({
  dataManager: {
    beforeSend: prepareRequest,
    dataSources,
    dataTypes: { JSON: 'json', TEXT: 'text' },
    // Scripts assign a function to `security.onUnauthorized`. This sets the hook with the same name.
    security: hooks,
  },
  dataSourceWrapper: callAsPromise,
  getServerTime,
})
