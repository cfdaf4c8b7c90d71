/** What a caller may want to hear of its request, and who hears of a failure. */

import { type FailedResponse, hasResponse } from '../core/failedResponse.ts'
import { hooks } from '../core/hooks.ts'

type OnFailure = (failed: FailedResponse) => void

/** Every member is optional; one that is not a function is passed over. */
export interface RequestEvents {
  /** The request is about to be sent. */
  onStart?: ((request: unknown) => void) | undefined
  /** The request has ended, whatever became of it, and its other callbacks have run. */
  onComplete?: ((request: unknown) => void) | undefined
  onProgress?: ((event: ProgressEvent) => void) | undefined
  onUnauthorized?: OnFailure | undefined
  onForbidden?: OnFailure | undefined
  onBadRequest?: OnFailure | undefined
  onNotFound?: OnFailure | undefined
  /** The server refuses a duplicate. */
  onNotUnique?: OnFailure | undefined
  onNoContent?: OnFailure | undefined
  /** Every failure that has no callback of its own above. */
  onError?: OnFailure | undefined
  onAnyError?: OnFailure | undefined
  onAnyErrorExceptBadRequest?: OnFailure | undefined
  onAnyErrorExceptNoContent?: OnFailure | undefined
  /** The answer may hold tens of thousands of records. It never enters the page in one piece, and its request has no text. */
  isLong?: boolean | undefined
}

/** Tells the caller of a failure, in the order that callers count on; 401 and 403 lead back to sign-in first. */
export function dispatchFailure(failed: FailedResponse, events?: RequestEvents | null): void {
  if (failed.status === 401 || failed.status === 403) hooks.onUnauthorized(failed)
  for (const name of callbacksFor(failed)) notify(events, name, failed)
}

export function notify<Name extends keyof RequestEvents>(
  events: RequestEvents | null | undefined,
  name: Name,
  argument: unknown,
): void {
  const callback = events?.[name] as ((argument: unknown) => void) | undefined
  if (typeof callback === 'function') callback(argument)
}

const ownCallbacks: { [status: number]: keyof RequestEvents } = {
  204: 'onNoContent',
  400: 'onBadRequest',
  401: 'onUnauthorized',
  403: 'onForbidden',
  404: 'onNotFound',
}

/** After 401 the last two come the other way round than after all others: callers may count on it. */
function callbacksFor(failed: FailedResponse): (keyof RequestEvents)[] {
  const { responseText } = failed
  const status = hasResponse(failed) ? failed.status : 0
  const isDuplicate = status === 406 && responseText === 'Not unique'
  const own = isDuplicate ? 'onNotUnique' : (ownCallbacks[status] ?? 'onError')
  switch (status) {
    case 204:
      return [own, 'onAnyError', 'onAnyErrorExceptBadRequest']
    case 400:
      return [own, 'onAnyError', 'onAnyErrorExceptNoContent']
    case 401:
      return [own, 'onAnyError', 'onAnyErrorExceptBadRequest', 'onAnyErrorExceptNoContent']
    default:
      return [own, 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest']
  }
}
