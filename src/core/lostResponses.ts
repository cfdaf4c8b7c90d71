/**
 * A server may have made a change although its answer was lost: what was to be changed, read again, tells. In a lift or a
 * cellar the network is soon back, and nobody needs to hear that it was away.
 */
import { responseTimeout } from '../platform/http.ts'
import { deferred, type Result } from './deferred.ts'
import { type FailedResponse, hasResponse } from './failedResponse.ts'

/** How long people wait for the network, or for the look after a server's silence. */
const patience = 10_000

/** A slow server may still be at a change whose answer is lost: for so long it is looked for again, once a second. */
export const slowServerTime = 4000

/**
 * The change's own result, except that a failure counts only when the change isn't found made. Where only its answer was
 * lost, the result is undefined. `again` makes the change once more when it never arrived.
 */
export function recheckIfFailed<Answer, Read>(
  change: Result<Answer, FailedResponse>,
  read: () => Result<Read, FailedResponse>,
  isMade: (now: Read) => boolean,
  lookTime = slowServerTime,
  again?: () => Result<Answer | undefined, FailedResponse>,
): Result<Answer | undefined, FailedResponse> {
  const { result, succeed, fail } = deferred<Answer | undefined, FailedResponse>()
  const start = performance.now()
  change.done(succeed, async failed => {
    const isLost = !hasResponse(failed)
    if (!isLost && failed.status === 400) return fail(failed)
    const wasSilent = performance.now() - start >= responseTimeout
    // Nobody waits for a silent server twice as long.
    if (wasSilent) setTimeout(fail, patience, failed)
    if (isLost) await networkBack()
    const found = await lookFor(read, isMade, isLost ? lookTime : 0)
    if (found === 'made') succeed(undefined)
    else if (found === 'missing' && again && isLost && !wasSilent) again().done(succeed, fail)
    else fail(failed)
  })
  return result
}

/** Reads once a second, until the change is found made or the time is up. */
async function lookFor<Read>(
  read: () => Result<Read, FailedResponse>,
  isMade: (now: Read) => boolean,
  time: number,
): Promise<'made' | 'missing' | 'unread'> {
  for (const start = performance.now(); ; await pause()) {
    let end = start + time
    const found = await new Promise<'made' | 'missing' | 'unread'>(resolve => {
      read().done(
        now => resolve(isMade(now) ? 'made' : 'missing'),
        unread => {
          // A phone that changes its network says that it has one before it does.
          if (navigator.onLine && !hasResponse(unread)) end = start + slowServerTime
          resolve('unread')
        },
      )
    })
    if (found === 'made' || performance.now() >= end) return found
  }
}

/**
 * The same for a change that is surely found when it was made: one that isn't is made once more. That is at once, since most
 * do no harm when they are made twice. What would be there twice, such as a comment, takes a `slowServerTime` before.
 */
export function retryIfLost<Answer, Read>(
  change: () => Result<Answer, FailedResponse>,
  read: () => Result<Read, FailedResponse>,
  isMade: (now: Read) => boolean,
  lookTime = 0,
): Result<Answer | undefined, FailedResponse> {
  const make = (again?: () => Result<Answer | undefined, FailedResponse>) =>
    recheckIfFailed(change(), read, isMade, lookTime, again)
  return make(() => make())
}

const pause = () => new Promise(resolve => setTimeout(resolve, 1000))

/** Ends when the browser has a network, or has had none for too long. */
async function networkBack(): Promise<void> {
  // The browser learns late that the network is gone, a new one stumbles at first, and a server may still be at the change.
  await pause()
  if (navigator.onLine) return
  const isBack = new Promise(resolve => addEventListener('online', resolve, { once: true })).then(pause)
  await Promise.race([isBack, new Promise(resolve => setTimeout(resolve, patience))])
}

/** Null for a record that is gone. */
export function nullIfNotFound<Answer>(request: Result<Answer, FailedResponse>): Result<Answer | null, FailedResponse> {
  const { result, succeed, fail } = deferred<Answer | null, FailedResponse>()
  request.done(succeed, failed => (failed.status === 404 ? succeed(null) : fail(failed)))
  return result
}
