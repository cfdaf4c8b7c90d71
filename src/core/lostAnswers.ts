/** A server may have made a change although its answer was lost: what was to be changed, read again, tells. */
import { deferred, type Result } from './deferred.ts'
import type { FailedResponse } from './refusals.ts'

/** The change, whose failure counts only when it isn't found made, or nothing can be read. Without an answer, undefined. */
export function orFoundMade<Answer, Read>(
  change: Result<Answer, FailedResponse>,
  read: () => Result<Read, unknown>,
  isMade: (now: Read) => boolean,
): Result<Answer | undefined, FailedResponse> {
  const { result, succeed, fail } = deferred<Answer | undefined, FailedResponse>()
  change.done(succeed, failed => {
    // Where no answer came, there is no text either.
    const isRefused = failed.status === 400 && typeof failed.responseText === 'string'
    if (isRefused) fail(failed)
    else
      read().done(
        now => (isMade(now) ? succeed(undefined) : fail(failed)),
        () => fail(failed),
      )
  })
  return result
}

/** Null for a record that is gone. */
export function orNone<Answer>(request: Result<Answer, FailedResponse>): Result<Answer | null, FailedResponse> {
  const { result, succeed, fail } = deferred<Answer | null, FailedResponse>()
  request.done(succeed, failed => (failed.status === 404 ? succeed(null) : fail(failed)))
  return result
}
