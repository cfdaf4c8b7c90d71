/**
 * Functions that call an operation of the catalogue and return a `Result`. The callbacks of the `Result` run in the
 * same task in which the response arrives.
 *
 *     fetchList(dataSources.building.floors.get, buildingId, { orderBy: 'name' }).done(showFloors, showFailure)
 *
 * Only one of the callbacks runs. This matters in frameworks 2.2 to 2.4, where a request also reports a failure if its
 * success callback throws an error.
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
  operation(...args, expectContent(succeed, fail), { onAnyError: fail })
  return result
}

/** Calls an operation that returns a list. A response without content counts as an empty list. */
export function fetchList<Arguments extends unknown[], Entity>(
  operation: Operation<Arguments, Entity[]>,
  ...args: Arguments
): Result<Entity[], FailedResponse> {
  const { result, succeed, fail } = deferred<Entity[], FailedResponse>()
  operation(...args, expectList(succeed, fail), { onAnyError: fail })
  return result
}
