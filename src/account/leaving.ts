/** The ways back to the launcher: the user has signed in, logs out, or is refused by a server. */
import { deferred, type Result } from '../core/deferred.ts'
import { isWorkUnsaved } from '../core/unsavedWork.ts'
import { forgetCredentials } from './secureStorage.ts'
import { type Answer, vorhold } from './vorhold.ts'

const refusalsKey = 'roomvio.refusals'
const aSecond = 1000
const aMinute = 60_000
const bearable = 3

/** A page that is on its way out stays so: refusals that arrive now change nothing. */
let isLeaving = false
/** The refusals of one page count as one. */
let isCounted = false

/** From any page one folder below it. */
export function openLauncher(): void {
  const mayStay = isWorkUnsaved()
  // Comes back when the user has answered the browser's question, if there is one.
  location.replace('../index.html')
  if (!mayStay) return
  // The next refusal leads here again, but for those of requests that were on their way.
  setTimeout(() => {
    isLeaving = false
  }, aSecond)
}

/**
 * Revokes the token, and forgets the user without waiting for the answer: the next person on this device must not be in
 * their account, also when the app is closed meanwhile. The result comes when the page may be left: when the device has
 * deleted the remembered credentials, or the launcher would sign the user straight in again. It fails when the token may
 * still be valid.
 */
export function logOut(): Result<void, Answer> {
  isLeaving = true
  const end = deferred<void, Answer>()
  // Signed with the token, and on its way.
  const revocation = vorhold.revokeCurrentUserToken()
  vorhold.onNotAuthorized()
  forgetCredentials().done(() => {
    revocation.done(end.succeed, refusal => (refusal.status === 401 ? end.succeed() : end.fail(refusal)))
  })
  return end.result
}

let isValidating = false

/**
 * Leaves for the launcher: at once for who has logged out, or after a refusal, which may meet many requests of one page.
 * A 403 may only be a right that the user lacks: they stay as long as their token is valid.
 */
export function leaveRefused(refusal?: { status: number }): void {
  if (refusal?.status !== 403) {
    if (refusal) leave()
    else openLauncher()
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
      // A server that doesn't answer says nothing about the token.
      if (status === 401 || status === 403) leave()
    },
  )
}

/** The launcher reopens the app for a valid token, so refusals are counted for it: see `isRefusedRepeatedly`. */
function leave(): void {
  if (isLeaving) return
  isLeaving = true
  if (!isCounted) sessionStorage.setItem(refusalsKey, JSON.stringify([...recentRefusals(), Date.now()]))
  isCounted = true
  openLauncher()
}

/** Whether opening the app again would only go round in circles. */
export function isRefusedRepeatedly(): boolean {
  return recentRefusals().length >= bearable
}

export function forgetRefusals(): void {
  sessionStorage.removeItem(refusalsKey)
}

function recentRefusals(): number[] {
  const times: number[] = JSON.parse(sessionStorage.getItem(refusalsKey) ?? '[]')
  return times.filter(time => time > Date.now() - aMinute)
}
