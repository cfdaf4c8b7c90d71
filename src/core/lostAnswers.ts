/**
 * A server may have made a change although its answer was lost: what was to be changed, read again, tells. In a lift or a
 * cellar the network is soon back, and nobody needs to hear that it was away.
 */
import { longestSilence } from '../platform/http.ts'
import { deferred, type Result } from './deferred.ts'
import type { FailedResponse } from './refusals.ts'

/** How long people wait for the network, or for the look after a server's silence. */
const patience = 10_000

/** A slow server may still be at a change whose answer is lost: for so long it is looked for again, once a second. */
export const longLook = 4000

/**
 * The change, whose failure counts only when it isn't found made, or nothing can be read. Without an answer, undefined.
 * `again` makes it once more where no answer had come.
 */
export function orFoundMade<Answer, Read>(
  change: Result<Answer, FailedResponse>,
  read: () => Result<Read, FailedResponse>,
  isMade: (now: Read) => boolean,
  lookTime = longLook,
  again?: () => Result<Answer | undefined, FailedResponse>,
): Result<Answer | undefined, FailedResponse> {
  const { result, succeed, fail } = deferred<Answer | undefined, FailedResponse>()
  const start = performance.now()
  change.done(succeed, failed => {
    const isLost = !isAnswer(failed)
    const giveUp = () => fail(failed)
    if (!isLost && failed.status === 400) return giveUp()
    const wasSilent = performance.now() - start >= longestSilence
    const goOn = again && isLost && !wasSilent ? () => again().done(succeed, fail) : giveUp
    const usualTime = isLost ? lookTime : 0
    let firstLook = 0
    const look = () => {
      firstLook ||= performance.now()
      const lookOn = (time: number, orElse: () => void) => {
        if (performance.now() < firstLook + time) setTimeout(look, 1000)
        else orElse()
      }
      read().done(
        now => (isMade(now) ? succeed(undefined) : lookOn(usualTime, goOn)),
        // A phone that changes its network says that it has one before it does.
        unread => lookOn(navigator.onLine && !isAnswer(unread) ? longLook : usualTime, giveUp),
      )
    }
    // Nobody waits for a silent server twice as long.
    if (wasSilent) setTimeout(giveUp, patience)
    if (isLost) networkBack().done(look)
    else look()
  })
  return result
}

/**
 * The same for a change that is surely found when it was made: one that isn't is made once more. That is at once, since most
 * do no harm when they are made twice. What would be there twice, such as a comment, takes a `longLook` before.
 */
export function orMadeAgain<Answer, Read>(
  change: () => Result<Answer, FailedResponse>,
  read: () => Result<Read, FailedResponse>,
  isMade: (now: Read) => boolean,
  lookTime = 0,
): Result<Answer | undefined, FailedResponse> {
  const make = (again?: () => Result<Answer | undefined, FailedResponse>) =>
    orFoundMade(change(), read, isMade, lookTime, again)
  return make(() => make())
}

/** Where no answer came, there is no status, or no text. */
const isAnswer = ({ status, responseText }: FailedResponse) => status > 0 && typeof responseText === 'string'

/** Ends when the browser has a network, or has had none for too long. */
function networkBack(): Result<void, never> {
  const { result, succeed } = deferred<void, never>()
  // The browser learns late that the network is gone, a new one stumbles at first, and a server may still be at the change.
  const pause = (next: () => void) => setTimeout(next, 1000)
  pause(() => {
    if (navigator.onLine) return succeed()
    addEventListener('online', () => pause(succeed), { once: true })
    setTimeout(succeed, patience)
  })
  return result
}

/** Null for a record that is gone. */
export function orNone<Answer>(request: Result<Answer, FailedResponse>): Result<Answer | null, FailedResponse> {
  const { result, succeed, fail } = deferred<Answer | null, FailedResponse>()
  request.done(succeed, failed => (failed.status === 404 ? succeed(null) : fail(failed)))
  return result
}
