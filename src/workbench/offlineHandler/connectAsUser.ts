/** Connects the offline handler to the data server of the user who was signed in when the page was loaded. */
import { vorhold } from '../../account/vorhold.ts'
import { settings } from '../../core/settings.ts'
import type { Connect } from './sharedQueue.ts'

const tokenIdAtLoad = vorhold.getCurrentTokenId()

/** The last request for the user that has failed for another reason than a refused token, such as a missing network. */
let failedUserRequest: unknown

export const connectAsUser: Connect = () =>
  new Promise((resolve, reject) => {
    // `vorhold.currentUser` caches its result, even a failure. Without the cached result, it sends a new request.
    if (vorhold._currentUserDeferred === failedUserRequest) vorhold._currentUserDeferred = undefined
    const userRequest = vorhold.currentUser()
    userRequest.done(
      user => {
        const baseUrl = user.organisationDatasourceUris[settings.commonMobile.dataSourceTypes.dataManager]
        // If another user has signed in since, for instance in another tab, the record may be that user's.
        if (vorhold.getCurrentTokenId() !== tokenIdAtLoad) {
          reject(new Error('Somebody has signed in: load the page again.'))
        } else if (baseUrl == null) {
          reject(new Error('The organisation has no data server.'))
        } else {
          const headers = { tdAppId: String(vorhold.settings.applicationId), tdTokenId: String(tokenIdAtLoad) }
          resolve({ user: user.userEmail, baseUrl, headers })
        }
      },
      ({ status }) => {
        if (status !== 401) failedUserRequest = userRequest
        const isSignedIn = status !== 401 && tokenIdAtLoad
        reject(new Error(isSignedIn ? 'The server did not tell who you are.' : 'Nobody is signed in.'))
      },
    )
  })
