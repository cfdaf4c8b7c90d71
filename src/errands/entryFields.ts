/** Fields into which the user types a text or a number, or picks a date. */

import { formatStoredDate } from '../components/forms/dateFieldValue.ts'
import { editableDiv, newEditableDiv } from '../components/forms/editableDiv.ts'
import type { FieldOptions as WidgetOptions } from '../components/forms/field.ts'
import { inputDate, newInputDate } from '../components/forms/inputDate.ts'
import { inputNumber, newInputNumber } from '../components/forms/inputNumber.ts'
import { fieldValue, newInputText } from '../components/forms/inputText.ts'
import { newInputTextArea } from '../components/forms/inputTextArea.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import type { Field } from './field.ts'
import { loadStoredText } from './fieldLoading.ts'

/** Returned by `read` if the user has entered something that can't be saved, such as an incomplete date. */
const invalidEntry = null

/**
 * Returned by `read` if the entry must not be saved. This only happens before framework 2.4, when the user clears a
 * date: the stored date is kept.
 */
const ignoredEntry = undefined

type Entry = string | number | typeof invalidEntry | typeof ignoredEntry

/** The functions that create, fill and read the widget of a field. Each kind of field has such a record. */
export interface EntryWidget {
  create(row: HTMLElement, options: WidgetOptions): HTMLElement
  /** Shows a value. `storedText` is the value as the server stores it, such as the milliseconds of a date. */
  show(widget: HTMLElement, storedText: string): void
  read(widget: HTMLElement): Entry
  /** Only for dates: shows the date that `read` has returned, in the usual format. */
  showTime?(widget: HTMLElement, time: number): void
  /** The events after which the field is saved. By default, `change` and `focusout`. */
  saveEvents?: readonly string[]
}

export const textWidget: EntryWidget = { create: newInputText, show: fieldValue.write, read: fieldValue.read }

export const textAreaWidget: EntryWidget = { ...textWidget, create: newInputTextArea }

export const editableDivWidget: EntryWidget = {
  create: newEditableDiv,
  show: (widget, storedText) => editableDiv(widget, 'value', storedText),
  read: widget => editableDiv(widget, 'value'),
  // An editable element raises no `change` event.
  saveEvents: ['focusout', 'mouseleave'],
}

interface NumberWidgetOptions {
  allowsDecimals: boolean
  formatStored(storedText: string): string
}

const createNumberWidget = ({ allowsDecimals, formatStored }: NumberWidgetOptions): EntryWidget => ({
  create(row, options) {
    const step = allowsDecimals ? 'any' : 1
    const pattern = allowsDecimals ? '[0-9]+([,\\.][0-9]+)?' : '[0-9]*'
    return newInputNumber(row, { ...options, step, pattern })
  },
  show: (widget, storedText) => fieldValue.write(widget, formatStored(storedText)),
  read(widget) {
    const entry = inputNumber(widget, 'value')
    // If the user has typed an invalid number such as "12-3", `entry` is empty, as if the field were empty.
    const isInvalidNumber = (widget as HTMLInputElement).validity.badInput
    const isInvalidInteger = !allowsDecimals && !Number.isInteger(Number(entry))
    return isInvalidNumber || isInvalidInteger ? invalidEntry : entry
  },
})

/** A stored 0 is shown as an empty field. */
export const integerWidget = createNumberWidget({
  allowsDecimals: false,
  formatStored: storedText => String(Number.parseInt(storedText, 10) || ''),
})

export const decimalWidget = createNumberWidget({
  allowsDecimals: true,
  formatStored(storedText) {
    const value = Number.parseFloat(storedText)
    if (errandsBehaviour().decimals === 'asStored') return String(value || '')
    return Number.isNaN(value) ? '' : value.toFixed(2)
  },
})

const yearNumberWidget = createNumberWidget({
  allowsDecimals: false,
  formatStored(storedText) {
    const startOfYear = new Date(Number.parseInt(storedText, 10))
    const isValid = !Number.isNaN(startOfYear.getTime())
    return isValid ? formatStoredDate(startOfYear, 'yyyy') : ''
  },
})

/** The server stores a year as the time at which it begins, in milliseconds. */
export const yearWidget: EntryWidget = {
  ...yearNumberWidget,
  read(widget) {
    const year = yearNumberWidget.read(widget)
    if (!year) return year
    const hasFourDigits = /^\d{4}$/.test(String(year))
    return hasFourDigits ? Date.parse(String(year)) : invalidEntry
  },
}

export const createDateWidget = (display: 'date' | 'month' | 'datetime-local'): EntryWidget => ({
  create: (row, options) => newInputDate(row, { ...options, display }),
  show: (widget, storedText) => inputDate(widget, 'value', storedText),
  read(widget) {
    const text = fieldValue.read(widget)
    // This is true, for example, if the user has entered a date without its time.
    const isIncomplete = (widget as HTMLInputElement).validity.badInput
    if (isIncomplete) return invalidEntry
    if (!text) return errandsBehaviour().savesEmptyDates ? '' : ignoredEntry
    const time = parseDate(text)
    return Number.isNaN(time) ? invalidEntry : time
  },
  showTime: (widget, time) => inputDate(widget, 'value', time),
})

/**
 * Returns a date in milliseconds, or NaN if the text isn't a date. The text can be anything: some browsers have no
 * picker for months, so the user types the month. Dates and months are read in UTC, but dates with a time in the
 * device's time zone.
 */
function parseDate(text: string): number {
  const beginsWithMonth = /^\d{4}-\d\d/.test(text)
  return beginsWithMonth ? new Date(text).getTime() : Number.NaN
}

/** Saves what the user enters in a widget, if it has changed and is valid. */
class EntrySaver {
  readonly #field: Field
  readonly #widget: HTMLElement
  readonly #functions: EntryWidget
  /** The entry that was loaded or saved last, or undefined if it has to be saved again. */
  #lastEntry: Entry

  constructor(field: Field, widget: HTMLElement, functions: EntryWidget) {
    this.#field = field
    this.#widget = widget
    this.#functions = functions
    this.#lastEntry = functions.read(widget)
  }

  showStoredText(storedText: string | null): void {
    const { unsavedValue } = this.#field
    if (storedText) this.#functions.show(this.#widget, storedText)
    this.#lastEntry = this.#readAndFormatEntry()
    if (unsavedValue) this.#functions.show(this.#widget, String(unsavedValue.value))
  }

  saveIfChanged(): void {
    const entry = this.#readAndFormatEntry()
    const isInvalid = entry === invalidEntry
    this.#markInvalid(isInvalid)
    if (isInvalid || entry === ignoredEntry || entry === this.#lastEntry) return
    this.#lastEntry = entry
    this.#field.save({ value: entry, searchableValue: entry })
  }

  /**
   * If the last entry could not be saved, makes the next call of `saveIfChanged` save it, even if the user hasn't
   * changed it.
   */
  retryFailedEntry(): void {
    if (this.#field.failedValue !== undefined) this.#lastEntry = undefined
  }

  /** Returns the entry after showing it in the usual format. */
  #readAndFormatEntry(): Entry {
    const entry = this.#functions.read(this.#widget)
    if (typeof entry === 'number') this.#functions.showTime?.(this.#widget, entry)
    return entry
  }

  /**
   * Marks the widget if its entry is invalid, and removes the mark when the entry is valid. `flowRefusals.ts` also gives
   * fields the class `error`, but without `aria-invalid`: those marks remain.
   */
  #markInvalid(isInvalid: boolean): void {
    const wasInvalid = this.#widget.ariaInvalid === 'true'
    if (isInvalid || wasInvalid) this.#widget.classList.toggle('error', isInvalid)
    this.#widget.ariaInvalid = isInvalid ? 'true' : null
  }
}

export function buildEntryField(field: Field, entryWidget: EntryWidget): void {
  const { row, signal } = field
  const { create, read, saveEvents = ['change', 'focusout'] } = entryWidget
  const widget = create(row, {
    id: field.widgetId,
    disabled: field.isReadonly,
    label: field.widgetLabel,
    forceAppendLabel: true,
  })
  const entrySaver = new EntrySaver(field, widget, entryWidget)
  const saveIfChanged = () => entrySaver.saveIfChanged()
  for (const event of saveEvents) widget.addEventListener(event, saveIfChanged, { signal })
  // If the field is removed while the user is typing in it, the typed text is saved.
  signal.addEventListener('abort', saveIfChanged)
  // Usually, an unchanged entry isn't saved. After a failed save, it is saved again when the user leaves the field.
  widget.addEventListener('focus', () => entrySaver.retryFailedEntry(), { signal })
  field.setWidget(widget, {
    readEntry() {
      const value = read(widget)
      return value ? { value, searchableValue: value } : null
    },
    saveTypedText: saveIfChanged,
  })
  loadStoredText(field, storedText => entrySaver.showStoredText(storedText))
}
