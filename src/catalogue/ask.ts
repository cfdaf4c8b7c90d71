/** Calls an operation of the catalogue, and answers a result that settles in the very turn of the server's answer. */
import { deferred, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/refusals.ts'
import type { RequestEvents } from './requestEvents.ts'

/**
 * Settles once: in the frameworks 2.2 to 2.4, an error that a callback throws comes back as a failure of the request that
 * had already succeeded.
 */
export function ask<Arguments extends unknown[], Answer>(
  operation: (...args: [...Arguments, onSuccess: (answer: Answer) => void, events: RequestEvents]) => void,
  ...args: Arguments
): Result<Answer, FailedResponse> {
  const answer = deferred<Answer, FailedResponse>()
  operation(...args, answer.succeed, { onAnyError: answer.fail })
  return answer.result
}
