/**
 * Checks the content of successful responses. A server may respond without content, and a proxy between the app and the
 * server may respond with a success status and any content.
 */
import type { FailedResponse } from '../core/failedResponse.ts'
import { dispatchFailure, type RequestEvents } from './requestEvents.ts'

/**
 * Whether a response has content. In frameworks 2.2 to 2.4, the content of an empty response is `''` instead of
 * undefined.
 */
export function hasContent<Response>(response: Response): response is NonNullable<Response> {
  return response != null && response !== ''
}

/**
 * Returns a success callback for requests whose response must have content. If it has none, the callback reports a
 * failure to `events`.
 *
 *     building.get(7, undefined, expectContent(showBuilding, events), events)
 */
export function expectContent<Response>(
  onContent: (content: Response) => void,
  events: RequestEvents = {},
): (response?: Response) => void {
  return response => {
    if (hasContent(response)) onContent(response)
    else dispatchFailure(missingContent, events)
  }
}

/**
 * Returns a success callback for requests for a list. A response without content counts as an empty list. If the
 * content isn't a list, the callback reports a failure to `events`.
 *
 *     building.floors.get(7, undefined, expectList(showFloors, events), events)
 */
export function expectList<Entity>(
  onList: (list: Entity[]) => void,
  events: RequestEvents = {},
): (response?: Entity[]) => void {
  return response => {
    const isList = !hasContent(response) || Array.isArray(response)
    if (isList) onList(validRecords(response))
    else dispatchFailure(contentIsNoList, events)
  }
}

/** Returns the records of a list without the null entries that some servers send. A missing list counts as empty. */
export function validRecords<Entity>(list: readonly Entity[] | null | undefined): Entity[] {
  return (list || []).filter(entity => entity != null)
}

const missingContent: FailedResponse = { status: 204, statusText: 'The response has no content.', responseText: '' }
const contentIsNoList: FailedResponse = { status: 0, statusText: 'The response is not a list.', responseText: '' }
