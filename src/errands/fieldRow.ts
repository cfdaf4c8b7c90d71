/**
 * Builds the fields of errands. Each field is in a row of its own. The row remains when the field is rebuilt, for
 * example after a change of another field.
 */

import './fieldRow.css'
import { emptyElement } from '../components/elements.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import { Field, type FieldContext, type FieldOptions, fieldIn, fieldStates } from './field.ts'
import { buildField, kindsWithoutRow } from './kinds.ts'
import { resolveKind } from './kindTraits.ts'

/**
 * Builds a field in the row `existingRow`, or in a new row at the end of `container`. Ignores kinds that aren't shown.
 */
export function createField(
  context: FieldContext,
  { fieldOnOldCard, ...options }: FieldOptions,
  container = context.content,
): void {
  const kind = resolveKind(options)
  if (kindsWithoutRow.has(kind)) return

  const { existingRow } = options
  const replacedField = existingRow ? fieldIn(existingRow) : fieldOnOldCard
  const row = existingRow ?? newRow(container)
  row.hidden = !isFieldShown(options)
  if (!existingRow) addPlaceholder(row, replacedField)
  buildFieldInRow(context, row, { ...options, valueType: kind, unsavedValue: replacedField?.unsavedValue })
}

function buildFieldInRow(context: FieldContext, row: HTMLElement, options: FieldOptions): void {
  fieldStates.initState(row, signal => {
    const field = new Field(context, row, options, signal)
    buildField(field, () => clearRow(row))
    return field
  })
}

const isFieldShown = ({ isValid }: FieldOptions) =>
  errandsBehaviour().showsFieldsUnlessInvalid ? isValid !== false : isValid === true

/**
 * Creates an empty row. The row is a form, because browsers group radio buttons by form: checking a radio button in a
 * dialog then doesn't uncheck those of the same field on the card. The form is never submitted.
 */
function newRow(container: HTMLElement): HTMLElement {
  const row = document.createElement('form')
  row.className = 'errandContentRow'
  row.noValidate = true
  row.addEventListener('submit', event => event.preventDefault())
  container.append(row)
  return row
}

/** Empties a row before its field is rebuilt. If an input has the focus, the new input in the same position gets it. */
function clearRow(row: HTMLElement): void {
  const findInputs = () => [...row.querySelectorAll<HTMLElement>('input, textarea, [contenteditable], [tabindex]')]
  const focusedIndex = findInputs().indexOf(document.activeElement as HTMLElement)
  emptyElement(row)
  row.inert = false
  if (focusedIndex >= 0) queueMicrotask(() => findInputs()[focusedIndex]?.focus({ preventScroll: true }))
}

/**
 * Fills a new row until its field is built. If the field replaces one on an old card, the row shows a copy of the old
 * field, so that the page doesn't jump. Otherwise, it shows a spinner.
 */
function addPlaceholder(row: HTMLElement, replacedField: Field | undefined): void {
  if (row.hidden) return
  if (!replacedField) {
    row.append(newSpinner())
    return
  }
  const copiedRow = replacedField.row.cloneNode(true) as HTMLElement
  for (const part of copiedRow.children) (part as HTMLElement).inert = true
  row.append(...copiedRow.childNodes)
}
