/** Connects the offline handler to the data server of the user who was signed in when the page was loaded. */
import { vorhold } from '../../account/vorhold.ts'
import type { FailedResponse } from '../../core/failedResponse.ts'
import { settings } from '../../core/settings.ts'
import type { Connect } from './sharedQueue.ts'

const tokenIdAtLoad = vorhold.getCurrentTokenId()

export const connectAsUser: Connect = async () => {
  const { userEmail, organisationDatasourceUris } = await requestUser()
  // If another user has signed in since, for instance in another tab, the response may be about that user.
  if (vorhold.getCurrentTokenId() !== tokenIdAtLoad) {
    throw new Error('Another user has signed in: load the page again.')
  }
  const baseUrl = organisationDatasourceUris[settings.commonMobile.dataSourceTypes.dataManager]
  if (baseUrl == null) throw new Error('The organisation has no data server.')
  const headers = { tdAppId: String(vorhold.settings.applicationId), tdTokenId: String(tokenIdAtLoad) }
  return { user: userEmail, baseUrl, headers }
}

/** The last request for the user that has failed for another reason than a refused token, such as a missing network. */
let failedUserRequest: unknown

async function requestUser() {
  // `vorhold.currentUser` caches its result, even a failure. Without the cached result, it sends a new request.
  if (vorhold._currentUserDeferred === failedUserRequest) vorhold._currentUserDeferred = undefined
  const userRequest = vorhold.currentUser()
  try {
    return await userRequest
  } catch (failure) {
    const isTokenRefused = (failure as FailedResponse).status === 401
    if (!isTokenRefused) failedUserRequest = userRequest
    const isSignedIn = tokenIdAtLoad && !isTokenRefused
    throw new Error(isSignedIn ? 'The server did not send your user data.' : 'Nobody is signed in.')
  }
}
