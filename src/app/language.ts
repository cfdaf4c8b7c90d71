/** Chooses the language of the user interface. */
import type { TokenUser } from '../account/vorhold.ts'
import { settings } from '../core/settings.ts'

/** Returns the language in the page's address, or else the user's, the organisation's, or the default one. */
export function chooseLanguage(user: TokenUser, addressQuery: string): string {
  return (
    new URLSearchParams(addressQuery).get('lang') ||
    user.userUserSettings.global?.uiLang ||
    user.organisationOrganisationSettings.global?.uiLang ||
    settings.commonMobile.application.defaultLanguage
  )
}
