/** Starts the app on a generation's start page: installs the hooks, requests the user, and chooses the language. */
import { leaveWhenUnauthorized } from '../account/leaving.ts'
import { installServerHooks } from '../account/serverAccess.ts'
import { type TokenUser, vorhold } from '../account/vorhold.ts'
import { listen } from '../core/events.ts'
import { hooks } from '../core/hooks.ts'
import { loadLocale, loadMessages, locale } from '../core/locale.ts'
import '../core/appReady.ts'
import { deviceTimeout, isAppClientType } from '../platform/bridge.ts'
import { profile } from './generations.ts'
import { chooseLanguage } from './language.ts'
import { getPageTransition } from './pageTransition.ts'
import { selectFloor } from './select.ts'
import { app } from './shell.ts'

export function startGeneration(): void {
  installHooks()
  // Sends the request now, because phones wait for the device before they start. The response is cached.
  vorhold.currentUser()
  listen(document, 'appReady', () => {
    if (isAppClientType()) setTimeout(start, deviceTimeout)
    // Starts after all listeners of this event, because organisations' scripts set their hooks and texts in theirs.
    else queueMicrotask(start)
  })
}

function installHooks(): void {
  hooks.getPageTransition = getPageTransition
  hooks.selectFloor = selectFloor
  hooks.onUnauthorized = leaveWhenUnauthorized
  installServerHooks()
}

function start(): void {
  vorhold.currentUser().done(showApp, hooks.onUnauthorized)
}

function showApp(user: TokenUser): void {
  loadTexts(user)
  app.loadMainPageContainer(user)
}

function loadTexts(user: TokenUser): void {
  const { translatedTexts, englishTexts } = profile
  if (translatedTexts === 'none') {
    loadMessages(englishTexts)
    return
  }
  locale.languageCode = chooseLanguage(user, window.location.search)
  if (translatedTexts === 'all') loadLocale()
  else loadMessages()
  document.documentElement.lang = locale.languageCode
}
