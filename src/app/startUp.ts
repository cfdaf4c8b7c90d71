/** Starts a generation: installs the app's answers to the framework's hooks, chooses the language, loads the pages. */
import { leaveIfTokenRefused } from '../account/leaving.ts'
import { sendRequestsAsUser } from '../account/serverAccess.ts'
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
  // Asked at once, so that a phone has the answer when its wait is over.
  vorhold.currentUser()
  listen(document, 'appReady', () => {
    if (isAppClientType()) setTimeout(start, deviceTimeout)
    // Scripts that an organisation has added set their hooks and texts in their own handlers, which may follow this one.
    else queueMicrotask(start)
  })
}

function installHooks(): void {
  hooks.getPageTransition = getPageTransition
  hooks.selectFloor = selectFloor
  hooks.onUnauthorized = leaveIfTokenRefused
  sendRequestsAsUser()
}

function start(): void {
  vorhold.currentUser().done(showApp, hooks.onUnauthorized)
}

function showApp(user: TokenUser): void {
  const { translates, words } = profile
  if (translates !== 'nothing') {
    locale.languageCode = chooseLanguage(user, window.location.search)
    if (translates === 'everything') loadLocale()
    else loadMessages()
    document.documentElement.lang = locale.languageCode
  } else loadMessages(words)
  app.loadMainPageContainer(user)
}
