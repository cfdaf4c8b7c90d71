/** What the server holds of a field. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandValue } from '../catalogue/records.ts'
import { callServer } from '../catalogue/serverCalls.ts'
import { deferred, type Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'

export interface ValuePlace {
  errandId: number
  valueTypeId: number
  /** The id of the value, if there was one when the field was made. */
  valueId?: number | null | undefined
}

/** Null when there is no value yet. A failure says nothing about the value. */
export function readStoredValue({
  errandId,
  valueTypeId,
  valueId,
}: ValuePlace): Result<ErrandValue | null, FailedResponse> {
  const request = valueId
    ? callServer(dataSources.errandValue.get, valueId, undefined)
    : callServer(dataSources.errand.valueType.value.get, errandId, valueTypeId, undefined)
  const stored = deferred<ErrandValue | null, FailedResponse>()
  request.done(
    value => stored.succeed(value || null),
    failed => {
      if (saysThereIsNone(failed)) return stored.succeed(null)
      console.error(failed)
      stored.fail(failed)
    },
  )
  return stored.result
}

/**
 * The server has several ways to say that there is no value: a refusal, or a success with nothing in it. Where no answer
 * came, an error stands in the text's place, or nothing does.
 */
function saysThereIsNone({ status, responseText }: FailedResponse): boolean {
  if (typeof responseText !== 'string') return false
  return status === 404 || status === 400 || (status === 200 && responseText.trim() === '')
}
