/**
 * A field of an errand stands in a row of its own. The row stays for as long as the errand is shown; the field in it is
 * built anew when one that it depends on has changed.
 */
import './fieldRow.css'
import { emptyElement } from '../components/elements.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { errandsForm } from './errandsForm.ts'
import { type ErrandFrame, type Field, type FieldOptions, fieldIn, fields, newField } from './field.ts'
import { builderOf } from './kinds.ts'
import { settledKind } from './kindTraits.ts'

/** A row that never submits anything. As a form it keeps its radio buttons apart from those of the same field elsewhere. */
function newRow(content: HTMLElement): HTMLElement {
  const row = document.createElement('form')
  row.className = 'errandContentRow'
  row.noValidate = true
  row.addEventListener('submit', event => event.preventDefault())
  content.append(row)
  return row
}

/** Takes out what stands in the row. What is built in its place in this turn gets the focus that it had. */
function clear(row: HTMLElement): void {
  const partsOf = () => [...row.querySelectorAll<HTMLElement>('input, textarea, [contenteditable], [tabindex]')]
  const focused = partsOf().indexOf(document.activeElement as HTMLElement)
  emptyElement(row)
  row.inert = false
  if (focused >= 0) queueMicrotask(() => partsOf()[focused]?.focus({ preventScroll: true }))
}

/** What stands in a row until its field is built: what the user saw there before, so that nothing jumps. */
function standIn(former: Field | undefined): Iterable<Node> {
  if (!former) return [newSpinner()]
  const copy = former.row.cloneNode(true) as HTMLElement
  for (const part of copy.children) (part as HTMLElement).inert = true
  return copy.childNodes
}

/** Builds a field into the row that the options name, or into a new one. Null when its kind has no row. */
export function createValueTypeRowInCell(
  frame: ErrandFrame,
  { former, ...given }: FieldOptions,
  appendTo = frame.content,
): HTMLElement | null {
  former ??= given.cell && fieldIn(given.cell)
  const options = { ...given, unsaved: former?.unsaved, valueType: settledKind(given) }
  const build = builderOf(options.valueType)
  if (build === 'noRow') return null
  const row = options.cell ?? newRow(appendTo)
  row.hidden = errandsForm().showsUnlessInvalid ? options.isValid === false : options.isValid !== true
  if (!options.cell && !row.hidden) row.append(...standIn(former))
  fields.startLife(row, life => {
    const field = newField(frame, row, options, life)
    // Fields that wait for data of their own leave until then what stood there before.
    build(field, () => clear(row))
    return field
  })
  return row
}
