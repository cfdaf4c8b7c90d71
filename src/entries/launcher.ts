/**
 * The app's first page. It opens the start page of the generation that the user's organisation runs. If there is no
 * valid token, it opens the sign-in page. Other pages return here after signing in or out, or if a server refuses the
 * user.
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

/** Opens the app if the stored token is valid, and calls back otherwise. */
function openAppWithToken(onInvalidToken: () => void) {
  initSecureStorage()
  vorhold.validateAuthentication().done(() => {
    vorhold.currentUser().done(openApp, openSignInPage)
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
  // Must wait for the deletion: leaving the page earlier would cancel it.
  deleteStoredCredentials().done(openSignInPage)
}

/**
 * Signs the user in with the credentials that are remembered on the phone. If the server refuses the new token too,
 * this opens the sign-in page instead of trying again.
 */
function signInWithStoredCredentials() {
  readStoredCredentials().done(credentials => {
    if (!credentials) {
      openSignInPage()
      return
    }
    console.info('Signing in with the remembered credentials.')
    vorhold.authenticate(
      credentials,
      () => openAppWithToken(openSignInPage),
      () => deleteStoredCredentials().done(openSignInPage),
    )
  })
}

function openSignInPage() {
  location.replace(loginPageUrl)
}

/** Tells the user that the servers have refused them several times, and offers to open the sign-in page. */
function showRefusalMessage() {
  document.querySelector('.bodyLoad')!.remove()
  const message = document.getElementById('refused')!
  message.hidden = false
  message.querySelector('button')!.addEventListener('click', openSignInPage)
}
