/** What a field of an errand knows and does, whatever its kind. */
import type { TokenUser } from '../account/tokenUser.ts'
import type { ErrandDataInfo, ErrandField, ErrandType, ErrandValue } from '../catalogue/records.ts'
import { childWithClass, emptyElement } from '../components/elements.ts'
import { newLoadFailure, setLoadFailure } from '../components/loadFailure.ts'
import { componentState } from '../core/componentState.ts'
import { mapResult, type Result, successfulResult } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { trackUnsavedWork } from '../core/unsavedWork.ts'
import { type Choice, choicesOf } from './choices.ts'
import { errandsForm } from './errandsForm.ts'
import type { ErrandUrls } from './errandUrls.ts'
import { isAnySaved, workOn } from './errandWork.ts'
import { type KindTraits, traitsOf } from './kindTraits.ts'
import { inLanguage, withRequiredMark } from './labels.ts'
import { coverPage } from './pageCover.ts'
import { type SaveFunction, saveFunctionOf, type Value } from './saving.ts'
import { readStoredValue } from './storedValues.ts'

/** The part of an errand's controller that its fields need. */
export interface ErrandController {
  getErrandContent(): HTMLElement | null | undefined
  getUrls(): ErrandUrls
}

/** What all fields of an errand's content share. */
export interface ErrandFrame {
  controller: ErrandController
  /** Builds another field, such as a cell of an article table. */
  createField(frame: ErrandFrame, options: FieldOptions, appendTo?: HTMLElement): HTMLElement | null
  /** Holds the rows, and hears of their saves. */
  content: HTMLElement
  errand: ErrandDataInfo
  user: TokenUser
  errandType?: ErrandType | undefined
  /** Loads the errand anew. */
  reload?: (() => void) | undefined
}

export interface FieldOptions extends ErrandField {
  /** The row to build into. */
  cell?: HTMLElement | undefined
  /** The field in whose place this one comes: that of the row, unless it stands on another card. */
  former?: Field | undefined
  /** The stored value where it is known: null when there is none, undefined when the server has to be asked. */
  errandValue?: Partial<ErrandValue> | null | undefined
  /** What could not be saved before the field was built anew. It stays until the user changes it. */
  unsaved?: string | undefined
  /** Makes another way to save of the usual one. */
  saveThrough?: ((save: SaveFunction, traits: KindTraits) => SaveFunction) | undefined
  /** In the row editor of an article table, whose saves leave the page free. */
  errandArticleTableItem?: boolean | undefined
}

export interface EnteredValue {
  value: string | number
  /** The form in which it is shown and searched. */
  searchableValue: string | number
}

interface WidgetState {
  /** What the user sees in the field, saved or not; null for an empty one. */
  entered?: () => EnteredValue | null
  /** Saves what is being typed. */
  saveTyped?: () => void
}

export interface Field {
  readonly frame: ErrandFrame
  readonly row: HTMLElement
  /** With the kind that the field has in the end: a building is a choice. */
  readonly options: FieldOptions
  readonly isReadonly: boolean
  /** The id of its widget. */
  readonly id: string
  /** Plain, as the server has it, and in the user's language. */
  readonly label: string
  /** Markup for the widget, with the mark of a required field; undefined without a label. */
  readonly widgetLabel: string | undefined
  readonly choices: Choice[]
  /** Ends when the field is built anew or goes. */
  readonly life: AbortSignal
  /** Null when there is no value. A failure leaves open what is stored. */
  readStored(): Result<string | null, FailedResponse>
  /** With a function that shows the value once it is stored; without one, the field shows it already. */
  save(value: Value, searchableValue: Value, fnAcceptAndClose?: () => void): void
  /** What the field shows and could not be saved, or not yet, as the server would store it. */
  readonly unsaved: string | undefined
  /** The same when nothing of it is on its way: whoever comes back to it tries again. */
  readonly failed: string | undefined
  /** The widget stands in the row: it gets the marks by which others find it. */
  finish(widget: HTMLElement, state?: WidgetState): void
  readonly state: WidgetState
}

export const fields = componentState<Field>('errandField')

/** Waits for the stored value, null for none. Until then the field takes no input, which the value would replace. */
export function whenStored(field: Field, show: (stored: string | null) => void): void {
  const { life, row } = field
  let isWaiting = true
  const end = (next: () => void) => {
    isWaiting = false
    if (life.aborted) return
    row.inert = false
    next()
  }
  field.readStored().done(
    stored => end(() => show(stored)),
    () =>
      end(() => {
        emptyElement(row)
        showFailure(row)
      }),
  )
  if (isWaiting) row.inert = true
}

/** Builds a field that needs data of its own. What stood in its row stays until they are there. */
export function buildWhenLoaded<Data>(
  { life, row }: Field,
  clear: () => void,
  ask: () => Result<Data, unknown>,
  build: (data: Data) => void,
): void {
  ask().done(
    data => {
      if (life.aborted) return
      clear()
      build(data)
    },
    () => {
      if (life.aborted) return
      childWithClass(row, 'busySign')?.remove()
      showFailure(row)
    },
  )
}

const isLacking = (row: Element) => childWithClass(row, 'loadFailure') !== null

/** Says that a field can't be shown as it is stored. Of several fields one says so, and its button asks for all. */
function showFailure(row: HTMLElement): void {
  const load = () => {
    for (const lacking of [row, ...rowsIn(document).filter(isLacking)]) {
      setLoadFailure(lacking)
      const { frame, options } = fields.stateOf(lacking)
      frame.createField(frame, { ...options, cell: lacking })
    }
  }
  row.append(newLoadFailure(load))
}

export const fieldIn = (row: Element) => (fields.hasState(row) ? fields.stateOf(row) : undefined)
export const rowsIn = (content: ParentNode) => [...content.querySelectorAll<HTMLElement>('.errandContentRow')]
/** Whether a field stands there with its value. */
export const isShownIn = (content: ParentNode, valueTypeId: number) =>
  rowsIn(content).some(row => sameId(fieldIn(row)?.options.valueTypeId, valueTypeId) && !isLacking(row))

const hasUnsavedFields = () => isAnySaved() || rowsIn(document).some(row => fieldIn(row)?.unsaved !== undefined)
trackUnsavedWork(hasUnsavedFields, saveFocusedField)

function saveFocusedField(): void {
  const focusedRow = document.activeElement?.closest('.errandContentRow')
  if (focusedRow) fieldIn(focusedRow)?.state.saveTyped?.()
}

export function newField(frame: ErrandFrame, row: HTMLElement, options: FieldOptions, life: AbortSignal): Field {
  const { content, errand, user, reload } = frame
  const { valueTypeId, valueId, errandValue, errandArticleTableItem } = options
  const traits = traitsOf(options.valueType)
  const work = workOn(errand.id)
  const place = { errandId: errand.id, valueTypeId, valueId }
  const saveNow = saveFunctionOf({
    ...place,
    content,
    traits,
    reload: options.refreshOnUpdate === true ? reload : undefined,
  })
  const save = options.saveThrough?.(saveNow, traits) ?? saveNow
  const isReadonly = Boolean(
    user.userGroupReadonly ||
      options.readonly ||
      (errand.finished && options.readonlyInFinishedPhase) ||
      (options.readonlyFromRegisterApplication && errand.origin === 'ERRAND_APPLICATION'),
  )
  const choices = choicesOf(options)
  const label = labelOf(options)
  const covers = !errandArticleTableItem || traits.whileCellIsSaved === 'coversPage'
  let widget: HTMLElement | undefined
  let state: WidgetState = {}
  let { unsaved } = options

  return {
    frame,
    row,
    options,
    isReadonly,
    id: `${errand.id}_${valueTypeId}`,
    label,
    widgetLabel: label ? `${withRequiredMark(label, options.isRequired)}:` : undefined,
    choices,
    life,
    readStored: () =>
      errandValue === undefined
        ? mapResult(readStoredValue(place), storedText)
        : successfulResult(storedText(errandValue)),
    save(value, searchableValue, fnAcceptAndClose) {
      if (errandsForm().tellsInPopups) widget?.classList.remove('error')
      const uncover = errandsForm().coversPage && covers ? coverPage(row.parentElement ?? row) : undefined
      const entry = String(value ?? '')
      if (!fnAcceptAndClose) unsaved = entry
      const forget = () => {
        if (unsaved === entry) unsaved = undefined
      }
      work.save(row, onComplete => {
        save(value, searchableValue, fnAcceptAndClose ?? forget, () => {
          uncover?.()
          onComplete()
        })
      })
    },
    get state() {
      return state
    },
    get unsaved() {
      return unsaved
    },
    get failed() {
      return work.savesOf(row).length === 0 ? unsaved : undefined
    },
    finish(built, builtState = {}) {
      widget = built
      state = builtState
      widget.setAttribute('data-valuetypeid', String(valueTypeId))
      const { valueTypeDependancies, referenceType } = options
      if (valueTypeDependancies) widget.setAttribute('data-dependancies', valueTypeDependancies)
      if (referenceType) widget.setAttribute('data-referencetype', referenceType)
    },
  }
}

/** The server may send a number, a boolean or a list as such, and not as text. */
function storedText(stored: Partial<ErrandValue> | null): string | null {
  const value: unknown = stored?.value ?? null
  return value === null || typeof value === 'string' ? value : JSON.stringify(value)
}

function labelOf({ label, outputValue, valueType }: FieldOptions): string {
  const shown = !traitsOf(valueType).hasChoices && typeof outputValue === 'string' ? inLanguage(outputValue) : ''
  return shown || inLanguage(label)
}
