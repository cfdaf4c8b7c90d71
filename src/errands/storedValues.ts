/** Reads the stored value of an errand field from the server. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandValue } from '../catalogue/records.ts'
import { callServer } from '../catalogue/serverCalls.ts'
import { deferred, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'

/** The ids by which the server finds the stored value of a field. */
export interface ValueAddress {
  errandId: number
  valueTypeId: number
  /** The id of the stored value. It is missing if the server had no value when the field was loaded. */
  valueId?: number | null | undefined
}

/** Returns null if the server has no value for the field. If the result fails, the value is unknown. */
export function readStoredValue(address: ValueAddress): Result<ErrandValue | null, FailedResponse> {
  const { errandId, valueTypeId, valueId } = address
  const request = valueId
    ? callServer(dataSources.errandValue.get, valueId, undefined)
    : callServer(dataSources.errand.valueType.value.get, errandId, valueTypeId, undefined)
  const { result, succeed, fail } = deferred<ErrandValue | null, FailedResponse>()
  request.done(
    value => succeed(value || null),
    failed => {
      if (isNoValueResponse(failed)) {
        succeed(null)
        return
      }
      console.error(failed)
      fail(failed)
    },
  )
  return result
}

/**
 * Whether a failed request means that the server has no value: the response then has the status 404 or 400, or it is a
 * success without content. If the response was lost, `responseText` is missing or contains an error instead of a text.
 */
function isNoValueResponse({ status, responseText }: FailedResponse): boolean {
  if (typeof responseText !== 'string') return false
  const isEmptySuccess = status === 200 && responseText.trim() === ''
  return status === 404 || status === 400 || isEmptySuccess
}
