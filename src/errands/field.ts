/** The class of all fields in errands, whatever their kind. It contains a field's data, and saves the user's edits. */

import type { TokenUser } from '../account/tokenUser.ts'
import type { ErrandDataInfo, ErrandField, ErrandType, ErrandValue } from '../catalogue/records.ts'
import { componentState } from '../core/componentState.ts'
import { mapResult, type Result, successfulResult } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { isShown } from '../core/siblings.ts'
import { trackUnsavedWork } from '../core/unsavedWork.ts'
import { type Choice, choicesOf } from './choices.ts'
import { errandStateOf, hasAnyPendingSave } from './errandState.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import type { ErrandUrls } from './errandUrls.ts'
import { type KindTraits, traitsOf } from './kindTraits.ts'
import { translateLabel, withRequiredMark } from './labels.ts'
import { coverPageDuringSave } from './pageCover.ts'
import { type Edit, type SendEdit, saveEdit } from './saving.ts'
import { readStoredValue, type ValueAddress } from './storedValues.ts'

/** The functions of an errand's controller that its fields need. */
export interface ErrandController {
  getErrandContent(): HTMLElement | null | undefined
  getUrls(): ErrandUrls
}

/** The data that all fields of one card or dialog share. */
export interface FieldContext {
  controller: ErrandController
  /** Builds another field with the same context, such as a cell of an article table. */
  createField(options: FieldOptions, container?: HTMLElement): void
  /** The card or dialog that contains the fields. When a field is saved, an event is raised on this element. */
  content: HTMLElement
  errand: ErrandDataInfo
  user: TokenUser
  errandType?: ErrandType | undefined
  /** Reloads the errand as soon as the user isn't working on it. Missing if the page doesn't support reloads. */
  reload?: (() => void) | undefined
}

export interface FieldOptions extends ErrandField {
  /** The row in which the field is built. Without it, the field gets a new row. */
  existingRow?: HTMLElement | undefined
  /** Only after a reload of the errand: the field on the old card that the new field replaces. */
  fieldOnOldCard?: Field | undefined
  /**
   * The stored value. Null means that the server has no value. Undefined means that the field has to request the value.
   */
  errandValue?: Partial<ErrandValue> | null | undefined
  /** A value that could not be saved before the field was rebuilt. The field shows it until the user changes it. */
  unsavedValue?: EnteredValue | undefined
  /**
   * Only for cells in the row editor: decides when an edit is saved, and then calls `sendEdit`, which sends it to the
   * server. The next edit of the cell waits until the returned result settles.
   */
  scheduleSave?: ((edit: Edit, sendEdit: SendEdit, traits: KindTraits) => Result<unknown, never>) | undefined
  /** Whether the field is a cell in the row editor of an article table. */
  isInRowEditor?: boolean | undefined
}

export interface EnteredValue {
  value: string | number
  /** The text or number by which the value is searched. Article tables and messages show it, too. */
  searchableValue: string | number
}

export interface WidgetFunctions {
  /** Returns the value that the field shows, even if it isn't saved yet. Returns null if the field is empty. */
  readEntry?(): EnteredValue | null
  /**
   * Saves the typed text before the user leaves the page. Other kinds of fields don't need this, because they save at
   * once.
   */
  saveTypedText?(): void
}

export class Field {
  readonly context: FieldContext
  readonly row: HTMLElement
  /**
   * The field's data from the server. Only `valueType` can differ: fields for buildings, for example, are built as
   * drop-down lists, and have the type `SELECT` here instead of `BUILDING`.
   */
  readonly options: FieldOptions
  /** Aborted when the field is rebuilt or removed. */
  readonly signal: AbortSignal
  readonly isReadonly: boolean
  /** The label in the user's language, without the mark of a required field. */
  readonly label: string
  readonly choices: Choice[]
  /** A value that is shown in the field but not saved. */
  unsavedValue: EnteredValue | undefined
  widgetFunctions: WidgetFunctions = {}
  #widget: HTMLElement | undefined

  constructor(context: FieldContext, row: HTMLElement, options: FieldOptions, signal: AbortSignal) {
    this.context = context
    this.row = row
    this.options = options
    this.signal = signal
    this.isReadonly = isReadonlyField(context, options)
    this.label = labelOf(options)
    this.choices = choicesOf(options)
    this.unsavedValue = options.unsavedValue
  }

  get widgetId(): string {
    return `${this.context.errand.id}_${this.options.valueTypeId}`
  }

  /** The label as markup for the widget, with the mark of a required field. */
  get widgetLabel(): string | undefined {
    return this.label ? `${withRequiredMark(this.label, this.options.isRequired)}:` : undefined
  }

  get #traits(): KindTraits {
    return traitsOf(this.options.valueType)
  }

  get #valueAddress(): ValueAddress {
    const { valueTypeId, valueId } = this.options
    return { errandId: this.context.errand.id, valueTypeId, valueId }
  }

  /** The value that could not be saved. Undefined if there is none, or while a save is pending. */
  get failedValue(): EnteredValue | undefined {
    const isSaving = errandStateOf(this.context.errand.id).hasPendingSaves(this.row)
    return isSaving ? undefined : this.unsavedValue
  }

  /** Returns the stored value, or null if there is none. A failure means that the value is unknown. */
  readStoredText(): Result<string | null, FailedResponse> {
    const { errandValue } = this.options
    if (errandValue !== undefined) return successfulResult(storedText(errandValue))
    return mapResult(readStoredValue(this.#valueAddress), storedText)
  }

  /**
   * If the value that the widget shows could not be saved, saves it again. Skips hidden and read-only fields: if the
   * server refuses such a value, the user can't correct it.
   */
  retryFailedSave(): void {
    const canUserEdit = !this.isReadonly && isShown(this.row)
    if (this.failedValue && canUserEdit) this.save(this.failedValue)
  }

  /** Saves a value that the widget already shows. */
  save(newValue: EnteredValue): void {
    this.unsavedValue = newValue
    const onAccepted = () => {
      const isChangedAgain = this.unsavedValue !== newValue
      if (!isChangedAgain) this.unsavedValue = undefined
    }
    this.queueEdit({ ...newValue, onAccepted })
  }

  /** Saves an edit as soon as the earlier saves of this field have ended, then calls `edit.onAccepted`. */
  queueEdit(edit: Edit): void {
    if (errandsBehaviour().editClearsErrorMark) this.#widget?.classList.remove('error')
    const uncoverPage = this.#coverPageIfNeeded()
    errandStateOf(this.context.errand.id).queueSave(this.row, isLatestSave =>
      this.#saveEdit(edit, isLatestSave).done(uncoverPage),
    )
  }

  /** Covers the page until the returned function is called. Most cells of the row editor don't cover the page. */
  #coverPageIfNeeded(): (() => void) | undefined {
    const { isInRowEditor } = this.options
    const isCoveringKind = !isInRowEditor || this.#traits.whileCellIsSaved === 'coversPage'
    const isCoverNeeded = errandsBehaviour().coversPageDuringSave && isCoveringKind
    const container = this.row.parentElement ?? this.row
    return isCoverNeeded ? coverPageDuringSave(container) : undefined
  }

  #saveEdit(edit: Edit, isLatestSave: () => boolean): Result<unknown, never> {
    const { refreshOnUpdate, scheduleSave } = this.options
    const { content, reload } = this.context
    const savedField = {
      ...this.#valueAddress,
      content,
      traits: this.#traits,
      reload: refreshOnUpdate === true ? reload : undefined,
      isLatestSave,
    }
    const sendEdit = (newEdit: Edit) => saveEdit(savedField, newEdit)
    return scheduleSave ? scheduleSave(edit, sendEdit, this.#traits) : sendEdit(edit)
  }

  /** Call this when the widget is in the row. Adds the attributes by which other code and scripts find the field. */
  setWidget(widget: HTMLElement, functions: WidgetFunctions = {}): void {
    const { valueTypeId, valueTypeDependancies, referenceType } = this.options
    this.#widget = widget
    this.widgetFunctions = functions
    widget.setAttribute('data-valuetypeid', String(valueTypeId))
    if (valueTypeDependancies) widget.setAttribute('data-dependancies', valueTypeDependancies)
    if (referenceType) widget.setAttribute('data-referencetype', referenceType)
  }
}

function isReadonlyField({ user, errand }: FieldContext, options: FieldOptions): boolean {
  const isFromRegister = errand.origin === 'ERRAND_APPLICATION'
  return Boolean(
    user.userGroupReadonly ||
      options.readonly ||
      (errand.finished && options.readonlyInFinishedPhase) ||
      (isFromRegister && options.readonlyFromRegisterApplication),
  )
}

/**
 * Returns the field's label in the user's language. In fields without choices, the `outputValue` replaces the `label`,
 * if there is one.
 */
function labelOf({ label, outputValue, valueType }: FieldOptions): string {
  const canReplaceLabel = typeof outputValue === 'string' && !traitsOf(valueType).hasChoices
  const replacement = canReplaceLabel ? translateLabel(outputValue) : ''
  return replacement || translateLabel(label)
}

/** Returns the stored value as text. Some servers send a number, a boolean or a list, which is converted to JSON. */
function storedText(stored: Partial<ErrandValue> | null): string | null {
  const value: unknown = stored?.value ?? null
  return value === null || typeof value === 'string' ? value : JSON.stringify(value)
}

export const fieldStates = componentState<Field>('errandField')

export const fieldIn = (row: Element) => (fieldStates.hasState(row) ? fieldStates.stateOf(row) : undefined)
export const rowsIn = (container: ParentNode) => [...container.querySelectorAll<HTMLElement>('.errandContentRow')]
export const findField = (container: ParentNode, valueTypeId: number) =>
  rowsIn(container)
    .map(fieldIn)
    .find(field => sameId(field?.options.valueTypeId, valueTypeId))
export const valueTypeIdsIn = (container: ParentNode) =>
  rowsIn(container).flatMap(row => fieldIn(row)?.options.valueTypeId ?? [])

/** Saves the values again that the fields of an errand show, but that could not be saved. */
export function retryFailedSaves(errandId: number): void {
  const rows = errandStateOf(errandId).contentsInDocument().flatMap(rowsIn)
  for (const row of rows) fieldIn(row)?.retryFailedSave()
}

function hasUnsavedFields(): boolean {
  const hasUnsavedValue = rowsIn(document).some(row => fieldIn(row)?.unsavedValue !== undefined)
  return hasAnyPendingSave() || hasUnsavedValue
}

function saveFocusedField(): void {
  const focusedRow = document.activeElement?.closest('.errandContentRow')
  const focusedField = focusedRow ? fieldIn(focusedRow) : undefined
  focusedField?.widgetFunctions.saveTypedText?.()
}

trackUnsavedWork(hasUnsavedFields, saveFocusedField)
