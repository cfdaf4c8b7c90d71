/**
 * Rebuilds fields when the server has changed what they show. A field that the user is editing, or that is being saved,
 * is requested again and rebuilt afterwards.
 */

import { isCovered } from '../components/userActivity.ts'
import type { Result } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { trackLoads } from '../core/trackLoads.ts'
import type { ErrandState } from './errandState.ts'
import { type FieldOptions, fieldIn, rowsIn } from './field.ts'

export type RefreshFields = (valueTypeIds: readonly number[]) => void

export interface FieldRefresherOptions {
  /** Contains the rows of the fields. */
  container: HTMLElement
  signal: AbortSignal
  errandState: ErrandState
  fetchFields(valueTypeIds: number[]): Result<FieldOptions[], FailedResponse>
  rebuildField(options: FieldOptions): void
}

export function createFieldRefresher(options: FieldRefresherOptions): RefreshFields {
  const { container, signal, errandState, fetchFields, rebuildField } = options
  const requestedIds = new Set<number>()
  const postponedIds = new Set<number>()
  const requests = trackLoads(signal)

  const findRow = (valueTypeId: number) =>
    rowsIn(container).find(row => sameId(fieldIn(row)?.options.valueTypeId, valueTypeId))

  function refreshFields(valueTypeIds: readonly number[]): void {
    if (container.hidden || isCovered(container)) {
      addAll(postponedIds, valueTypeIds)
      return
    }
    // The response to an earlier request will be ignored, so this request includes its fields.
    addAll(requestedIds, valueTypeIds)
    const isLatestRequest = requests.start()
    const { saveCount } = errandState
    fetchFields([...requestedIds]).done(
      fields => {
        if (!isLatestRequest()) return
        requestedIds.clear()
        for (const field of fields) rebuildOrPostpone(field, saveCount)
        refreshPostponedFields()
      },
      () => {
        // The failed request is repeated after the next `workEnded` event.
        if (isLatestRequest()) addAll(postponedIds, requestedIds)
      },
    )
  }

  function rebuildOrPostpone(field: FieldOptions, saveCountAtRequest: number): void {
    const row = findRow(field.valueTypeId)
    if (!row) return
    if (errandState.canReplaceField(row, saveCountAtRequest)) rebuildField({ ...field, cell: row })
    else postponedIds.add(field.valueTypeId)
  }

  function refreshPostponedFields(): void {
    const readyIds = [...postponedIds].filter(id => {
      const row = findRow(id)
      return !row || errandState.canReplaceField(row)
    })
    for (const id of readyIds) postponedIds.delete(id)
    if (readyIds.length > 0) refreshFields(readyIds)
  }

  listen(document, 'workEnded', refreshPostponedFields, { signal })
  return refreshFields
}

function addAll(ids: Set<number>, newIds: Iterable<number>): void {
  for (const id of newIds) ids.add(id)
}
