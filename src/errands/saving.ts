/** Every edit is saved at once, one after the other for each field. */
import { ask } from '../catalogue/ask.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import { newErrorPopup } from '../components/overlays/errorPopup.ts'
import { all, type Deferred, deferred, type Result } from '../core/deferred.ts'
import { updateTypes } from '../core/enums.ts'
import { raise } from '../core/events.ts'
import { format } from '../core/format/text.ts'
import { locale } from '../core/locale.ts'
import { getRecord, putRecord } from '../core/records.ts'
import { type FailedResponse, isFailedResponseMatchingBadEntityException } from '../core/refusals.ts'
import { longestSilence } from '../platform/http.ts'
import { errandsForm } from './errandsForm.ts'
import type { KindTraits } from './kindTraits.ts'
import { readStoredValue, type ValuePlace } from './storedValues.ts'
import { afterTyping, endTyping } from './typing.ts'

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
    /** On a field's row: ends with all the saves that are on their way. */
    onUpdatePromise: Result<void, never>
  }
}

declare module '../core/events.ts' {
  interface Events {
    /** A field was saved. Raised on the errand's content, and named after its id. */
    [name: `${string}_dependancy`]: { updateType: number; valueTypeId: number; value?: Value }
  }
}

interface Queue {
  errandId: number
  saves: ((onComplete: () => void) => void)[]
  begun: number
  ended: Deferred<void, never>
}

/** By row. They go on when the row is taken away. */
const queues = new WeakMap<Element, Queue>()
/** Those whose saves have not ended. */
const busyQueues = new Set<Queue>()

let savesBegun = 0

export const hasSaves = () => busyQueues.size > 0
/** How many saves there were on the whole page. */
export const countSaves = () => savesBegun

/** How many saves of a row have not ended. */
export const savesOf = (row: Element) => queues.get(row)?.saves.length ?? 0
/** How many there were in all: an answer of the server is older than a save that has begun since it was asked for. */
export const savesBegunIn = (row: Element) => queues.get(row)?.begun ?? 0
export const whenSaved = (row: Element, action: () => void) => void queues.get(row)?.ended.result.done(action)
/** Succeeds when all saves of the errand have ended, also those of a screen that was left, or a server falls silent. */
export function errandSaved(errandId: number): Result<void, never> {
  const end = deferred<void, never>()
  const timer = setTimeout(() => end.succeed(), longestSilence)
  all([...busyQueues].filter(queue => queue.errandId === errandId).map(({ ended }) => ended.result)).done(() => {
    clearTimeout(timer)
    end.succeed()
  })
  return end.result
}

/** Starts the save when those before it on the row have ended. */
export function queueSave(row: Element, errandId: number, save: (onComplete: () => void) => void): void {
  const queue = queues.get(row) ?? { errandId, saves: [], begun: 0, ended: deferred() }
  queues.set(row, queue)
  queue.saves.push(save)
  queue.begun++
  savesBegun++
  if (queue.saves.length > 1) return
  busyQueues.add(queue)
  queue.ended = deferred()
  putRecord(row, 'onUpdatePromise', queue.ended.result)
  runNext(queue)
}

function runNext(queue: Queue): void {
  const [save] = queue.saves
  if (!save) {
    busyQueues.delete(queue)
    queue.ended.succeed()
    return
  }
  save(() => {
    queue.saves.shift()
    runNext(queue)
  })
}

/** Succeeds when all saves of the document's fields have ended. */
export function waitForUpdatesToFinish(): Result<unknown, never> {
  const rows = [...document.querySelectorAll('.errandContentRow')]
  return all(rows.flatMap(row => getRecord(row, 'onUpdatePromise') ?? []))
}

/** Ends with the saves of all edits so far: what is asked of the server then knows of them. */
export function editsSaved(): Result<unknown, never> {
  endTyping()
  return waitForUpdatesToFinish()
}

/** How many saves have failed. */
let failures = 0

/** The same, with a failure when one of them could not be saved, of which the user is told. */
export function editsStored(): Result<void, void> {
  const { result, succeed, fail } = deferred<void, void>()
  const before = failures
  editsSaved().done(() => (failures === before ? succeed() : fail()))
  return result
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
