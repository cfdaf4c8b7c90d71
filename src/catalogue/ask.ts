/** Calls an operation of the catalogue, and answers a result that settles in the very turn of the server's answer. */
import { deferred, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { expectContent, expectList, hasContent } from './expect.ts'
import type { RequestEvents } from './requestEvents.ts'

type Operation<Arguments extends unknown[], Answer> = (
  ...args: [...Arguments, onSuccess: (answer: Answer | undefined) => void, events: RequestEvents]
) => void

/**
 * Settles once: in the frameworks 2.2 to 2.4, an error that a callback throws comes back as a failure of the request that
 * had already succeeded.
 */
function resultOf<Answer>(
  send: (onSuccess: (answer: Answer) => void, events: RequestEvents) => void,
): Result<Answer, FailedResponse> {
  const { result, succeed, fail } = deferred<Answer, FailedResponse>()
  send(succeed, { onAnyError: fail })
  return result
}

/** Undefined when the answer has no content, as that of a change may. */
export const callServer = <Arguments extends unknown[], Answer>(
  operation: Operation<Arguments, Answer>,
  ...args: Arguments
): Result<Answer | undefined, FailedResponse> =>
  resultOf((succeed, events) => operation(...args, answer => succeed(hasContent(answer) ? answer : undefined), events))

/** For a record or a file that has to be there. */
export const fetchContent = <Arguments extends unknown[], Answer>(
  operation: Operation<Arguments, Answer>,
  ...args: Arguments
): Result<Answer, FailedResponse> =>
  resultOf((...callbacks) => operation(...args, ...expectContent<Answer>(...callbacks)))

/** For a list, empty where the server has none. */
export const fetchList = <Arguments extends unknown[], Entity>(
  operation: Operation<Arguments, Entity[]>,
  ...args: Arguments
): Result<Entity[], FailedResponse> =>
  resultOf((...callbacks) => operation(...args, ...expectList<Entity>(...callbacks)))
