/** The user-interface language: the address's, else the user's, else the organisation's, else the app's own. */
import type { TokenUser } from '../account/vorhold.ts'
import { settings } from '../core/settings.ts'

export function chooseLanguage(user: TokenUser, addressQuery: string): string {
  return (
    new URLSearchParams(addressQuery).get('lang') ||
    user.userUserSettings.global?.uiLang ||
    user.organisationOrganisationSettings.global?.uiLang ||
    settings.commonMobile.application.defaultLanguage
  )
}
