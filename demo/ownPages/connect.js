// Connects the library to the organisation's servers, as the user who is signed in to the app.
import './library/base.js'

/** Opens the app's first page, where the user can sign in. */
const leave = () => location.replace('index.html')

// The page keeps this token, even if somebody else signs in to the app in another tab.
const tokenId = vorhold.getCurrentTokenId()
/** The signed-in user. Without one, the scripts that import this file don't run. */
export const user = await new Promise(onLoaded => vorhold.currentUser().done(onLoaded, leave))

$.getDatasourceUri = (type, onFound) => onFound(user.organisationDatasourceUris[type])
$.setRequestHeaders = request => {
  request.setRequestHeader('tdAppId', vorhold.settings.applicationId)
  request.setRequestHeader('tdTokenId', tokenId)
}
$.onUnauthorized = ({ status }) => {
  // After the status 403, the user stays: they may only lack the permission for a single request.
  if (status === 401) leave()
}

$.languageCode = user.userUserSettings.global?.uiLang ?? 'en'
$.loadLocale()
