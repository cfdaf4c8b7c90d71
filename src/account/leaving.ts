/** Returns to the launcher: after signing in, after logging out, and when a server refuses the user. */
import { deferred, type Result } from '../core/deferred.ts'
import { hooks } from '../core/hooks.ts'
import { hasUnsavedWork, saveTypedText } from '../core/unsavedWork.ts'
import { credentialsDeletion } from './secureStorage.ts'
import { deleteUserData, isUserStillSignedIn, type VorholdResponse, vorhold } from './vorhold.ts'

const refusalsKey = 'roomvio.refusals'
const oneSecond = 1000
const oneMinute = 60_000
const maxRefusals = 3

/**
 * Whether this page does nothing when a server refuses the user. This is the case while the user is logging out, and
 * while the launcher is being opened.
 */
let ignoresRefusals = false
/**
 * Whether `countRefusal` has run on this page. Servers may refuse many requests at once, but these count as a single
 * refusal.
 */
let isRefusalCounted = false

/** Opens the launcher. The current page must be in a folder next to the launcher, such as `v2_6/index.html`. */
export function openLauncher(): void {
  ignoresRefusals = true
  // With credentials that the device is still deleting, the launcher would sign the user in again.
  credentialsDeletion.done(leavePage)
}

function leavePage(): void {
  saveTypedText()
  const canUserStay = hasUnsavedWork()
  // If there is unsaved work, the browser asks for confirmation. This call then returns after the user has answered.
  location.replace('../index.html')
  // During the delay, the page still ignores the refusals of requests that have already been sent.
  if (canUserStay) setTimeout(stopIgnoringRefusals, oneSecond)
}

/**
 * Called when the launcher should have been opened, but the user has chosen to stay on the page. The next time a server
 * refuses the user, the page tries again to open the launcher.
 */
function stopIgnoringRefusals(): void {
  ignoresRefusals = false
}

/**
 * Leaves the page when its user is no longer signed in: after a log-out or another user's sign-in in another tab, or when
 * the browser's back button brings the page back after a log-out.
 */
export function leaveWhenUserChanges(): void {
  let tokenId = vorhold.getCurrentTokenId()
  const checkToken = () => {
    const previousTokenId = tokenId
    tokenId = vorhold.getCurrentTokenId()
    if (tokenId === previousTokenId) return
    isUserStillSignedIn().done(isSignedIn => {
      if (isSignedIn) return
      // Typed text is saved before the page is left, but it must not be saved in the name of the next user.
      tokenId = previousTokenId
      vorhold.getCurrentTokenId = () => previousTokenId
      hooks.onUnauthorized()
    })
  }
  addEventListener('storage', checkToken)
  addEventListener('pageshow', ({ persisted: isBroughtBack }) => {
    if (isBroughtBack) checkToken()
  })
}

/**
 * Logs the user out: revokes the token on the server, and deletes the user's data on this device. The deletion doesn't
 * wait for the server's response. Otherwise, if the user closed the app too early, the next person on this device would
 * be signed in to the user's account.
 *
 * Don't leave the page before the result has settled. It fails if the token may still be valid.
 */
export function logOut(): Result<void, VorholdResponse> {
  ignoresRefusals = true
  const { result, succeed, fail } = deferred<void, VorholdResponse>()
  // The revocation must come first: its request contains the token, which `deleteUserData` deletes.
  const revocation = vorhold.revokeCurrentUserToken()
  deleteUserData()
  revocation.done(succeed, failure => {
    const isTokenInvalid = failure.status === 401
    if (isTokenInvalid) succeed()
    else fail(failure)
  })
  return result
}

/**
 * Opens the launcher after a log-out, or after a server has refused the user's token. `refusal` is the server's
 * response, and missing after a log-out.
 */
export function openLauncherWhenUnauthorized(refusal?: { status: number }): void {
  const isLogOut = !refusal
  if (isLogOut) openLauncher()
  else if (refusal.status === 403) openLauncherIfTokenInvalid()
  else openLauncherAfterRefusal()
}

let isValidating = false

/**
 * Handles the status 403. It may only mean that the user lacks a permission, so the page stays open if the token is
 * still valid.
 */
function openLauncherIfTokenInvalid(): void {
  if (isValidating) return
  isValidating = true
  const onValid = () => {
    isValidating = false
  }
  const onFailure = ({ status }: VorholdResponse) => {
    isValidating = false
    // Other failures, such as a network error, don't mean that the token is invalid.
    const isTokenInvalid = status === 401 || status === 403
    if (isTokenInvalid) openLauncherAfterRefusal()
  }
  vorhold.validateAuthentication().done(onValid, onFailure)
}

/**
 * Opens the launcher because a server has refused the user. If the token is still valid, the launcher opens the app
 * again, and its requests may be refused again. `isRefusedRepeatedly` uses the counted refusals to end this loop.
 */
function openLauncherAfterRefusal(): void {
  if (ignoresRefusals) return
  if (!isRefusalCounted) countRefusal()
  openLauncher()
}

function countRefusal(): void {
  const refusalTimes = [...getRecentRefusals(), Date.now()]
  sessionStorage.setItem(refusalsKey, JSON.stringify(refusalTimes))
  isRefusalCounted = true
}

/** Whether servers have refused the user so often in the last minute that the launcher shouldn't open the app again. */
export function isRefusedRepeatedly(): boolean {
  return getRecentRefusals().length >= maxRefusals
}

export function clearRefusals(): void {
  sessionStorage.removeItem(refusalsKey)
}

/** Returns the times in the last minute at which a server refused the user. */
function getRecentRefusals(): number[] {
  const times: number[] = JSON.parse(sessionStorage.getItem(refusalsKey) ?? '[]')
  return times.filter(time => time > Date.now() - oneMinute)
}
