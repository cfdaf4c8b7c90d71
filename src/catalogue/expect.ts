/**
 * For whoever needs more than a success. A server that has nothing to tell answers without content, and a gateway on the
 * way may answer with anything and call it a success.
 *
 *     building.get(7, undefined, ...expectContent(showBuilding, { onAnyError }))
 *     building.floors.get(7, undefined, ...expectList(showFloors, { onAnyError }))
 */
import type { FailedResponse } from '../core/failedResponse.ts'
import { dispatchFailure, type RequestEvents } from './requestEvents.ts'

type Callbacks<Answer> = [onSuccess: (answer?: Answer) => void, events: RequestEvents]

/** The frameworks 2.2 to 2.4 hand on an empty text where there is no content. */
export const hasContent = <Answer>(answer: Answer): answer is NonNullable<Answer> => answer != null && answer !== ''

/** The callbacks of a request for a record or a file. One that isn't there can't be loaded: that is a failure. */
export function expectContent<Answer>(
  onContent: (content: Answer) => void,
  events: RequestEvents = {},
): Callbacks<Answer> {
  const onSuccess = (answer?: Answer) => {
    if (hasContent(answer)) onContent(answer)
    else dispatchFailure(nothing, events)
  }
  return [onSuccess, events]
}

/** What stands in a list: nothing where it has no content. What a server sends as null among its records is none of them. */
export const validRecords = <Entity>(list: readonly Entity[] | null | undefined) =>
  (list || []).filter(entity => entity != null)

/** The callbacks of a request for a list. No content is an empty one; whatever else is no list is a failure. */
export function expectList<Entity>(onList: (list: Entity[]) => void, events: RequestEvents = {}): Callbacks<Entity[]> {
  const onSuccess = (answer?: Entity[]) => {
    if (!hasContent(answer) || Array.isArray(answer)) onList(validRecords(answer))
    else dispatchFailure(noList, events)
  }
  return [onSuccess, events]
}

const nothing: FailedResponse = { status: 204, statusText: 'The answer has no content.', responseText: '' }
const noList: FailedResponse = { status: 0, statusText: 'The answer is no list.', responseText: '' }
