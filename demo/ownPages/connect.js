// Connects the library to the organisation's servers, as the user who is signed in to the app.
import './library/base.js'

/** Opens the app's first page, where the user can sign in. */
const leave = () => location.replace('index.html')

vorhold.currentUser().fail(leave)
export const user = await vorhold.currentUser()

$.getDatasourceUri = (type, onFound) => onFound(user.organisationDatasourceUris[type])
$.setRequestHeaders = request => {
  request.setRequestHeader('tdAppId', vorhold.settings.applicationId)
  request.setRequestHeader('tdTokenId', vorhold.getCurrentTokenId())
}
$.onUnauthorized = ({ status }) => {
  // After the status 403, the user stays: they may only lack the permission for a single request.
  if (status === 401) leave()
}

$.languageCode = user.userUserSettings.global?.uiLang ?? 'en'
$.loadLocale()
