/**
 * Checks the content of successful responses. A server may respond without content, and a proxy between the app and the
 * server may respond with a success status and any content.
 */
import type { FailedResponse } from '../core/failedResponse.ts'

/**
 * Whether a response has content. In frameworks 2.2 to 2.4, the content of an empty response is `''` instead of
 * undefined.
 */
export function hasContent<Response>(response: Response): response is NonNullable<Response> {
  return response != null && response !== ''
}

/**
 * Returns a success callback for requests whose response must have content. If it has none, `onMissingContent` is
 * called instead of `onContent`.
 *
 *     building.get(7, undefined, expectContent(showBuilding, showFailure), { onAnyError: showFailure })
 */
export function expectContent<Response>(
  onContent: (content: Response) => void,
  onMissingContent?: (failure: FailedResponse) => void,
): (response?: Response) => void {
  return response => {
    if (hasContent(response)) onContent(response)
    else onMissingContent?.(missingContent)
  }
}

/**
 * Returns a success callback for requests for a list. A response without content counts as an empty list. If the
 * content isn't a list, `onInvalidContent` is called instead of `onList`.
 *
 *     building.floors.get(7, undefined, expectList(showFloors, showFailure), { onAnyError: showFailure })
 */
export function expectList<Entity>(
  onList: (list: Entity[]) => void,
  onInvalidContent?: (failure: FailedResponse) => void,
): (response?: Entity[]) => void {
  return response => {
    const isList = !hasContent(response) || Array.isArray(response)
    if (isList) onList(validRecords(response))
    else onInvalidContent?.(contentIsNoList)
  }
}

/** Returns the records of a list without the null entries that some servers send. A missing list counts as empty. */
export function validRecords<Entity>(list: readonly Entity[] | null | undefined): Entity[] {
  return (list || []).filter(entity => entity != null)
}

const missingContent: FailedResponse = { status: 204, statusText: 'The response has no content.', responseText: '' }
const contentIsNoList: FailedResponse = { status: 0, statusText: 'The response is not a list.', responseText: '' }
