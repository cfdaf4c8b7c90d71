/** The ways back to the launcher: the user has signed in, logs out, or is refused by a server. */
import { deferred, type Result } from '../core/deferred.ts'
import { forgetCredentials } from './secureStorage.ts'
import { type Answer, vorhold } from './vorhold.ts'

const refusalsKey = 'roomvio.refusals'
const aMinute = 60_000
const bearable = 3

/** From any page one folder below it. */
export function openLauncher(): void {
  location.replace('../index.html')
}

/** A page that is on its way out stays so: refusals that arrive now change nothing. */
let isLeaving = false

/**
 * Revokes the token. The result comes when the page may be left: when the device has deleted the remembered
 * credentials, or the launcher would sign the user straight in again.
 */
export function logOut(): Result<void, Answer> {
  isLeaving = true
  const end = deferred<void, Answer>()
  vorhold.revokeCurrentUserToken().done(
    () => forgetCredentials().done(() => end.succeed()),
    refusal => {
      if (refusal.status === 401) forgetCredentials().done(() => end.fail(refusal))
      else end.fail(refusal)
    },
  )
  return end
}

/**
 * Leaves for the launcher after a 401 or 403, which may meet many requests of one page. The launcher reopens the app
 * for a valid token, so refusals are counted for it: see `isRefusedRepeatedly`.
 */
export function leaveRefused(): void {
  if (isLeaving) return
  isLeaving = true
  sessionStorage.setItem(refusalsKey, JSON.stringify([...recentRefusals(), Date.now()]))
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
