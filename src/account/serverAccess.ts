/** How a page of a signed-in user reaches the organisation's servers. */
import { hooks } from '../core/hooks.ts'
import { vorhold } from './vorhold.ts'

/** The user's record tells where the servers are, and their token opens them. */
export function reachServersAsUser(): void {
  hooks.getDatasourceUri = (type, callback) => {
    vorhold.currentUser().done(user => callback(user.organisationDatasourceUris?.[type]))
  }
  hooks.setRequestHeaders = request => {
    request.setRequestHeader('tdAppId', String(vorhold.settings.applicationId))
    request.setRequestHeader('tdTokenId', String(vorhold.getCurrentTokenId()))
  }
}
