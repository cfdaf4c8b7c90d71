/** How the handler reaches the server of the user who was signed in when the page was opened. */
import { vorhold } from '../../account/vorhold.ts'
import { settings } from '../../core/settings.ts'
import type { Host } from './handler.ts'

const tokenId = vorhold.getCurrentTokenId()

/** For the page a failure stands for its whole life. Here it may have been the network's, and the next try asks anew. */
let failed: unknown

export const connectAsUser: Host['connect'] = () =>
  new Promise((resolve, reject) => {
    if (vorhold._currentUserDeferred === failed) vorhold._currentUserDeferred = undefined
    const asked = vorhold.currentUser()
    asked.done(
      user => {
        const base = user.organisationDatasourceUris[settings.commonMobile.dataSourceTypes.dataManager]
        // The record may be that of another user, who has signed in since in another tab.
        if (vorhold.getCurrentTokenId() !== tokenId) reject(new Error('Somebody has signed in: load the page again.'))
        else if (base == null) reject(new Error('The organisation has no data server.'))
        else {
          const headers = { tdAppId: String(vorhold.settings.applicationId), tdTokenId: String(tokenId) }
          resolve({ user: user.userEmail, base, headers })
        }
      },
      ({ status }) => {
        if (status !== 401) failed = asked
        reject(new Error(status === 401 || !tokenId ? 'Nobody is signed in.' : 'The server did not tell who you are.'))
      },
    )
  })
