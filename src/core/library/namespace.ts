/**
 * Publishes the core's functions and texts on `$` for organisations' scripts, and the framework's texts in the current
 * language as `window.msgMobileCommon`.
 */
import { getClientType, isAppClientType } from '../../platform/bridge.ts'
import { avatarFromName, stringToColor } from '../avatars.ts'
import { getHashParameters, isLandscape, removeHash } from '../browser.ts'
import { runIfFunction } from '../callbacks.ts'
import { flagInitialized, isInitialized, isNotInitialized } from '../component.ts'
import { refTypes, updateTypes } from '../enums.ts'
import {
  exceptionTypes,
  isFailedResponseMatching,
  isFailedResponseMatchingBadEntityException,
  isFailedResponseMatchingIllegalOperationException,
} from '../failedResponse.ts'
import { getMimeTypeFromFileName, saveAndOpenFile } from '../files.ts'
import { formatTimeLength, lengthHoursAndMinutesOutputFromMillis, secondsToTimeString } from '../format/durations.ts'
import { format } from '../format/text.ts'
import {
  formatArea,
  formatAs,
  formatCountDecimal,
  formatCountInteger,
  formatCurrency,
  formatDate,
  formatDateTime,
  formatDecimal,
  formatInteger,
  formatPercentDecimal,
  formatPercentInteger,
  formatTime,
  formatUTCDate,
  formatUTCDateTime,
  formatUTCTime,
} from '../format/values.ts'
import { loadLocale, locale, messagesAll, msgMobileCommonAll, replaceFrameworkTable } from '../locale.ts'
import { extractTaggedUsersFromCommentBody, highlightTaggedUsersFromCommentBody } from '../mentions.ts'
import {
  buildComponentName,
  buildingOutput,
  buildNavigationNodeAscendantsPath,
  buildNavigationNodeName,
  buildOrganisationName,
  buildPersonName,
  buildWorkspaceTypeName,
  componentOutput,
  floorOutput,
  navigationFolderOutput,
  outdoorOutput,
  workspaceOutput,
} from '../names.ts'
import { settings } from '../settings.ts'
import { generateElementId, moveDown, moveUp } from '../siblings.ts'
import { formatWeek, getNumberOfWeeksInYear, getWeekNumberOfDate } from '../weeks.ts'
import {
  addClickListeners,
  addSVGClass,
  getTransformToElement,
  hasSVGClass,
  removeSVGClass,
} from './elementUtilities.ts'
import { switchLanguage } from './languageFile.ts'
import { publish } from './publish.ts'
import { registerComponent } from './registerComponent.ts'
import { areListsEqual, uniqueArray } from './utilities.ts'
import { validatePhoneNumber, validateUrl } from './validation.ts'

// The keys are the names that scripts call, so renaming an import that is listed in shorthand
// would rename it on `$` too; `clickDblClick`, `compare` and `readLanguageFile` differ from their
// functions for that reason. `publish.ts` has already published the hooks when this runs, so a
// hook's name must not appear here: it would be reported as published twice and replace the hook's
// accessors. If a script has set a plain record such as `settings` before, entries missing here
// are copied into the core's own object, while existing entries keep the core's value.
// `Object(window.$)` allows for a page without `$`.
publish({
  addSVGClass,
  avatarFromName,
  buildComponentName,
  buildingOutput,
  buildNavigationNodeAscendantsPath,
  buildNavigationNodeName,
  buildOrganisationName,
  buildPersonName,
  buildWorkspaceTypeName,
  clickDblClick: addClickListeners,
  compare: areListsEqual,
  componentOutput,
  exceptionTypes,
  extractTaggedUsersFromCommentBody,
  flagInitialized,
  floorOutput,
  // If the page's own scripts have already defined `$.format`, their function must stay. `publish` would replace it.
  ...(typeof Object(window.$).format !== 'function' && { format }),
  formatArea,
  formatAs,
  formatCountDecimal,
  formatCountInteger,
  formatCurrency,
  formatDate,
  formatDateTime,
  formatDecimal,
  formatInteger,
  formatPercentDecimal,
  formatPercentInteger,
  formatTime,
  formatTimeLength,
  formatUTCDate,
  formatUTCDateTime,
  formatUTCTime,
  formatWeek,
  generateElementId,
  getClientType,
  getHashParameters,
  getMimeTypeFromFileName,
  getNumberOfWeeksInYear,
  getTransformToElement,
  getWeekNumberOfDate,
  hasSVGClass,
  highlightTaggedUsersFromCommentBody,
  isAppClientType,
  isFailedResponseMatching,
  isFailedResponseMatchingBadEntityException,
  isFailedResponseMatchingIllegalOperationException,
  isInitialized,
  isLandscape,
  isNotInitialized,
  lengthHoursAndMinutesOutputFromMillis,
  loadLocale,
  messagesAll,
  moveDown,
  moveUp,
  msgMobileCommonAll,
  navigationFolderOutput,
  outdoorOutput,
  readLanguageFile: switchLanguage,
  refTypes,
  registerComponent,
  removeHash,
  removeSVGClass,
  runIfFunction,
  saveAndOpenFile,
  secondsToTimeString,
  settings,
  stringToColor,
  uniqueArray,
  updateTypes,
  validatePhoneNumber,
  validateUrl,
  workspaceOutput,
  // An accessor instead of a value, because `publish` copies property descriptors: each read of
  // `$.languageCode` asks `locale` again, and a plain value would stay as it was at start.
  get languageCode() {
    return locale.languageCode
  },
  // Also runs during `publish`: if a script has set `$.languageCode = 'de'` before, that code is
  // passed to `locale` here and isn't lost. `$.readLanguageFile` later takes its language from the
  // same place.
  set languageCode(code) {
    locale.languageCode = code
  },
  // Without a setter, a table that a script has put on `$.messages` beforehand doesn't replace
  // this one. It only contributes the entries that `locale.messages` lacks at that moment.
  get messages() {
    return locale.messages
  },
})

// Stands on `window` and not on `$`, so `publish` plays no part and nothing is merged. Defining
// the property doesn't call the setter; only a later assignment to `msgMobileCommon` does, and it
// hands the new table to `replaceFrameworkTable` while the accessor stays in place.
Reflect.defineProperty(window, 'msgMobileCommon', {
  get: () => locale.msgMobileCommon,
  set: replaceFrameworkTable,
  configurable: true,
})
