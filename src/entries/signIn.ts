/** The sign-in page. After a successful sign-in it returns to the launcher, which opens the app. */
import '../components/theme.css'
import '../components/frame/spinner.css'
import './entrance.css'
import './signIn.css'
import './waiting.css'
import { clearRefusals, openLauncher } from '../account/leaving.ts'
import { initSecureStorage } from '../account/secureStorage.ts'
import { vorhold } from '../account/vorhold.ts'
import { deferred } from '../core/deferred.ts'
import { whenDeviceReady } from '../platform/bridge.ts'

const form = document.forms.namedItem('loginForm')!
const getInput = (name: string) => form.elements.namedItem(name) as HTMLInputElement
const submitButton = form.querySelector('button')!
const rememberCheckbox = getInput('remember_password')

const deviceReady = deferred()
whenDeviceReady(deviceReady.succeed)

getInput('vorhold_applicationid').value = String(vorhold.settings.applicationId)
getInput('vorhold_successredirecturi').value = vorhold.settings.authorisationSuccessRedirectUri
form.addEventListener('submit', signIn)
rememberCheckbox.addEventListener('click', () => deviceReady.result.done(checkScreenLock))
// Keeps the focus in the text field. If it lost the focus, `handleBlur` would scroll the page, and the tap would miss
// the checkbox.
rememberCheckbox.labels![0]!.addEventListener('mousedown', event => event.preventDefault())
for (const name of ['vorhold_useremail', 'vorhold_userpassword']) {
  const input = getInput(name)
  input.addEventListener('focus', () => input.scrollIntoView())
  input.addEventListener('blur', handleBlur)
}

let isSigningIn = false

function signIn(event: SubmitEvent) {
  event.preventDefault()
  // A tap on the button can submit the form twice: first in `handleBlur`, then with the button's click event.
  if (isSigningIn) return
  isSigningIn = true
  const credentials = serializeForm()
  document.getElementById('cover')!.hidden = false
  document.querySelector('main')!.inert = true
  deviceReady.result.done(() => vorhold.authenticate(credentials, onSignedIn, showFailedAttempt))
}

function onSignedIn() {
  clearRefusals()
  openLauncher()
}

function showFailedAttempt() {
  location.replace('login.html?failedAttempt=true')
}

function serializeForm(): string {
  return [...new FormData(form)]
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join('&')
}

/**
 * Unticks "Remember my password" if the phone has no screen lock, because it can't store the password securely then.
 */
function checkScreenLock() {
  initSecureStorage(({ isSecure }) => {
    if (isSecure || !rememberCheckbox.checked) return
    alert('Please enable the screen lock on your device. This app cannot operate securely without it.')
    rememberCheckbox.checked = false
  })
}

/**
 * Scrolls back to the top when a text field loses the focus. This moves the submit button. If the user has just tapped
 * the button, the browser may not raise its click event, so this function submits the form.
 */
function handleBlur(event: FocusEvent) {
  scrollTo(0, 0)
  if (event.relatedTarget === submitButton) form.requestSubmit()
}
