/**
 * Handles changes whose response was lost, for example when a phone has no network in a lift. The server may have made
 * the change nevertheless, so these functions read the changed record again before they report a failure.
 */
import { responseTimeout } from '../platform/http.ts'
import { deferred, type Result } from './deferred.ts'
import { type FailedResponse, hasResponse } from './failedResponse.ts'

/**
 * The longest time in milliseconds to wait until the phone has a network again. Also the longest time to find out,
 * after a request has timed out, whether the server has made the change.
 */
const maxWait = 10_000

/**
 * Milliseconds that a slow server may need for a change. If the phone loses the network meanwhile, the change may only
 * appear in the record after this time.
 */
export const slowServerTime = 4000

/**
 * Milliseconds for which requests may still fail when a phone has changed its network. The browser already reports that
 * it is online.
 */
const networkChangeTime = 4000

const oneSecond = 1000

/**
 * Returns the result of a change. If the request fails, the server may have made the change nevertheless, except if it
 * has refused it with the status 400. Therefore, this reads the record. After a lost response, it reads it once a second
 * until `isChangeMade` returns true, but at most for `maxReadTime` milliseconds. If the server has made the change, the
 * result succeeds with undefined.
 *
 * If the response was lost and the server hasn't made the change, this calls `sendAgain` and returns its result.
 * Without `sendAgain`, the result fails.
 */
export function checkRecordIfFailed<Value, Stored>(
  change: Result<Value, FailedResponse>,
  readRecord: () => Result<Stored, FailedResponse>,
  isChangeMade: (record: Stored) => boolean,
  maxReadTime = slowServerTime,
  sendAgain?: () => Result<Value | undefined, FailedResponse>,
): Result<Value | undefined, FailedResponse> {
  const { result, succeed, fail } = deferred<Value | undefined, FailedResponse>()
  const startTime = performance.now()

  async function checkRecord(failure: FailedResponse) {
    const hasTimedOut = performance.now() - startTime >= responseTimeout
    const isResponseLost = !hasResponse(failure)
    const pendingOutcome = isResponseLost
      ? waitForNetwork().then(() => readUntilChangeMade(readRecord, isChangeMade, maxReadTime))
      : readUntilChangeMade(readRecord, isChangeMade, 0)
    // After a timeout, the user has already waited for at least a minute, so the result must settle soon.
    const outcome = await (hasTimedOut ? Promise.race([pendingOutcome, wait(maxWait)]) : pendingOutcome)
    const canSendAgain = isResponseLost && !hasTimedOut && outcome === 'changeMissing'
    if (outcome === 'changeMade') succeed(undefined)
    else if (canSendAgain && sendAgain) sendAgain().done(succeed, fail)
    else fail(failure)
  }

  change.done(succeed, failure => {
    const isRefused = hasResponse(failure) && failure.status === 400
    if (isRefused) fail(failure)
    else checkRecord(failure)
  })
  return result
}

/**
 * Sends a change. If the response is lost and the record hasn't changed, sends the change a second time. Use
 * `checkRecordIfFailed` instead if the record doesn't show reliably whether the change was made.
 *
 * By default, the record is read only once before the second attempt, because most changes do no harm if the server
 * makes them twice. For changes that must not be made twice, such as a new comment, pass `slowServerTime` as
 * `maxReadTime`.
 */
export function retryIfLost<Value, Stored>(
  sendChange: () => Result<Value, FailedResponse>,
  readRecord: () => Result<Stored, FailedResponse>,
  isChangeMade: (record: Stored) => boolean,
  maxReadTime = 0,
): Result<Value | undefined, FailedResponse> {
  const sendAgain = () => checkRecordIfFailed(sendChange(), readRecord, isChangeMade, maxReadTime)
  return checkRecordIfFailed(sendChange(), readRecord, isChangeMade, maxReadTime, sendAgain)
}

type ReadOutcome = 'changeMade' | 'changeMissing' | 'readRefused' | 'readLost'

/** Reads the record once a second until it shows the change or `maxReadTime` has passed. Reads it at least once. */
async function readUntilChangeMade<Stored>(
  readRecord: () => Result<Stored, FailedResponse>,
  isChangeMade: (record: Stored) => boolean,
  maxReadTime: number,
): Promise<ReadOutcome> {
  const start = performance.now()
  while (true) {
    const outcome = await readOnce(readRecord, isChangeMade)
    if (outcome === 'changeMade') return outcome
    const mayNetworkBeChanging = outcome === 'readLost' && navigator.onLine
    const timeout = mayNetworkBeChanging ? networkChangeTime : maxReadTime
    const hasTimeoutExpired = performance.now() - start >= timeout
    if (hasTimeoutExpired) return outcome
    await wait(oneSecond)
  }
}

function readOnce<Stored>(
  readRecord: () => Result<Stored, FailedResponse>,
  isChangeMade: (record: Stored) => boolean,
): Promise<ReadOutcome> {
  return new Promise(resolve => {
    readRecord().done(
      record => resolve(isChangeMade(record) ? 'changeMade' : 'changeMissing'),
      failure => resolve(hasResponse(failure) ? 'readRefused' : 'readLost'),
    )
  })
}

const wait = (milliseconds: number) => new Promise<void>(resolve => setTimeout(resolve, milliseconds))

/** Waits until the browser is online, but not longer than `maxWait`. */
async function waitForNetwork(): Promise<void> {
  // The browser notices late that it is offline. Besides, the server may need this time to complete the change.
  await wait(oneSecond)
  if (navigator.onLine) return
  const onlineEvent = new Promise(resolve => addEventListener('online', resolve, { once: true }))
  // The first requests in a new network often fail, so this waits another second.
  const secondAfterOnlineEvent = onlineEvent.then(() => wait(oneSecond))
  await Promise.race([secondAfterOnlineEvent, wait(maxWait)])
}

/** Converts a failure with the status 404 into a success with null. Other failures stay as they are. */
export function nullIfNotFound<Value>(request: Result<Value, FailedResponse>): Result<Value | null, FailedResponse> {
  const { result, succeed, fail } = deferred<Value | null, FailedResponse>()
  request.done(succeed, failure => {
    if (failure.status === 404) succeed(null)
    else fail(failure)
  })
  return result
}
