/** Fields that people type into, or pick a date in. */
import { toDateFieldValue } from '../components/forms/dateFieldValue.ts'
import { editableDiv, newEditableDiv } from '../components/forms/editableDiv.ts'
import type { FieldOptions as WidgetOptions } from '../components/forms/field.ts'
import { inputDate, newInputDate } from '../components/forms/inputDate.ts'
import { inputNumber, newInputNumber } from '../components/forms/inputNumber.ts'
import { fieldValue, newInputText } from '../components/forms/inputText.ts'
import { newInputTextArea } from '../components/forms/inputTextArea.ts'
import { errandsForm } from './errandsForm.ts'
import { type Field, whenStored } from './field.ts'

/** What was entered: null when it can't be meant, undefined when it is not to be saved. */
type Entry = string | number | null | undefined

export interface EntryKind {
  create(row: HTMLElement, options: WidgetOptions): HTMLElement
  /** Shows a stored text that is not empty. */
  show(widget: HTMLElement, stored: string): void
  read(widget: HTMLElement): Entry
  /** The events at which an edit may have ended. */
  ends?: readonly string[]
}

export const text: EntryKind = { create: newInputText, show: fieldValue.write, read: fieldValue.read }

export const textArea: EntryKind = { ...text, create: newInputTextArea }

/** It has no `change`, and people leave it in more than one way. */
export const textBlock: EntryKind = {
  create: newEditableDiv,
  show: (widget, stored) => editableDiv(widget, 'value', stored),
  read: widget => editableDiv(widget, 'value'),
  ends: ['focusout', 'mouseleave'],
}

const number = (step: number | 'any', textOf: (stored: string) => string): EntryKind => ({
  create: (row, options) =>
    newInputNumber(row, { ...options, step, pattern: step === 'any' ? '[0-9]+([,\\.][0-9]+)?' : '[0-9]*' }),
  show: (widget, stored) => fieldValue.write(widget, textOf(stored)),
  read(widget) {
    const entry = inputNumber(widget, 'value')
    // The browser reads "12-3" as an empty field.
    const isUnreadable = (widget as HTMLInputElement).validity.badInput
    return isUnreadable || (step === 1 && !Number.isInteger(Number(entry))) ? null : entry
  },
})

/** A 0 shows as an empty field. */
export const wholeNumber = number(1, stored => String(Number.parseInt(stored, 10) || ''))

export const decimalNumber = number('any', stored => {
  const value = Number.parseFloat(stored)
  if (errandsForm().decimals === 'asStored') return String(value || '')
  return Number.isNaN(value) ? '' : value.toFixed(2)
})

const yearNumber = number(1, stored => toDateFieldValue(Number.parseInt(stored, 10), 'date').slice(0, -'-MM-dd'.length))

/** Stored as the time at which it begins. */
export const year: EntryKind = {
  ...yearNumber,
  read(widget) {
    const entry = yearNumber.read(widget)
    if (!entry) return entry
    return /^\d{4}$/.test(String(entry)) ? Date.parse(String(entry)) : null
  },
}

export const date = (display: 'date' | 'month' | 'datetime-local'): EntryKind => ({
  create: (row, options) => newInputDate(row, { ...options, display }),
  show: (widget, stored) => inputDate(widget, 'value', stored),
  read(widget) {
    const entry = fieldValue.read(widget)
    // A day without its time.
    if ((widget as HTMLInputElement).validity.badInput) return null
    if (!entry) return errandsForm().fullDates ? '' : undefined
    // A day or a month alone begins in UTC, a day with its time is the device's. Some browsers let people type a month.
    const time = /^\d{4}-\d\d/.test(entry) ? new Date(entry).getTime() : Number.NaN
    if (Number.isNaN(time)) return null
    inputDate(widget, 'value', time)
    return time
  },
})

export function buildEntryField(field: Field, { create, show, read, ends = ['change', 'focusout'] }: EntryKind): void {
  const { id, isReadonly: disabled, widgetLabel: label, row, life } = field
  const widget = create(row, { id, disabled, label, forceAppendLabel: true })
  /** What was sent or loaded last; undefined when nobody knows what the server has. */
  let last = read(widget)
  let isRefused = false

  const save = () => {
    const entry = read(widget)
    if (isRefused || entry === null) widget.classList.toggle('error', entry === null)
    isRefused = entry === null
    if (entry == null || entry === last) return
    last = entry
    field.save(entry, entry)
  }
  for (const end of ends) widget.addEventListener(end, save, { signal: life })
  // The errand may be taken away from under the focus.
  life.addEventListener('abort', save)
  // Whoever comes back to an entry that could not be saved tries again by leaving it.
  const tryAgain = () => {
    if (field.failed !== undefined) last = undefined
  }
  widget.addEventListener('focus', tryAgain, { signal: life })
  field.finish(widget, {
    entered() {
      const value = read(widget)
      return value ? { value, searchableValue: value } : null
    },
    saveTyped: save,
  })
  whenStored(field, stored => {
    if (stored) show(widget, stored)
    last = read(widget)
    if (field.unsaved !== undefined) show(widget, field.unsaved)
  })
}
