/** Saves the values of errand fields on the server, and reports failures to the user. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandValue } from '../catalogue/records.ts'
import { callServer } from '../catalogue/serverCalls.ts'
import { showErrorPopup } from '../components/overlays/errorPopup.ts'
import { endTyping, runAfterTyping } from '../components/userActivity.ts'
import { allResults, chainResult, deferred, mapResult, type Result } from '../core/deferred.ts'
import { updateTypes } from '../core/enums.ts'
import { raise } from '../core/events.ts'
import { type FailedResponse, isFailedResponseMatchingBadEntityException } from '../core/failedResponse.ts'
import { format } from '../core/format/text.ts'
import { locale } from '../core/locale.ts'
import { retryIfLost } from '../core/lostResponses.ts'
import { getRecord } from '../core/records.ts'
import { trackUnsavedWork } from '../core/unsavedWork.ts'
import { errandStateOf } from './errandState.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import type { KindTraits } from './kindTraits.ts'
import { readStoredValue, type ValueAddress } from './storedValues.ts'

export type Value = string | number | null | undefined

/** A new value of a field, which is to be saved. */
export interface Edit {
  value: Value
  /** The text or number by which the value is searched. Article tables and messages show it, too. */
  searchableValue: Value
  /**
   * Called when the value is saved. The row editor can call this earlier, so that the cell shows a new choice at once.
   */
  onAccepted?: (() => void) | undefined
}

/** Sends an edit to the server. Returns whether the value was saved. */
export type SendEdit = (edit: Edit) => Result<boolean, never>

declare module '../core/events.ts' {
  interface Events {
    /**
     * Raised on a card or dialog when one of its fields was saved. The name begins with the id of the card or dialog.
     */
    [name: `${string}_dependancy`]: { updateType: number; valueTypeId: number; value?: Value }
  }
}

/** Waits until the saves of all fields in the document have ended, and also all other saves of the given errand. */
export function waitForUpdatesToFinish(errandId?: number): Result<unknown, never> {
  const rows = [...document.querySelectorAll('.errandContentRow')]
  const savesInDocument = rows.flatMap(row => getRecord(row, 'onUpdatePromise') ?? [])
  const savesOfErrand = errandId === undefined ? [] : errandStateOf(errandId).pendingSaves()
  return allResults([...savesInDocument, ...savesOfErrand.map(({ ended }) => ended)])
}

/**
 * Saves what the user is typing, and waits for all pending saves. Call this before a flow or a deletion. The result is
 * false if a value could not be saved: a message then tells the user which one. Invalid entries don't count, because
 * they are never sent.
 */
export function saveAllEdits(errandId: number): Result<boolean, never> {
  endTyping()
  const errandState = errandStateOf(errandId)
  const { failedSaveCount } = errandState
  return mapResult(waitForUpdatesToFinish(errandId), () => errandState.failedSaveCount === failedSaveCount)
}

export interface SavedField extends ValueAddress {
  /** The card or dialog that contains the field. When the field is saved, an event is raised on this element. */
  content: HTMLElement
  traits: KindTraits
  /** Reloads the errand after the save, if the whole errand depends on this field. */
  reload?: (() => void) | undefined
  /** Returns false if the user has changed the field again. The user then isn't told that this save has failed. */
  isLatestSave(): boolean
}

/**
 * Sends a value to the server. Raises an event when it is saved, or reports the failure to the user. Returns whether
 * the value was saved.
 */
export function saveEdit(field: SavedField, edit: Edit): Result<boolean, never> {
  const { result: isSaved, succeed: setIsSaved } = deferred<boolean, never>()
  const newValue = { value: String(edit.value ?? ''), searchableValue: edit.searchableValue ?? '' }
  const onStored = ({ isFirstValue }: { isFirstValue: boolean }) => {
    // An error in a callback must not leave the save pending, because flows wait for it.
    try {
      edit.onAccepted?.()
      raiseSaved(field, isFirstValue)
      field.reload?.()
    } finally {
      setIsSaved(true)
    }
  }
  const onFailure = (failed: FailedResponse) => {
    const shownValue = field.traits.timeText?.(newValue.value) ?? newValue.searchableValue
    reportFailedSave(field.errandId, failed, shownValue, field.isLatestSave)
    setIsSaved(false)
  }
  storeValue(field, newValue).done(onStored, onFailure)
  return isSaved
}

function raiseSaved({ content, valueTypeId }: SavedField, isFirstValue: boolean): void {
  const isUpdate = errandsBehaviour().eventsDistinguishUpdates && !isFirstValue
  const updateType = isUpdate ? updateTypes.UPDATED : updateTypes.CREATED
  raise(content, `${content.id}_dependancy`, { updateType, valueTypeId })
}

interface NewValue {
  value: string
  searchableValue: string | number
}

/** Creates the stored value or updates it. Returns whether the server had no value before. */
function storeValue(field: SavedField, newValue: NewValue): Result<{ isFirstValue: boolean }, FailedResponse> {
  const firstValue = field.traits.isQuoted ? withoutQuotes(newValue) : newValue
  const readValue = () => readStoredValue(field)
  // Each attempt sets this again: if the response to the first request was lost, the server may already have a value.
  let isFirstValue = false
  const sendValue = () =>
    chainResult(readValue(), storedValue => {
      isFirstValue = storedValue === null
      return storedValue ? updateValue(field, storedValue, newValue) : createValue(field, firstValue)
    })
  const isStored = (storedValue: ErrandValue | null) => {
    const sentValue = isFirstValue ? firstValue : newValue
    return storedValue?.value === sentValue.value
  }
  return mapResult(retryIfLost(sendValue, readValue, isStored), () => ({ isFirstValue }))
}

const createValue = ({ errandId, valueTypeId }: SavedField, newValue: NewValue) =>
  callServer(dataSources.errand.valueType.value.newDefault, errandId, valueTypeId, newValue)

function updateValue({ errandId, valueTypeId, valueId }: SavedField, storedValue: ErrandValue, newValue: NewValue) {
  // In an article table, the same field exists in every row. Without the value's id, the server would change another
  // row.
  const id = storedValue.id || valueId
  return callServer(dataSources.errand.valueType.value.update, errandId, valueTypeId, {
    ...storedValue,
    id,
    ...newValue,
  })
}

function withoutQuotes({ value, searchableValue }: NewValue): NewValue {
  const unquote = (text: string) => (/^".*"$/s.test(text) ? text.slice(1, -1) : text)
  return {
    value: unquote(value),
    searchableValue: typeof searchableValue === 'string' ? unquote(searchableValue) : searchableValue,
  }
}

/**
 * Shows the user that a save has failed, and cancels the flow that waits for it. If `isLatestSave` returns false, the
 * user has changed the value again, so the failure is only logged.
 */
export function reportFailedSave(
  errandId: number,
  failed: FailedResponse,
  subject: string | number,
  isLatestSave = () => true,
): void {
  const errandState = errandStateOf(errandId)
  const isRelevant = isLatestSave()
  if (isRelevant) errandState.failedSaveCount++
  // The message may have to wait until the user has stopped typing. If the failure has cancelled a flow, it is shown
  // even if the user has changed the value by then, because nothing else says that the flow didn't run.
  const hasCancelledFlow = isRelevant && errandState.isLocked
  reportFailure(errandId, failed, subject, hasCancelledFlow ? undefined : isLatestSave)
}

/** How many messages about failures wait until the user has stopped typing. */
let pendingMessageCount = 0
trackUnsavedWork(() => pendingMessageCount > 0)

/**
 * Shows the user that a change of the errand has failed. `subject` is the value that could not be saved, or the label
 * of the change. The message waits until the user has stopped typing. It isn't shown if the errand was deleted, or if
 * `isRelevant` returns false by then.
 */
export function reportFailure(
  errandId: number,
  failed: FailedResponse,
  subject: string | number,
  isRelevant = () => true,
): void {
  const message = failureMessageOf(failed, subject)
  const showIfRelevant = () => {
    pendingMessageCount--
    if (isRelevant()) showFailureMessage(message)
  }
  errandStateOf(errandId).runUnlessDeleted(() => {
    pendingMessageCount++
    runAfterTyping(showIfRelevant)
  })
  console.error('Unknown error occurred! Failed to save changes, please try again.', failed)
}

function failureMessageOf(failed: FailedResponse, subject: string | number): string {
  const { invalidOnSaveErrorMessage, onSaveGeneralMessage } = locale.msgMobileCommon.errand
  const isValueRefused = isFailedResponseMatchingBadEntityException(failed, {
    errorType: 'ILLEGAL_STATE',
    referenceId: 'onSave',
  })
  return format(isValueRefused ? invalidOnSaveErrorMessage : onSaveGeneralMessage, subject)
}

function showFailureMessage(message: string): void {
  if (errandsBehaviour().showsFailuresInPopups) showErrorPopup(message)
  else alert(message)
}
