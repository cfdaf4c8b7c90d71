/**
 * The app's first page. It opens the start page of the generation that the user's organisation has, or the sign-in page
 * if there is no valid token. Other pages return to the launcher when the user has signed in or out, or if a server
 * refuses the user.
 */
import '../components/theme.css'
import '../components/frame/spinner.css'
import './entrance.css'
import './launcher.css'
import './waiting.css'
import { isRefusedRepeatedly } from '../account/leaving.ts'
import { deleteStoredCredentials, initSecureStorage, readStoredCredentials } from '../account/secureStorage.ts'
import { type TokenUser, vorhold } from '../account/vorhold.ts'
import { whenDeviceReady } from '../platform/bridge.ts'

const { applicationIndexUrl, loginPageUrl, validApplicationVersions } = vorhold.settings

whenDeviceReady(() => openAppWithToken(signInWithStoredCredentials))

/**
 * Opens the app if the stored token is valid. Otherwise calls `onInvalidToken`. If the token is valid, but the server
 * refuses to return the user's record, calls `onUserRefused`.
 */
function openAppWithToken(onInvalidToken: () => void, onUserRefused = onInvalidToken) {
  initSecureStorage()
  vorhold.validateAuthentication().done(() => {
    vorhold.currentUser().done(openApp, ({ status }) => {
      if (status === 401) onUserRefused()
      else openSignInPage()
    })
  }, onInvalidToken)
}

function openApp(user: TokenUser) {
  const generation = vorhold.getUserInfo(user, vorhold.userInfoType.APPLICATION_VERSION) ?? ''
  if (!validApplicationVersions.includes(generation)) signOutOfOutdatedApp()
  else if (isRefusedRepeatedly()) showRefusalMessage()
  else location.replace(applicationIndexUrl.replace('<APPVERSION>', generation))
}

function signOutOfOutdatedApp() {
  alert('Your app version is out-of-date, please update it to the newest version to proceed...')
  vorhold.revokeCurrentUserToken()
  // This waits for the deletion, because the browser would cancel it if the user left the page earlier.
  deleteStoredCredentials().done(openSignInPage)
}

/**
 * Signs the user in with the credentials that are remembered on the phone. Opens the sign-in page if there are none, or
 * if the server doesn't accept them or the new token.
 */
function signInWithStoredCredentials() {
  readStoredCredentials().done(credentials => {
    if (!credentials) {
      openSignInPage()
      return
    }
    console.info('REUSING SECURE STORAGE')
    // If these credentials were kept, each start would use them again.
    const onRefused = () => deleteStoredCredentials().done(openSignInPage)
    const onSignedIn = () => openAppWithToken(openSignInPage, onRefused)
    vorhold.authenticate(credentials, onSignedIn, onRefused)
  })
}

function openSignInPage() {
  location.replace(loginPageUrl)
}

/** Shows that the servers have refused the user several times, with a button that opens the sign-in page. */
function showRefusalMessage() {
  document.querySelector('.bodyLoad')!.remove()
  const message = document.getElementById('refused')!
  message.hidden = false
  message.querySelector('button')!.addEventListener('click', openSignInPage)
}
