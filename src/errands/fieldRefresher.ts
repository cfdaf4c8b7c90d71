/**
 * Rebuilds fields when the server has changed what they show. A field that the user is editing, or that is being saved,
 * is requested again and rebuilt afterwards.
 */

import { isCovered } from '../components/userActivity.ts'
import type { Result } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { trackLoads } from '../core/trackLoads.ts'
import type { ErrandState } from './errandState.ts'
import { type FieldOptions, findField } from './field.ts'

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
  /** The fields of the request in flight. */
  const requestedIds = new Set<number>()
  /** The fields that can't be rebuilt now. They are requested again after the next `workEnded` event. */
  const postponedIds = new Set<number>()
  const requests = trackLoads(signal)

  function refreshFields(valueTypeIds: readonly number[]): void {
    const isContainerHidden = container.hidden || isCovered(container)
    if (isContainerHidden) addAll(postponedIds, valueTypeIds)
    else requestFields(valueTypeIds)
  }

  function requestFields(valueTypeIds: readonly number[]): void {
    // The response to an earlier request will be ignored, so this request includes its fields.
    addAll(requestedIds, valueTypeIds)
    const request = requests.start()
    const wasSavedMeanwhile = errandState.trackSaves()
    const rebuildFields = (newFields: FieldOptions[]) => {
      if (request.isOutdated) return
      requestedIds.clear()
      for (const newField of newFields) rebuildOrPostpone(newField, wasSavedMeanwhile)
      refreshPostponedFields()
    }
    const requestAgainLater = () => {
      if (!request.isOutdated) addAll(postponedIds, requestedIds)
    }
    fetchFields([...requestedIds]).done(rebuildFields, requestAgainLater)
  }

  function rebuildOrPostpone(newField: FieldOptions, wasSavedMeanwhile: (row: Element) => boolean): void {
    const { valueTypeId } = newField
    const row = findField(container, valueTypeId)?.row
    if (!row) return
    const canRebuild = !wasSavedMeanwhile(row) && errandState.canReplaceField(row)
    if (canRebuild) rebuildField({ ...newField, existingRow: row })
    else postponedIds.add(valueTypeId)
  }

  function refreshPostponedFields(): void {
    const readyIds = [...postponedIds].filter(id => {
      const row = findField(container, id)?.row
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
