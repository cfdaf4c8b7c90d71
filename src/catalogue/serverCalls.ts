/**
 * Functions that call an operation of the catalogue and return a `Result`. Its callbacks run in the same task in which
 * the response arrives.
 *
 *     fetchList(dataSources.building.floors.get, buildingId, { orderBy: 'name' }).done(showFloors, showFailure)
 *
 * A `Result` settles only once. In frameworks 2.2 to 2.4, this also matters for errors: if a success callback throws,
 * the request reports a failure as well, which the `Result` ignores.
 */
import { deferred, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import type { RequestEvents } from './requestEvents.ts'
import { expectContent, expectList, hasContent } from './responseContent.ts'

type Operation<Arguments extends unknown[], Response> = (
  ...args: [...Arguments, onSuccess: (response: Response | undefined) => void, events: RequestEvents]
) => void

/** Calls an operation. The value of the `Result` is undefined if the response has no content. */
export function callServer<Arguments extends unknown[], Response>(
  operation: Operation<Arguments, Response>,
  ...args: Arguments
): Result<Response | undefined, FailedResponse> {
  const { result, succeed, fail } = deferred<Response | undefined, FailedResponse>()
  const onSuccess = (response: Response | undefined) => succeed(hasContent(response) ? response : undefined)
  operation(...args, onSuccess, { onAnyError: fail })
  return result
}

/** Calls an operation that returns a record or a file. A response without content is a failure. */
export function fetchContent<Arguments extends unknown[], Response>(
  operation: Operation<Arguments, Response>,
  ...args: Arguments
): Result<Response, FailedResponse> {
  const { result, succeed, fail } = deferred<Response, FailedResponse>()
  const events = { onAnyError: fail }
  operation(...args, expectContent(succeed, events), events)
  return result
}

/** Calls an operation that returns a list. A response without content counts as an empty list. */
export function fetchList<Arguments extends unknown[], Entity>(
  operation: Operation<Arguments, Entity[]>,
  ...args: Arguments
): Result<Entity[], FailedResponse> {
  const { result, succeed, fail } = deferred<Entity[], FailedResponse>()
  const events = { onAnyError: fail }
  operation(...args, expectList(succeed, events), events)
  return result
}
