/** The callbacks that a caller can pass to an operation of the catalogue, and the order in which they run. */

import { type FailedResponse, hasResponse } from '../core/failedResponse.ts'
import { hooks } from '../core/hooks.ts'

type OnFailure = (failure: FailedResponse) => void

/** All members are optional. Callbacks that aren't functions are ignored. */
export interface RequestEvents {
  /** Runs right before the request is sent. */
  onStart?: ((request: unknown) => void) | undefined
  /** Runs last, after a success and after a failure. */
  onComplete?: ((request: unknown) => void) | undefined
  /** Runs repeatedly while a file is uploaded. */
  onProgress?: ((event: ProgressEvent) => void) | undefined
  /** Runs after the status 401. */
  onUnauthorized?: OnFailure | undefined
  /** Runs after the status 403. */
  onForbidden?: OnFailure | undefined
  /** Runs after the status 400. */
  onBadRequest?: OnFailure | undefined
  /** Runs after the status 404. */
  onNotFound?: OnFailure | undefined
  /** Runs if the server refuses a record because there is already one like it. */
  onNotUnique?: OnFailure | undefined
  /** Runs after a failure with the status 204, which scripts can report. Requests with this status succeed. */
  onNoContent?: OnFailure | undefined
  /** Runs after the failures that have no callback above, for example if there was no response. */
  onError?: OnFailure | undefined
  /** Runs after every failure, in addition to one of the callbacks above. */
  onAnyError?: OnFailure | undefined
  onAnyErrorExceptBadRequest?: OnFailure | undefined
  onAnyErrorExceptNoContent?: OnFailure | undefined
  /**
   * Set this if the response may have tens of thousands of records. The response is then parsed in chunks, so that the
   * page doesn't freeze. `onComplete` receives a request without `responseText`.
   */
  isLongResponse?: boolean | undefined
}

/** Runs the failure callbacks. After the status 401 or 403, first runs the hook that opens the sign-in page. */
export function dispatchFailure(failure: FailedResponse, events?: RequestEvents | null): void {
  if (failure.status === 401 || failure.status === 403) hooks.onUnauthorized(failure)
  for (const name of callbackNamesFor(failure)) runCallback(events, name, failure)
}

export function runCallback(
  events: RequestEvents | null | undefined,
  name: keyof RequestEvents,
  argument: unknown,
): void {
  const callback = events?.[name] as ((argument: unknown) => void) | undefined
  if (typeof callback === 'function') callback(argument)
}

type CallbackName = keyof RequestEvents

/** The callback for a certain status. All other statuses have `onError`. */
const specificCallbacks: { [status: number]: CallbackName } = {
  204: 'onNoContent',
  400: 'onBadRequest',
  401: 'onUnauthorized',
  403: 'onForbidden',
  404: 'onNotFound',
}

const generalCallbacks: CallbackName[] = ['onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest']

/**
 * The general callbacks that run after these statuses, in this order. After all other statuses, all of
 * `generalCallbacks` run.
 */
const generalCallbacksByStatus: { [status: number]: CallbackName[] } = {
  204: ['onAnyError', 'onAnyErrorExceptBadRequest'],
  400: ['onAnyError', 'onAnyErrorExceptNoContent'],
  // Existing scripts may rely on this order.
  401: ['onAnyError', 'onAnyErrorExceptBadRequest', 'onAnyErrorExceptNoContent'],
}

/** Returns the names of the callbacks that run after a failure, in this order. */
function callbackNamesFor(failure: FailedResponse): CallbackName[] {
  const status = hasResponse(failure) ? failure.status : 0
  const isDuplicate = status === 406 && failure.responseText === 'Not unique'
  const specificCallback = isDuplicate ? 'onNotUnique' : (specificCallbacks[status] ?? 'onError')
  return [specificCallback, ...(generalCallbacksByStatus[status] ?? generalCallbacks)]
}
