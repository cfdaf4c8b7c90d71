/** Chooses the language of the app when it starts. */
import type { TokenUser } from '../account/vorhold.ts'
import { settings } from '../core/settings.ts'

/**
 * Returns the code of the language: the URL's parameter `lang`, the user's setting, the setting of the user's
 * organisation, or the default language, whichever is found first.
 */
export function chooseLanguage(user: TokenUser, urlQuery: string): string {
  return (
    new URLSearchParams(urlQuery).get('lang') ||
    user.userUserSettings.global?.uiLang ||
    user.organisationOrganisationSettings.global?.uiLang ||
    settings.commonMobile.application.defaultLanguage
  )
}
