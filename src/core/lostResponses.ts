/**
 * Handles changes whose response was lost, for example when a phone has no network in a lift. The server may have made
 * the change nevertheless, so these functions read the changed record again before they report a failure.
 */
import { responseTimeout } from '../platform/http.ts'
import { deferred, type Result } from './deferred.ts'
import { type FailedResponse, hasResponse } from './failedResponse.ts'

/**
 * The longest time to wait for the network, in milliseconds. After a timeout, also the longest time to read the record.
 */
const maxWait = 10_000

/** Milliseconds for which a slow server may still be working on a change after its response was lost. */
export const slowServerTime = 4000

/**
 * Returns the result of a change. If the request fails, the server may still have made the change, so this reads the
 * record until `isChanged` returns true or `maxReadTime` is over. If it returns true, the result succeeds with
 * undefined. Otherwise, if the response was lost, `repeat` is called to send the change again.
 */
export function recheckIfFailed<Value, Read>(
  change: Result<Value, FailedResponse>,
  read: () => Result<Read, FailedResponse>,
  isChanged: (current: Read) => boolean,
  maxReadTime = slowServerTime,
  repeat?: () => Result<Value | undefined, FailedResponse>,
): Result<Value | undefined, FailedResponse> {
  const { result, succeed, fail } = deferred<Value | undefined, FailedResponse>()
  const start = performance.now()
  change.done(succeed, async failure => {
    const isRefused = hasResponse(failure) && failure.status === 400
    if (isRefused) return fail(failure)
    const isLost = !hasResponse(failure)
    const isTimeout = performance.now() - start >= responseTimeout
    // The user has already waited for the whole timeout, so the rest must be short.
    if (isTimeout) setTimeout(fail, maxWait, failure)
    if (isLost) await waitForNetwork()
    const outcome = await readUntilChanged(read, isChanged, isLost ? maxReadTime : 0)
    if (outcome === 'changed') succeed(undefined)
    else if (outcome === 'unchanged' && repeat && isLost && !isTimeout) repeat().done(succeed, fail)
    else fail(failure)
  })
  return result
}

/**
 * Sends a change, and sends it again if its response was lost and the record hasn't changed. Use `recheckIfFailed` if
 * the record doesn't show reliably whether the change was made.
 *
 * By default the record is read once, since most changes do no harm if the server makes them twice. For others, such as
 * a new comment, pass `slowServerTime` as the `maxReadTime`.
 */
export function retryIfLost<Value, Read>(
  sendChange: () => Result<Value, FailedResponse>,
  read: () => Result<Read, FailedResponse>,
  isChanged: (current: Read) => boolean,
  maxReadTime = 0,
): Result<Value | undefined, FailedResponse> {
  const sendAgain = () => recheckIfFailed(sendChange(), read, isChanged, maxReadTime)
  return recheckIfFailed(sendChange(), read, isChanged, maxReadTime, sendAgain)
}

type ReadOutcome = 'changed' | 'unchanged' | 'readRefused' | 'readLost'

/** Reads the record once a second until it has changed or the time is over. Reads it at least once. */
async function readUntilChanged<Read>(
  read: () => Result<Read, FailedResponse>,
  isChanged: (current: Read) => boolean,
  maxReadTime: number,
): Promise<ReadOutcome> {
  const start = performance.now()
  while (true) {
    const outcome = await readOnce(read, isChanged)
    // While a phone changes its network, the browser already reports that it is online, but requests still fail.
    const isNetworkChanging = outcome === 'readLost' && navigator.onLine
    const time = isNetworkChanging ? slowServerTime : maxReadTime
    if (outcome === 'changed' || performance.now() - start >= time) return outcome
    await waitOneSecond()
  }
}

function readOnce<Read>(
  read: () => Result<Read, FailedResponse>,
  isChanged: (current: Read) => boolean,
): Promise<ReadOutcome> {
  return new Promise(resolve => {
    read().done(
      current => resolve(isChanged(current) ? 'changed' : 'unchanged'),
      failure => resolve(hasResponse(failure) ? 'readRefused' : 'readLost'),
    )
  })
}

const waitOneSecond = () => new Promise(resolve => setTimeout(resolve, 1000))

/** Waits until the browser is online, but not longer than `maxWait`. */
async function waitForNetwork(): Promise<void> {
  // The browser notices late that it is offline. Besides, the server may need this time to complete the change.
  await waitOneSecond()
  if (navigator.onLine) return
  // The first requests in a new network often fail, so this waits another second.
  const isOnline = new Promise(resolve => addEventListener('online', resolve, { once: true })).then(waitOneSecond)
  await Promise.race([isOnline, new Promise(resolve => setTimeout(resolve, maxWait))])
}

/** Returns a result that succeeds with null if the record doesn't exist (404). */
export function nullIfNotFound<Value>(request: Result<Value, FailedResponse>): Result<Value | null, FailedResponse> {
  const { result, succeed, fail } = deferred<Value | null, FailedResponse>()
  request.done(succeed, failure => {
    if (failure.status === 404) succeed(null)
    else fail(failure)
  })
  return result
}
