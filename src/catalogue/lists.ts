/** For whoever asks for a list: a gateway on the way may answer with anything, and call it a success. */
import type { FailedResponse } from '../core/refusals.ts'
import { dispatchFailure, type RequestEvents } from './requestEvents.ts'

/**
 * The callbacks of a request for a list. A server that has nothing to tell has none; whatever else is no list counts as
 * a failed answer.
 *
 *     building.floors.get(7, undefined, ...expectList(showFloors, { onAnyError }))
 */
export function expectList<Entity>(
  onList: (list: Entity[]) => void,
  events: RequestEvents = {},
): [onSuccess: (answer?: Entity[]) => void, events: RequestEvents] {
  const onSuccess = (answer?: Entity[]) => {
    if (answer === undefined) onList([])
    else if (Array.isArray(answer)) onList(answer)
    else dispatchFailure(noList, events)
  }
  return [onSuccess, events]
}

const noList: FailedResponse = { status: 0, statusText: 'The answer is no list.', responseText: '' }
