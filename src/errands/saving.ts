/** Saves the values of errand fields on the server, and reports failures to the user. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandValue } from '../catalogue/records.ts'
import { callServer } from '../catalogue/serverCalls.ts'
import { showErrorPopup } from '../components/overlays/errorPopup.ts'
import { endTyping, runAfterTyping } from '../components/userActivity.ts'
import { allResults, chainResult, mapResult, type Result } from '../core/deferred.ts'
import { updateTypes } from '../core/enums.ts'
import { raise } from '../core/events.ts'
import { type FailedResponse, isFailedResponseMatchingBadEntityException } from '../core/failedResponse.ts'
import { format } from '../core/format/text.ts'
import { locale } from '../core/locale.ts'
import { retryIfLost } from '../core/lostResponses.ts'
import { getRecord } from '../core/records.ts'
import { errandStateOf } from './errandState.ts'
import { errandsForm } from './errandsForm.ts'
import type { KindTraits } from './kindTraits.ts'
import { readStoredValue, type ValueAddress } from './storedValues.ts'

export type Value = string | number | null | undefined

/**
 * Saves a value, together with the text or number by which it is searched. `onSuccess` runs only if it was saved,
 * `onEnd` in any case.
 */
export type SaveFunction = (
  value: Value,
  searchableValue: Value,
  onSuccess?: (() => void) | undefined,
  onEnd?: (() => void) | undefined,
) => void

declare module '../core/events.ts' {
  interface Events {
    /** Raised on the card or dialog when one of its fields was saved. The name begins with the id of that element. */
    [name: `${string}_dependancy`]: { updateType: number; valueTypeId: number; value?: Value }
  }
}

/** Succeeds when the pending saves of all fields in the document have ended, and those of the given errand. */
export function waitForUpdatesToFinish(errandId?: number): Result<unknown, never> {
  const rows = [...document.querySelectorAll('.errandContentRow')]
  const savesInDocument = rows.flatMap(row => getRecord(row, 'onUpdatePromise') ?? [])
  const savesOfErrand = errandId === undefined ? [] : errandStateOf(errandId).pendingSaves()
  return allResults([...savesInDocument, ...savesOfErrand.map(({ ended }) => ended)])
}

/**
 * Saves what the user is typing, and waits for all pending saves. Call this before a flow, which needs the latest
 * values. Returns whether everything was saved. If not, the user has seen a message.
 */
export function saveAllEdits(errandId: number): Result<boolean, never> {
  endTyping()
  const errandState = errandStateOf(errandId)
  const { failedSaveCount } = errandState
  return mapResult(waitForUpdatesToFinish(errandId), () => errandState.failedSaveCount === failedSaveCount)
}

export interface SavedField extends ValueAddress {
  /** The card or dialog on which the event of the save is raised. */
  content: HTMLElement
  traits: KindTraits
  /** Reloads the errand after each save, for fields on which the whole errand depends. */
  reload?: (() => void) | undefined
  /** Returns false as soon as the field has a newer save. A failure doesn't matter any more then. */
  isLatestSave(): boolean
}

export function createSaveFunction(field: SavedField): SaveFunction {
  const { errandId, valueTypeId, traits, content, reload, isLatestSave } = field
  return (value, searchableValue, onSuccess, onEnd) => {
    const newValue = { value: String(value ?? ''), searchableValue: searchableValue ?? '' }
    const onStored = ({ isFirstValue }: { isFirstValue: boolean }) => {
      // An error in a callback must not leave the save pending, because flows wait for it.
      try {
        onSuccess?.()
        const isUpdate = errandsForm().eventsDistinguishUpdates && !isFirstValue
        const updateType = isUpdate ? updateTypes.UPDATED : updateTypes.CREATED
        raise(content, `${content.id}_dependancy`, { updateType, valueTypeId })
        reload?.()
      } finally {
        onEnd?.()
      }
    }
    const onFailure = (failed: FailedResponse) => {
      if (isLatestSave()) errandStateOf(errandId).failedSaveCount++
      const valueText = traits.timeText?.(newValue.value) ?? newValue.searchableValue
      reportFailure(errandId, failed, valueText, isLatestSave)
      onEnd?.()
    }
    storeValue(field, newValue).done(onStored, onFailure)
  }
}

interface NewValue {
  value: string
  searchableValue: string | number
}

/** Creates or updates the stored value, and returns whether there was none before. */
function storeValue(field: SavedField, newValue: NewValue): Result<{ isFirstValue: boolean }, FailedResponse> {
  const { errandId, valueTypeId, valueId, traits } = field
  const { newDefault, update } = dataSources.errand.valueType.value
  // The request can be sent twice. These variables describe the last one.
  let isFirstValue = false
  let sentValue = newValue

  const readStored = () => readStoredValue(field)
  const send = () =>
    chainResult(readStored(), stored => {
      isFirstValue = stored === null
      sentValue = isFirstValue && traits.isQuoted ? withoutQuotes(newValue) : newValue
      if (stored === null) return callServer(newDefault, errandId, valueTypeId, sentValue)
      // All rows of an article table share the value type: without the value's id, another row would be changed.
      return callServer(update, errandId, valueTypeId, { ...stored, id: stored.id || valueId, ...sentValue })
    })
  const isStored = (stored: ErrandValue | null) => stored?.value === sentValue.value
  return mapResult(retryIfLost(send, readStored, isStored), () => ({ isFirstValue }))
}

function withoutQuotes({ value, searchableValue }: NewValue): NewValue {
  const unquote = (text: string) => (/^".*"$/s.test(text) ? text.slice(1, -1) : text)
  return {
    value: unquote(value),
    searchableValue: typeof searchableValue === 'string' ? unquote(searchableValue) : searchableValue,
  }
}

/**
 * Shows the user that a value could not be saved, or that another change of the errand has failed. `subject` is the
 * value or the label of the change. The message waits until the user has stopped typing. It isn't shown if the errand
 * was deleted, or if `isRelevant` returns false by then.
 */
export function reportFailure(
  errandId: number,
  failed: FailedResponse,
  subject: string | number,
  isRelevant = () => true,
): void {
  const { invalidOnSaveErrorMessage, onSaveGeneralMessage } = locale.msgMobileCommon.errand
  const isValueRefused = isFailedResponseMatchingBadEntityException(failed, {
    errorType: 'ILLEGAL_STATE',
    referenceId: 'onSave',
  })
  const message = format(isValueRefused ? invalidOnSaveErrorMessage : onSaveGeneralMessage, subject)
  const showMessage = () => {
    if (!isRelevant()) return
    if (errandsForm().showsFailuresInPopups) showErrorPopup(message)
    else alert(message)
  }
  errandStateOf(errandId).runUnlessDeleted(() => runAfterTyping(showMessage))
  console.error('Unknown error occurred! Failed to save changes, please try again.', failed)
}
