/** Every edit is saved at once, one after the other for each field. */
import { ask } from '../catalogue/ask.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import { newErrorPopup } from '../components/overlays/errorPopup.ts'
import { afterTyping, endTyping } from '../components/typing.ts'
import { after, all, converted, deferred, type Result, succeeded } from '../core/deferred.ts'
import { updateTypes } from '../core/enums.ts'
import { raise } from '../core/events.ts'
import { format } from '../core/format/text.ts'
import { locale } from '../core/locale.ts'
import { getRecord, putRecord } from '../core/records.ts'
import { type FailedResponse, isFailedResponseMatchingBadEntityException } from '../core/refusals.ts'
import { errandsForm } from './errandsForm.ts'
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

declare module '../core/records.ts' {
  interface ElementRecords {
    /** On a field's row, another one with each save: ends when none of the row's saves is on its way. */
    onUpdatePromise: Result<void, never>
  }
}

declare module '../core/events.ts' {
  interface Events {
    /** A field was saved. Raised on the errand's content, and named after its id. */
    [name: `${string}_dependancy`]: { updateType: number; valueTypeId: number; value?: Value }
  }
}

interface Save {
  row: Element
  errandId: number
  ended: Result<void, never>
}

/** They go on when their rows are taken away. */
const pending = new Set<Save>()

/** Those that have not ended: of a row, of an errand, or of the whole page. */
export const pendingSaves = (of?: Element | number) =>
  [...pending].filter(({ row, errandId }) => of === undefined || of === row || of === errandId)

/** How many there were: an answer of the server is older than a save that has begun since it was asked for. */
export let savesBegun = 0

/** Starts the save when those before it on the row have ended. */
export function queueSave(row: Element, errandId: number, run: (onComplete: () => void) => void): void {
  const { result: ended, succeed } = deferred<void, never>()
  const save = { row, errandId, ended }
  const former = pendingSaves(row).at(-1)
  pending.add(save)
  savesBegun++
  putRecord(row, 'onUpdatePromise', rowSaved(row))
  const begin = () => {
    run(() => {
      pending.delete(save)
      succeed()
    })
  }
  if (former) former.ended.done(begin)
  else begin()
}

function rowSaved(row: Element): Result<void, never> {
  const last = pendingSaves(row).at(-1)
  return last ? after(last.ended, () => rowSaved(row)) : succeeded(undefined)
}

/** Succeeds when all saves of the document's fields have ended. */
export function waitForUpdatesToFinish(): Result<unknown, never> {
  const rows = [...document.querySelectorAll('.errandContentRow')]
  return all(rows.flatMap(row => getRecord(row, 'onUpdatePromise') ?? []))
}

/** How many saves have failed. */
let failures = 0

/**
 * Ends with the saves of all edits so far: what is asked of the server then knows of them. False when one of them could not
 * be saved, of which the user is told.
 */
export function editsSaved(): Result<boolean, never> {
  endTyping()
  const before = failures
  return converted(waitForUpdatesToFinish(), () => failures === before)
}

/** The errands that are being deleted, or are gone: nobody needs to know what can't be saved of them. */
export const discarded = new Set<number>()

export interface SavedField extends ValuePlace {
  /** Hears of the save by its event. */
  content: HTMLElement
  traits: KindTraits
  /** Called after a save that changes more than the fields that depend on it. */
  reload?: (() => void) | undefined
}

export const saveFunctionOf =
  (field: SavedField): SaveFunction =>
  (value, searchableValue, fnAcceptAndClose, onComplete) => {
    const texts = { value: String(value ?? ''), searchableValue: searchableValue ?? '' }
    const onFailure = (failed: FailedResponse) => {
      failures++
      if (!discarded.has(field.errandId)) tellOfFailure(failed, texts.searchableValue)
      onComplete?.()
    }
    readStoredValue(field).done(stored => {
      const { errandId, valueTypeId, traits, content, reload } = field
      const { newDefault, update } = dataSources.errand.valueType.value
      const request = stored
        ? ask(update, errandId, valueTypeId, { ...stored, ...texts })
        : ask(newDefault, errandId, valueTypeId, traits.isQuoted ? withoutMarks(texts) : texts)
      request.done(() => {
        try {
          fnAcceptAndClose?.()
          const updateType = stored && errandsForm().tellsUpdates ? updateTypes.UPDATED : updateTypes.CREATED
          raise(content, `${content.id}_dependancy`, { updateType, valueTypeId })
          reload?.()
        } finally {
          onComplete?.()
        }
      }, onFailure)
    }, onFailure)
  }

function withoutMarks<Texts extends Record<string, unknown>>(texts: Texts): Texts {
  const entries = Object.entries(texts).map(([name, text]) => [
    name,
    typeof text === 'string' && /^".*"$/s.test(text) ? text.slice(1, -1) : text,
  ])
  return Object.fromEntries(entries)
}

/** Tells that something could not be saved: a value, or what else the user has done to the errand. */
export function tellOfFailure(failed: FailedResponse, about: string | number): void {
  const { invalidOnSaveErrorMessage, onSaveGeneralMessage } = locale.msgMobileCommon.errand
  const isRefused = isFailedResponseMatchingBadEntityException(failed, {
    errorType: 'ILLEGAL_STATE',
    referenceId: 'onSave',
  })
  const message = format(isRefused ? invalidOnSaveErrorMessage : onSaveGeneralMessage, about)
  afterTyping(() => {
    if (errandsForm().tellsInPopups) newErrorPopup(message)
    else alert(message)
  })
  console.error('Unknown error occurred! Failed to save changes, please try again.', failed)
}
