/** Loads what a field needs before the user can edit it, and shows a message in its row if that fails. */

import { childWithClass, emptyElement } from '../components/elements.ts'
import { newLoadFailure, removeLoadFailure } from '../components/loadFailure.ts'
import type { Result } from '../core/deferred.ts'
import { sameId } from '../core/ids.ts'
import { type Field, fieldIn, fieldStates, rowsIn } from './field.ts'

/**
 * Loads the stored value and passes it to the callback, or null if there is none. Until then, the field is disabled:
 * the stored value would replace what the user has typed.
 */
export function loadStoredText(field: Field, showText: (storedText: string | null) => void): void {
  const { signal, row } = field
  row.inert = true
  field.readStoredText().done(
    storedText => {
      if (signal.aborted) return
      row.inert = false
      showText(storedText)
    },
    () => {
      if (signal.aborted) return
      row.inert = false
      emptyElement(row)
      showLoadFailure(row)
    },
  )
}

/**
 * Loads data that only this field needs, such as its choices, then builds the field. Until then, the row isn't changed.
 */
export function buildWhenLoaded<Data>(
  { signal, row }: Field,
  clearRow: () => void,
  fetchData: () => Result<Data, unknown>,
  build: (data: Data) => void,
): void {
  fetchData().done(
    data => {
      if (signal.aborted) return
      clearRow()
      build(data)
    },
    () => {
      if (signal.aborted) return
      childWithClass(row, 'busySign')?.remove()
      showLoadFailure(row)
    },
  )
}

const hasLoadFailure = (row: Element) => childWithClass(row, 'loadFailure') !== null

/**
 * Adds a failure message with a retry button to the row. If several fields have failed, the style sheet only shows the
 * first message, and its button reloads all of these fields.
 */
function showLoadFailure(row: HTMLElement): void {
  const reloadFailedFields = () => {
    const otherFailedRows = rowsIn(document).filter(hasLoadFailure)
    for (const failedRow of [row, ...otherFailedRows]) reloadField(failedRow)
  }
  row.append(newLoadFailure(reloadFailedFields))
}

function reloadField(row: HTMLElement): void {
  removeLoadFailure(row)
  const { context, options } = fieldStates.stateOf(row)
  context.createField({ ...options, existingRow: row })
}

/** Whether the container shows the field with the given id. A field that could not be loaded doesn't count. */
export const showsField = (container: ParentNode, valueTypeId: number) =>
  rowsIn(container).some(row => sameId(fieldIn(row)?.options.valueTypeId, valueTypeId) && !hasLoadFailure(row))
