/** The two ways in which the row editor saves edited cells: immediately, or all together with the button "Ok". */

import type { ArticleCell } from '../catalogue/records.ts'
import { button, newButton } from '../components/forms/button.ts'
import { popup } from '../components/overlays/popup.ts'
import { endTyping } from '../components/userActivity.ts'
import { chainResult, type Result, successfulResult } from '../core/deferred.ts'
import { updateTypes } from '../core/enums.ts'
import { raise } from '../core/events.ts'
import { locale } from '../core/locale.ts'
import { trackUnsavedWorkIn } from '../core/unsavedWork.ts'
import type { ArticleField } from './articleField.ts'
import { type Choice, choicesOf } from './choices.ts'
import { errandStateOf } from './errandState.ts'
import { type FieldOptions, fieldIn } from './field.ts'
import type { KindTraits } from './kindTraits.ts'
import type { Edit, SendEdit, Value } from './saving.ts'

export interface CellSaver {
  /**
   * Called when the user has changed a cell. Calls `sendEdit` to save the change on the server, either immediately or
   * when the user presses "Ok". The cell's next change waits until the returned result settles.
   */
  scheduleSave(cell: ArticleCell, edit: Edit, sendEdit: SendEdit, traits: KindTraits): Result<unknown, never>
  /**
   * Whether the other cells of the row are refreshed after every edit. Otherwise, they are only refreshed if the table
   * depends on the edited value.
   */
  readonly alwaysRefreshesRow: boolean
  /**
   * Called with the server's new data for a cell, after the user has changed another cell. Calls `rebuild` to show the
   * new data, or leaves the cell as it is.
   */
  rebuildCell(newOptions: FieldOptions, rebuild: () => void): void
}

/** Raises the event after which the row editor refreshes the other cells. */
function raiseCellEdited(editor: HTMLElement, { valueTypeId }: ArticleCell, value: Value): void {
  raise(editor, 'popup_dependancy', { updateType: updateTypes.UPDATED, valueTypeId, value })
}

export class ImmediateCellSaver implements CellSaver {
  readonly alwaysRefreshesRow = true
  readonly #articleField: ArticleField
  readonly #editor: HTMLElement

  constructor(articleField: ArticleField, editor: HTMLElement) {
    this.#articleField = articleField
    this.#editor = editor
  }

  rebuildCell(_newOptions: FieldOptions, rebuild: () => void): void {
    rebuild()
  }

  scheduleSave(cell: ArticleCell, edit: Edit, sendEdit: SendEdit, traits: KindTraits): Result<unknown, never> {
    const { field } = this.#articleField
    const refreshTable = () => {
      raiseCellEdited(this.#editor, cell, edit.value)
      this.#articleField.refresh()
    }
    const save = (newEdit: Edit) =>
      errandStateOf(field.context.errand.id).queueSave(field.row, () => sendEdit(newEdit).done(refreshTable))

    const showsChoiceBeforeSave = traits.whileCellIsSaved === 'showsChoice'
    if (!showsChoiceBeforeSave) return save(edit)
    const { value, searchableValue, onAccepted: showChoice } = edit
    showChoice?.()
    return save({ value, searchableValue })
  }
}

interface UnsavedCell {
  valueId: number
  value: Value
  searchableValue: Value
  sendEdit: SendEdit
}

/**
 * Saves all changed cells when the user presses "Ok". If the server refuses a value, the editor stays open, and the
 * next press of "Ok" sends the value again.
 */
export class CellSaverWithOkButton implements CellSaver {
  readonly alwaysRefreshesRow = false
  readonly #articleField: ArticleField
  readonly #editor: HTMLElement
  /** The cells with edits that aren't saved yet, by the ids of their stored values. */
  readonly #unsavedCells = new Map<number, UnsavedCell>()

  constructor(articleField: ArticleField, editor: HTMLElement, buttons: HTMLElement) {
    this.#articleField = articleField
    this.#editor = editor
    trackUnsavedWorkIn(buttons, () => this.#unsavedCells.size > 0)
    if (!articleField.field.isReadonly) this.#addOkButton(buttons)
  }

  rebuildCell(newOptions: FieldOptions, rebuild: () => void): void {
    const shownField = fieldIn(newOptions.existingRow!)!
    const hasSameChoices = valuesOf(shownField.choices) === valuesOf(choicesOf(newOptions))
    if (shownField.isReadonly || hasSameChoices) return
    // The unsaved value is discarded, because it may not be among the new choices.
    this.#unsavedCells.delete(newOptions.valueId!)
    rebuild()
  }

  scheduleSave(cell: ArticleCell, edit: Edit, sendEdit: SendEdit): Result<unknown, never> {
    const { value, searchableValue, onAccepted } = edit
    const valueId = cell.errandValue.id!
    // This makes the cell show the new value, although it isn't saved yet.
    onAccepted?.()
    this.#unsavedCells.set(valueId, { valueId, value, searchableValue, sendEdit })
    raiseCellEdited(this.#editor, cell, value)
    return successfulResult(undefined)
  }

  #addOkButton(buttons: HTMLElement): void {
    const okButton = newButton(buttons, {
      label: locale.msgMobileCommon.errand.popupOkButtonLabel,
      styleClass: 'flowButton okPopupButton',
    })
    okButton.addEventListener('click', () => {
      endTyping()
      this.#saveAndClose(okButton)
    })
  }

  /** Saves all cells, and closes the editor unless a value is invalid or couldn't be saved. */
  #saveAndClose(okButton: HTMLElement): void {
    const { field } = this.#articleField
    const content = popup(this.#editor, 'content')!
    const setEnabled = (isEnabled: boolean) => {
      content.inert = !isEnabled
      button(okButton, 'disabled', !isEnabled)
    }
    // The editor closes after the save. What the user typed in the meantime would be lost, so the cells are disabled.
    setEnabled(false)
    const save = errandStateOf(field.context.errand.id).queueSave(field.row, () => this.#saveAllCells())
    save.done(() => {
      setEnabled(true)
      const areAllSaved = this.#unsavedCells.size === 0 && !content.querySelector('[aria-invalid="true"]')
      if (areAllSaved) popup(this.#editor, 'close')
    })
  }

  #saveAllCells(): Result<void, never> {
    const cells = [...this.#unsavedCells.values()]
    const cellsByDescendingId = cells.sort((cell, otherCell) => otherCell.valueId - cell.valueId)
    return this.#saveInTurn(cellsByDescendingId).done(() => this.#articleField.refresh())
  }

  /** Saves one cell after the other. If a cell can't be saved, continues with the next one. */
  #saveInTurn([nextCell, ...laterCells]: UnsavedCell[]): Result<void, never> {
    if (!nextCell) return successfulResult(undefined)
    return chainResult(this.#saveCell(nextCell), () => this.#saveInTurn(laterCells))
  }

  #saveCell(cell: UnsavedCell): Result<boolean, never> {
    const { valueId, value, searchableValue, sendEdit } = cell
    return sendEdit({ value, searchableValue }).done(isSaved => {
      const isChangedAgain = this.#unsavedCells.get(valueId) !== cell
      if (isSaved && !isChangedAgain) this.#unsavedCells.delete(valueId)
    })
  }
}

/** Returns the sorted values of the choices as one text, so that two lists of choices can be compared. */
function valuesOf(choices: Choice[]): string {
  const values = choices.map(({ value }) => String(value))
  return values.sort().join('\n')
}
