/** Lets the REST catalogue send its requests to the organisation's servers as the signed-in user. */
import { hooks } from '../core/hooks.ts'
import { vorhold } from './vorhold.ts'

/** Installs two hooks: one finds a server's URL in the user's record, the other adds the user's token to requests. */
export function installServerHooks(): void {
  hooks.getDatasourceUri = (type, callback) => {
    vorhold.currentUser().done(user => callback(user.organisationDatasourceUris?.[type]))
  }
  hooks.setRequestHeaders = request => {
    request.setRequestHeader('tdAppId', String(vorhold.settings.applicationId))
    request.setRequestHeader('tdTokenId', String(vorhold.getCurrentTokenId()))
  }
}
