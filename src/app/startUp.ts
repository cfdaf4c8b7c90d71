/** Starts the app: installs its hooks, loads the signed-in user's record, and then loads the texts and the pages. */
import { leaveWhenUserChanges, openLauncherWhenUnauthorized } from '../account/leaving.ts'
import { installServerHooks } from '../account/serverAccess.ts'
import { type TokenUser, vorhold } from '../account/vorhold.ts'
import { listen } from '../core/events.ts'
import { hooks } from '../core/hooks.ts'
import { loadAppTexts, loadLocale, locale } from '../core/locale.ts'
import '../core/appReady.ts'
import { deviceTimeout, isAppClientType } from '../platform/bridge.ts'
import { profile } from './generations.ts'
import { chooseLanguage } from './language.ts'
import { getPageTransition } from './pageTransition.ts'
import { selectFloor } from './select.ts'
import { app } from './shell.ts'

export function startApp(): void {
  installHooks()
  leaveWhenUserChanges()
  preloadUser()
  listen(document, 'appReady', () => {
    if (isAppClientType()) setTimeout(showAppWhenUserIsLoaded, deviceTimeout)
    // Waits until all listeners of the event have run: organisations' scripts set hooks and texts in their listeners.
    else queueMicrotask(showAppWhenUserIsLoaded)
  })
}

/**
 * Requests the user's record early, so that the response can arrive while the app still waits for other scripts or, on
 * phones, for the device. `showAppWhenUserIsLoaded` uses the same request.
 */
function preloadUser(): void {
  vorhold.currentUser()
}

function installHooks(): void {
  hooks.getPageTransition = getPageTransition
  hooks.selectFloor = selectFloor
  hooks.onUnauthorized = openLauncherWhenUnauthorized
  installServerHooks()
}

function showAppWhenUserIsLoaded(): void {
  vorhold.currentUser().done(showApp, hooks.onUnauthorized)
}

function showApp(user: TokenUser): void {
  loadTexts(user)
  app.loadMainPageContainer(user)
}

function loadTexts(user: TokenUser): void {
  const { translatedTexts, englishTexts } = profile
  if (translatedTexts === 'none') {
    loadAppTexts(englishTexts)
    return
  }
  locale.languageCode = chooseLanguage(user, window.location.search)
  const isFrameworkTranslated = translatedTexts === 'all'
  if (isFrameworkTranslated) loadLocale()
  else loadAppTexts()
  document.documentElement.lang = locale.languageCode
}
