/** Sends requests one after another. A slow request doesn't block the others. */
import { deferred, type Result } from './deferred.ts'

/** Milliseconds after which the next request is sent even if the current one hasn't ended. */
const slowRequestTime = 3000

/**
 * Calls each function when the request of the one before has ended or has taken too long. The result succeeds when all
 * requests have ended, including the slow ones. Its value is the list of their values, which are undefined for failed
 * requests.
 */
export function sendInOrder<Value>(
  requestFunctions: readonly (() => Result<Value>)[],
): Result<(Value | undefined)[], never> {
  const { result, succeed } = deferred<(Value | undefined)[], never>()
  const values: (Value | undefined)[] = requestFunctions.map(() => undefined)
  let pendingCount = requestFunctions.length
  if (pendingCount === 0) succeed(values)

  function endRequest(index: number, value?: Value): void {
    values[index] = value
    pendingCount--
    if (pendingCount === 0) succeed(values)
  }

  function sendRequest(index: number): void {
    const request = requestFunctions[index]?.()
    if (!request) return
    whenEndedOrSlow(request, () => sendRequest(index + 1))
    request.done(
      value => endRequest(index, value),
      () => endRequest(index),
    )
  }

  sendRequest(0)
  return result
}

/** Calls back once: when the request has ended, or after `slowRequestTime`. */
function whenEndedOrSlow(request: Result<unknown>, callback: () => void): void {
  const { result, succeed } = deferred()
  result.done(callback)
  const timer = setTimeout(succeed, slowRequestTime)
  const onEnd = () => {
    clearTimeout(timer)
    succeed()
  }
  request.done(onEnd, onEnd)
}
