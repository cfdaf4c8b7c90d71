/** How the handler reaches the server of the user who was signed in when the page was opened. */
import { vorhold } from '../../account/vorhold.ts'
import { settings } from '../../core/settings.ts'
import type { Host } from './handler.ts'

const tokenId = vorhold.getCurrentTokenId()

export const connectAsUser: Host['connect'] = () =>
  new Promise((resolve, reject) => {
    vorhold.currentUser().done(
      user => {
        const base = user.organisationDatasourceUris[settings.commonMobile.dataSourceTypes.dataManager]
        // The record may be that of another user, who has signed in since in another tab.
        if (vorhold.getCurrentTokenId() !== tokenId) reject(new Error('Somebody has signed in: load the page again.'))
        else if (!base) reject(new Error('The organisation has no data server.'))
        else {
          const headers = { tdAppId: String(vorhold.settings.applicationId), tdTokenId: String(tokenId) }
          resolve({ user: user.userEmail, base, headers })
        }
      },
      () => reject(new Error('Nobody is signed in.')),
    )
  })
