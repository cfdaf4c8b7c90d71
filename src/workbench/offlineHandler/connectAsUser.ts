/** Connects the offline data handler to the data server of the user who was signed in when the page was loaded. */
import { vorhold } from '../../account/vorhold.ts'
import type { FailedResponse } from '../../core/failedResponse.ts'
import { settings } from '../../core/settings.ts'
import type { Connect } from './sharedQueue.ts'

const tokenIdAtLoad = vorhold.getCurrentTokenId()

export const connectAsUser: Connect = async () => {
  const { userEmail, organisationDatasourceUris } = await fetchUser()
  // If another user has signed in since, for instance in another tab, the response may contain that user's data.
  if (vorhold.getCurrentTokenId() !== tokenIdAtLoad) {
    throw new Error('Another user has signed in: load the page again.')
  }
  const baseUrl = organisationDatasourceUris[settings.commonMobile.dataSourceTypes.dataManager]
  if (baseUrl == null) throw new Error('The organisation has no data server.')
  const headers = { tdAppId: String(vorhold.settings.applicationId), tdTokenId: String(tokenIdAtLoad) }
  return { user: userEmail, baseUrl, headers }
}

async function fetchUser() {
  const request = vorhold.currentUser()
  try {
    return await request
  } catch (failure) {
    clearCachedRequest(request)
    const isSignedIn = tokenIdAtLoad && (failure as FailedResponse).status !== 401
    throw new Error(isSignedIn ? 'The server did not send your user data.' : 'Nobody is signed in.')
  }
}

/** Makes the next call of `vorhold.currentUser` send a new request, instead of returning the failed one again. */
function clearCachedRequest(failedRequest: unknown): void {
  if (vorhold._currentUserDeferred === failedRequest) vorhold._currentUserDeferred = undefined
}
