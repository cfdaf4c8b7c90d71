/** Calls an operation of the catalogue, and answers a result that settles in the very turn of the server's answer. */
import { type Deferred, deferred, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/refusals.ts'
import { expectContent, expectList, hasContent } from './expect.ts'
import type { RequestEvents } from './requestEvents.ts'

type Operation<Arguments extends unknown[], Answer> = (
  ...args: [...Arguments, onSuccess: (answer: Answer | undefined) => void, events: RequestEvents]
) => void

/** Undefined when the answer has no content, as that of a change may. */
export function ask<Arguments extends unknown[], Answer>(
  operation: Operation<Arguments, Answer>,
  ...args: Arguments
): Result<Answer | undefined, FailedResponse> {
  const { result, succeed, fail } = newAnswer<Answer | undefined>()
  operation(...args, answer => succeed(hasContent(answer) ? answer : undefined), { onAnyError: fail })
  return result
}

/** For a record or a file that has to be there. */
export function askContent<Arguments extends unknown[], Answer>(
  operation: Operation<Arguments, Answer>,
  ...args: Arguments
): Result<Answer, FailedResponse> {
  const { result, succeed, fail } = newAnswer<Answer>()
  operation(...args, ...expectContent<Answer>(succeed, { onAnyError: fail }))
  return result
}

/** For a list, empty where the server has none. */
export function askList<Arguments extends unknown[], Entity>(
  operation: Operation<Arguments, Entity[]>,
  ...args: Arguments
): Result<Entity[], FailedResponse> {
  const { result, succeed, fail } = newAnswer<Entity[]>()
  operation(...args, ...expectList<Entity>(succeed, { onAnyError: fail }))
  return result
}

/**
 * Settles once: in the frameworks 2.2 to 2.4, an error that a callback throws comes back as a failure of the request that
 * had already succeeded.
 */
const newAnswer = <Answer>(): Deferred<Answer, FailedResponse> => deferred()
