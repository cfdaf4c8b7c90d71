/**
 * Saves the cells of an article table that are edited in the row editor: since framework 2.5 immediately, before that
 * all together with the Ok button.
 */

import type { ArticleCell, ArticleTable } from '../catalogue/records.ts'
import { button, newButton } from '../components/forms/button.ts'
import { popup } from '../components/overlays/popup.ts'
import { endTyping } from '../components/userActivity.ts'
import type { Result } from '../core/deferred.ts'
import { updateTypes } from '../core/enums.ts'
import { raise } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { locale } from '../core/locale.ts'
import { trackUnsavedWorkIn } from '../core/unsavedWork.ts'
import { type Choice, choicesOf } from './choices.ts'
import { errandStateOf } from './errandState.ts'
import { type Field, type FieldOptions, fieldIn } from './field.ts'
import type { KindTraits } from './kindTraits.ts'
import type { SaveFunction, Value } from './saving.ts'

export type TableQuery = {
  /** The value that was entered last. The server computes other cells of the row from it. */
  contextValue?: Value
}

/** A field that shows an article table. */
export interface ArticleField {
  readonly field: Field
  /** The table that is shown now. */
  readonly table: ArticleTable
  fetchTable(query?: TableQuery): Result<ArticleTable, FailedResponse>
  showTable(table: ArticleTable): void
  /** Waits for the pending saves, then returns the table with all saved values. */
  loadCurrentTable(): Result<ArticleTable, void>
  /**
   * Requests the table again and shows it. The callback receives the field that shows the table now, or nothing if the
   * request has failed.
   */
  refresh(onEnd?: (shownField?: ArticleField) => void): void
  /** Opens the editor of the row that was added last. */
  openNewRow(): void
}

export interface RowSaving {
  /** Returns the function that saves a cell. `save` is the usual save function of its field. */
  createCellSaveFunction(cell: ArticleCell, save: SaveFunction, traits: KindTraits): SaveFunction
  /** Whether every edited cell refreshes all other cells of the row, or only if the table depends on it. */
  readonly alwaysRefreshesRow: boolean
  /** Rebuilds a refreshed cell, unless that isn't necessary. */
  rebuildCell(options: FieldOptions, rebuild: () => void): void
}

/** Raises the event after which the row editor refreshes the other cells. */
function raiseCellEdited(editor: HTMLElement, { valueTypeId }: ArticleCell, value: Value): void {
  raise(editor, 'popup_dependancy', { updateType: updateTypes.UPDATED, valueTypeId, value })
}

export function saveCellsImmediately(articleField: ArticleField, editor: HTMLElement): RowSaving {
  const { row, context } = articleField.field
  const errandState = errandStateOf(context.errand.id)
  return {
    alwaysRefreshesRow: true,
    rebuildCell: (_options, rebuild) => rebuild(),
    createCellSaveFunction: (cell, save, traits) => (value, searchableValue, onSuccess, onEnd) => {
      const showsChoiceBeforeSave = traits.whileCellIsSaved === 'showsChoice'
      if (showsChoiceBeforeSave) onSuccess?.()
      errandState.queueSave(row, onSaveEnd => {
        save(value, searchableValue, showsChoiceBeforeSave ? undefined : onSuccess, () => {
          raiseCellEdited(editor, cell, value)
          articleField.refresh()
          onSaveEnd()
          onEnd?.()
        })
      })
    },
  }
}

type SaveEdit = (onSuccess: () => void, onEnd: () => void) => void

/** If the server refuses a value, the editor stays open, and the next click on Ok sends the value again. */
export function saveCellsWithOk(articleField: ArticleField, editor: HTMLElement, buttons: HTMLElement): RowSaving {
  /** The unsaved edits, by the id of the stored value. */
  const unsavedEdits = new Map<number, SaveEdit>()
  trackUnsavedWorkIn(buttons, () => unsavedEdits.size > 0)
  if (!articleField.field.isReadonly) addOkButton(articleField, editor, buttons, unsavedEdits)
  return {
    alwaysRefreshesRow: false,
    rebuildCell(options, rebuild) {
      const shownField = fieldIn(options.cell!)!
      const hasSameChoices = valuesOf(shownField.choices) === valuesOf(choicesOf(options))
      if (shownField.isReadonly || hasSameChoices) return
      // The value that was chosen may not be offered any more.
      unsavedEdits.delete(options.valueId!)
      rebuild()
    },
    createCellSaveFunction: (cell, save) => (value, searchableValue, onSuccess, onEnd) => {
      onSuccess?.()
      const saveEdit: SaveEdit = (onSaved, onSaveEnd) => save(value, searchableValue, onSaved, onSaveEnd)
      unsavedEdits.set(cell.errandValue.id!, saveEdit)
      raiseCellEdited(editor, cell, value)
      onEnd?.()
    },
  }
}

/** Returns the values of the choices as one text, whatever their order. */
function valuesOf(choices: Choice[]): string {
  const values = choices.map(({ value }) => String(value))
  return values.sort().join('\n')
}

function addOkButton(
  articleField: ArticleField,
  editor: HTMLElement,
  buttons: HTMLElement,
  unsavedEdits: Map<number, SaveEdit>,
): void {
  const { row, context } = articleField.field
  const okButton = newButton(buttons, {
    label: locale.msgMobileCommon.errand.popupOkButtonLabel,
    styleClass: 'flowButton okPopupButton',
  })
  okButton.addEventListener('click', () => {
    endTyping()
    // The editor closes at the end, so nothing more can be entered.
    const content = popup(editor, 'content')!
    content.inert = true
    button(okButton, 'disabled', true)
    errandStateOf(context.errand.id).queueSave(row, onSaveEnd => {
      saveInTurn(unsavedEdits, () => {
        articleField.refresh()
        onSaveEnd()
        content.inert = false
        button(okButton, 'disabled', false)
        if (unsavedEdits.size === 0) popup(editor, 'close')
      })
    })
  })
}

/** Saves one edit after the other, and removes those that were saved from the map. */
function saveInTurn(unsavedEdits: Map<number, SaveEdit>, onEnd: () => void): void {
  const editsToSave = [...unsavedEdits].sort(([valueId], [otherValueId]) => otherValueId - valueId)
  const saveNext = () => {
    const nextEdit = editsToSave.shift()
    if (!nextEdit) {
      onEnd()
      return
    }
    const [valueId, saveEdit] = nextEdit
    const onSaved = () => {
      const isLatestEdit = unsavedEdits.get(valueId) === saveEdit
      if (isLatestEdit) unsavedEdits.delete(valueId)
    }
    saveEdit(onSaved, saveNext)
  }
  saveNext()
}
