/** Returns to the launcher: after signing in, after logging out, and when a server refuses the user. */
import { deferred, type Result } from '../core/deferred.ts'
import { hasUnsavedWork, saveTypedText } from '../core/unsavedWork.ts'
import { deleteStoredCredentials } from './secureStorage.ts'
import { type VorholdResponse, vorhold } from './vorhold.ts'

const refusalsKey = 'roomvio.refusals'
const oneSecond = 1000
const oneMinute = 60_000
const maxRefusals = 3

/** Whether this page is already being left. Further refusals are then ignored. */
let isLeaving = false
/** Whether this page has counted a refusal. Many requests may be refused at once, so each page counts only one. */
let isRefusalCounted = false

/** Opens the launcher. The page that calls this must be one folder below it, as `v2_6/index.html` is. */
export function openLauncher(): void {
  saveTypedText()
  const willBrowserAsk = hasUnsavedWork()
  // If the browser asks whether to leave the page, this call returns after the user has answered.
  location.replace('../index.html')
  if (!willBrowserAsk) return
  // If the user has chosen to stay, later refusals must open the launcher again. The delay skips the refusals of
  // requests that had already been sent.
  setTimeout(() => {
    isLeaving = false
  }, oneSecond)
}

/**
 * Logs the user out: revokes the token on the server, and deletes the user's data on this device without waiting for
 * the response. Otherwise, if the app was closed too early, the next person on this device would be in the user's
 * account.
 *
 * Don't leave the page before the result has settled: the device may still be deleting the remembered credentials, with
 * which the launcher would sign the user in again. The result fails if the token may still be valid.
 */
export function logOut(): Result<void, VorholdResponse> {
  isLeaving = true
  const { result, succeed, fail } = deferred<void, VorholdResponse>()
  // The revocation must come first: its request contains the token, which `onNotAuthorized` deletes.
  const revocation = vorhold.revokeCurrentUserToken()
  vorhold.onNotAuthorized()
  deleteStoredCredentials().done(() => {
    revocation.done(succeed, failure => {
      const isTokenInvalid = failure.status === 401
      if (isTokenInvalid) succeed()
      else fail(failure)
    })
  })
  return result
}

let isValidating = false

/**
 * Opens the launcher after a server has refused the user or, without an argument, after a log-out. A 403 may only mean
 * that the user lacks a right, so the page then stays open if the token is still valid.
 */
export function leaveIfTokenRefused(refusal?: { status: number }): void {
  if (!refusal) {
    openLauncher()
    return
  }
  const mayOnlyLackRight = refusal.status === 403
  if (!mayOnlyLackRight) {
    leaveAfterRefusal()
    return
  }
  if (isValidating) return
  isValidating = true
  vorhold.validateAuthentication().done(
    () => {
      isValidating = false
    },
    ({ status }) => {
      isValidating = false
      // Other failures, such as a network error, don't mean that the token is invalid.
      if (status === 401 || status === 403) leaveAfterRefusal()
    },
  )
}

/**
 * Counts a refusal and opens the launcher. With a valid token the launcher opens the app again, where the next request
 * may be refused too: the count lets `isRefusedRepeatedly` end this loop.
 */
function leaveAfterRefusal(): void {
  if (isLeaving) return
  isLeaving = true
  if (!isRefusalCounted) sessionStorage.setItem(refusalsKey, JSON.stringify([...recentRefusals(), Date.now()]))
  isRefusalCounted = true
  openLauncher()
}

/** Whether servers have refused the user so often in the last minute that the launcher shouldn't open the app again. */
export function isRefusedRepeatedly(): boolean {
  return recentRefusals().length >= maxRefusals
}

export function clearRefusals(): void {
  sessionStorage.removeItem(refusalsKey)
}

function recentRefusals(): number[] {
  const times: number[] = JSON.parse(sessionStorage.getItem(refusalsKey) ?? '[]')
  return times.filter(time => time > Date.now() - oneMinute)
}
