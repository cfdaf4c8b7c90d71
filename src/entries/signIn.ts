/** The sign-in page: hands the filled-in form to the Vorhold client and goes back to the launcher. */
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
const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement
const submitButton = form.querySelector('button')!
const rememberBox = field('remember_password')

const deviceReady = deferred()
whenDeviceReady(deviceReady.succeed)

field('vorhold_applicationid').value = String(vorhold.settings.applicationId)
field('vorhold_successredirecturi').value = vorhold.settings.authorisationSuccessRedirectUri
form.addEventListener('submit', signIn)
rememberBox.addEventListener('click', () => deviceReady.result.done(checkScreenLock))
// The field keeps the focus: losing it scrolls the page, and the box away from under the finger.
rememberBox.labels![0]!.addEventListener('mousedown', event => event.preventDefault())
for (const name of ['vorhold_useremail', 'vorhold_userpassword']) {
  field(name).addEventListener('focus', () => field(name).scrollIntoView())
  field(name).addEventListener('blur', leaveField)
}

let isSigningIn = false

function signIn(event: SubmitEvent) {
  event.preventDefault()
  // A tap on the button arrives twice: as the focus that leaves the field, and as a click.
  if (isSigningIn) return
  isSigningIn = true
  const credentials = serialize(form)
  document.getElementById('cover')!.hidden = false
  document.querySelector('main')!.inert = true
  deviceReady.result.done(() => {
    vorhold.authenticate(
      credentials,
      () => {
        clearRefusals()
        openLauncher()
      },
      () => location.replace('login.html?failedAttempt=true'),
    )
  })
}

function serialize(filledIn: HTMLFormElement) {
  return [...new FormData(filledIn)].map(pair => pair.map(part => encodeURIComponent(String(part))).join('=')).join('&')
}

function checkScreenLock() {
  initSecureStorage(({ isSecure }) => {
    if (isSecure || !rememberBox.checked) return
    alert('Please enable the screen lock on your device. This app cannot operate securely without it.')
    rememberBox.checked = false
  })
}

function leaveField(event: FocusEvent) {
  scrollTo(0, 0)
  if (event.relatedTarget === submitButton) form.requestSubmit()
}
