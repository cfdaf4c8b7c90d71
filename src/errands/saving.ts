/** Every edit is saved at once, one after the other for each field. */

import { dataSources } from '../catalogue/dataSources.ts'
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
import { errandsForm } from './errandsForm.ts'
import { workOn } from './errandWork.ts'
import type { KindTraits } from './kindTraits.ts'
import { readStoredValue, type ValuePlace } from './storedValues.ts'

export type Value = string | number | null | undefined

/** Saves a value with the form in which it is searched. `onComplete` hears of the end, whatever became of it. */
export type SaveFunction = (
  value: Value,
  searchableValue: Value,
  fnAcceptAndClose?: (() => void) | undefined,
  onComplete?: (() => void) | undefined,
) => void

declare module '../core/events.ts' {
  interface Events {
    /** A field was saved. Raised on the errand's content, and named after its id. */
    [name: `${string}_dependancy`]: { updateType: number; valueTypeId: number; value?: Value }
  }
}

/** Succeeds when the saves of all fields have ended: those of the document, and the errand's own wherever they were begun. */
export function waitForUpdatesToFinish(errandId?: number): Result<unknown, never> {
  const rows = [...document.querySelectorAll('.errandContentRow')]
  const ownSaves = errandId === undefined ? [] : workOn(errandId).savesOf()
  return allResults([
    ...rows.flatMap(row => getRecord(row, 'onUpdatePromise') ?? []),
    ...ownSaves.map(({ ended }) => ended),
  ])
}

/**
 * For who goes on with what people have entered, as a flow does: ends their typing, and then with the saves of all edits so
 * far. False when one of the errand's could not be saved, of which the user is told.
 */
export function editsSaved(errandId: number): Result<boolean, never> {
  endTyping()
  const work = workOn(errandId)
  const failedBefore = work.savesFailed
  return mapResult(waitForUpdatesToFinish(errandId), () => work.savesFailed === failedBefore)
}

export interface SavedField extends ValuePlace {
  /** Hears of the save by its event. */
  content: HTMLElement
  traits: KindTraits
  /** Called after a save that changes more than the fields that depend on it. */
  reload?: (() => void) | undefined
}

export function saveFunctionOf(field: SavedField): SaveFunction {
  let saves = 0
  return (value, searchableValue, fnAcceptAndClose, onComplete) => {
    const number = ++saves
    const { errandId, valueTypeId, traits, content, reload } = field
    const texts = { value: String(value ?? ''), searchableValue: searchableValue ?? '' }
    const onFailure = (failed: FailedResponse) => {
      workOn(errandId).savesFailed++
      const isLast = () => number === saves
      tellOfFailure(errandId, failed, traits.timeText?.(texts.value) ?? texts.searchableValue, isLast)
      onComplete?.()
    }
    const { newDefault, update } = dataSources.errand.valueType.value
    let isFirst = false
    let sent = texts
    const read = () => readStoredValue(field)
    const save = () =>
      chainResult(read(), stored => {
        isFirst = !stored
        sent = isFirst && traits.isQuoted ? withoutMarks(texts) : texts
        if (!stored) return callServer(newDefault, errandId, valueTypeId, sent)
        // Without its id, the value of an article table's cell would be stored in another row.
        return callServer(update, errandId, valueTypeId, { ...stored, id: stored.id || field.valueId, ...sent })
      })
    retryIfLost(save, read, now => now?.value === sent.value).done(() => {
      try {
        fnAcceptAndClose?.()
        const updateType = !isFirst && errandsForm().tellsUpdates ? updateTypes.UPDATED : updateTypes.CREATED
        raise(content, `${content.id}_dependancy`, { updateType, valueTypeId })
        reload?.()
      } finally {
        onComplete?.()
      }
    }, onFailure)
  }
}

function withoutMarks<Texts extends Record<string, unknown>>(texts: Texts): Texts {
  const entries = Object.entries(texts).map(([name, text]) => [
    name,
    typeof text === 'string' && /^".*"$/s.test(text) ? text.slice(1, -1) : text,
  ])
  return Object.fromEntries(entries)
}

/**
 * Tells that something could not be saved: a value, or what else the user has done to the errand. Nobody needs to know it of
 * an errand that is deleted, nor of a value that has been replaced while they typed: `isOpen` is asked when it can be told.
 */
export function tellOfFailure(
  errandId: number,
  failed: FailedResponse,
  about: string | number,
  isOpen = () => true,
): void {
  const { invalidOnSaveErrorMessage, onSaveGeneralMessage } = locale.msgMobileCommon.errand
  const isRefused = isFailedResponseMatchingBadEntityException(failed, {
    errorType: 'ILLEGAL_STATE',
    referenceId: 'onSave',
  })
  const message = format(isRefused ? invalidOnSaveErrorMessage : onSaveGeneralMessage, about)
  const tell = () => {
    if (!isOpen()) return
    if (errandsForm().tellsInPopups) showErrorPopup(message)
    else alert(message)
  }
  workOn(errandId).deletion.fail(() => runAfterTyping(tell))
  console.error('Unknown error occurred! Failed to save changes, please try again.', failed)
}
