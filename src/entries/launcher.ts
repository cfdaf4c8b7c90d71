/**
 * The app's entry page, at every start and whenever a page sends the user back: on into the app generation that their
 * organisation runs, or to the sign-in page.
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

whenDeviceReady(() => start(signInAgain))

function start(onInvalidToken: () => void) {
  initSecureStorage()
  vorhold.validateAuthentication().done(() => {
    vorhold.currentUser().done(openApp, openSignInPage)
  }, onInvalidToken)
}

function openApp(user: TokenUser) {
  const generation = vorhold.getUserInfo(user, vorhold.userInfoType.APPLICATION_VERSION) ?? ''
  if (!validApplicationVersions.includes(generation)) return refuseOutdatedApp()
  if (isRefusedRepeatedly()) return showRefusal()
  location.replace(applicationIndexUrl.replace('<APPVERSION>', generation))
}

function refuseOutdatedApp() {
  alert('Your app version is out-of-date, please update it to the newest version to proceed...')
  vorhold.revokeCurrentUserToken()
  // A phone deletes it in its own time, and stops when the page is left.
  deleteStoredCredentials().done(openSignInPage)
}

/** Tries once in the life of the page: a server that refuses each new token would keep it trying for ever. */
function signInAgain() {
  readStoredCredentials().done(credentials => {
    if (!credentials) return openSignInPage()
    console.info('REUSING SECURE STORAGE')
    vorhold.authenticate(
      credentials,
      () => start(openSignInPage),
      () => deleteStoredCredentials().done(openSignInPage),
    )
  })
}

function openSignInPage() {
  location.replace(loginPageUrl)
}

function showRefusal() {
  document.querySelector('.bodyLoad')!.remove()
  const message = document.getElementById('refused')!
  message.hidden = false
  message.querySelector('button')!.addEventListener('click', openSignInPage)
}
