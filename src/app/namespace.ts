/**
 * The shared namespace `$` and the Vorhold client, for the console and for scripts that an organisation adds to its
 * pages. The app's own code imports modules. A hook that is set here takes effect from then on.
 */
import '../account/pageLogin.ts'
import { vorhold } from '../account/vorhold.ts'
import { dataSources, dataSourceWrapper, getServerTime } from '../catalogue/dataSources.ts'
import * as activation from '../components/frame/activatePage.ts'
import * as markup from '../components/frame/loadPageContainer.ts'
import { transitions } from '../components/frame/transitions.ts'
import * as access from '../core/access.ts'
import * as avatars from '../core/avatars.ts'
import * as browser from '../core/browser.ts'
import * as component from '../core/component.ts'
import * as enums from '../core/enums.ts'
import * as files from '../core/files.ts'
import * as durations from '../core/format/durations.ts'
import { format } from '../core/format/text.ts'
import * as values from '../core/format/values.ts'
import { hooks } from '../core/hooks.ts'
import * as elementUtilities from '../core/library/elementUtilities.ts'
import { readLanguageFile } from '../core/library/languageFile.ts'
import * as utilities from '../core/library/utilities.ts'
import * as validation from '../core/library/validation.ts'
import { loadLocale, locale, messagesAll, msgMobileCommonAll } from '../core/locale.ts'
import * as mentions from '../core/mentions.ts'
import * as names from '../core/names.ts'
import * as refusals from '../core/refusals.ts'
import { settings } from '../core/settings.ts'
import * as weeks from '../core/weeks.ts'
import { getClientType, isAppClientType } from '../platform/bridge.ts'
import * as currentNode from './currentNode.ts'
import * as select from './select.ts'
import { loadMainPageContainer, pageHistory, signalPageContainerLoading } from './shell.ts'

const shared = {
  ...access,
  ...activation,
  ...avatars,
  ...browser,
  ...component,
  ...currentNode,
  ...durations,
  ...elementUtilities,
  ...enums,
  ...files,
  ...markup,
  ...mentions,
  ...names,
  ...refusals,
  ...select,
  ...utilities,
  ...validation,
  ...values,
  ...weeks,
  app: { history: pageHistory, loadMainPageContainer },
  // `security.onUnauthorized` is one of the hooks.
  dataManager: { dataSources, security: hooks },
  dataSourceWrapper,
  format,
  getClientType,
  getServerTime,
  isAppClientType,
  loadLocale,
  messagesAll,
  msgMobileCommonAll,
  readLanguageFile,
  settings,
  signalPageContainerLoading,
  transitions,
}

// One object with the hooks, so that setting one here replaces it; the active texts are read anew each time.
Object.assign(window, {
  $: Object.defineProperties(Object.assign(hooks, shared), {
    languageCode: {
      get: () => locale.languageCode,
      set(code: string) {
        locale.languageCode = code
      },
    },
    messages: { get: () => locale.messages },
  }),
  vorhold,
})
Object.defineProperty(window, 'msgMobileCommon', { get: () => locale.msgMobileCommon })
