/** The two ways in which the row editor saves edited cells: immediately, or all together with the button "Ok". */

import type { ArticleCell } from '../catalogue/records.ts'
import { button, newButton } from '../components/forms/button.ts'
import { popup } from '../components/overlays/popup.ts'
import { endTyping } from '../components/userActivity.ts'
import { updateTypes } from '../core/enums.ts'
import { raise } from '../core/events.ts'
import { locale } from '../core/locale.ts'
import { trackUnsavedWorkIn } from '../core/unsavedWork.ts'
import type { ArticleField } from './articleField.ts'
import { type Choice, choicesOf } from './choices.ts'
import { errandStateOf } from './errandState.ts'
import { type FieldOptions, fieldIn } from './field.ts'
import type { KindTraits } from './kindTraits.ts'
import type { Edit, Value } from './saving.ts'

type SendEdit = (edit: Edit) => void

export interface CellSaver {
  /** Called when the user has changed a cell. `sendEdit` sends an edit of this cell to the server. */
  handleEdit(cell: ArticleCell, edit: Edit, sendEdit: SendEdit, traits: KindTraits): void
  /** Whether each edit refreshes the other cells of the row. If false, only edits on which the table depends do so. */
  readonly alwaysRefreshesRow: boolean
  /** Calls `rebuild` if the cell has to be rebuilt with the new options. */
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

  handleEdit(cell: ArticleCell, edit: Edit, sendEdit: SendEdit, traits: KindTraits): void {
    const { row, context } = this.#articleField.field
    const showsChoiceImmediately = traits.whileCellIsSaved === 'showsChoice'
    if (showsChoiceImmediately) edit.onSuccess?.()
    errandStateOf(context.errand.id).queueSave(row, onSaveEnd => {
      const onSuccess = showsChoiceImmediately ? undefined : edit.onSuccess
      const onEnd = () => {
        raiseCellEdited(this.#editor, cell, edit.value)
        this.#articleField.refresh()
        onSaveEnd()
        edit.onEnd?.()
      }
      sendEdit({ ...edit, onSuccess, onEnd })
    })
  }
}

interface UnsavedCell {
  valueId: number
  value: Value
  searchableValue: Value
  sendEdit: SendEdit
}

/** If the server refuses a value, the editor stays open, and the next click on "Ok" sends the value again. */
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
    const shownField = fieldIn(newOptions.cell!)!
    const hasSameChoices = valuesOf(shownField.choices) === valuesOf(choicesOf(newOptions))
    if (shownField.isReadonly || hasSameChoices) return
    // The server may not offer the selected value any more.
    this.#unsavedCells.delete(newOptions.valueId!)
    rebuild()
  }

  handleEdit(cell: ArticleCell, edit: Edit, sendEdit: SendEdit): void {
    const { value, searchableValue } = edit
    const valueId = cell.errandValue.id!
    // The cell shows the new value immediately.
    edit.onSuccess?.()
    this.#unsavedCells.set(valueId, { valueId, value, searchableValue, sendEdit })
    raiseCellEdited(this.#editor, cell, value)
    edit.onEnd?.()
  }

  #addOkButton(buttons: HTMLElement): void {
    const okButton = newButton(buttons, {
      label: locale.msgMobileCommon.errand.popupOkButtonLabel,
      styleClass: 'flowButton okPopupButton',
    })
    okButton.addEventListener('click', () => {
      endTyping()
      this.#saveAllCells(okButton)
    })
  }

  #saveAllCells(okButton: HTMLElement): void {
    const { row, context } = this.#articleField.field
    const content = popup(this.#editor, 'content')!
    const setEnabled = (isEnabled: boolean) => {
      content.inert = !isEnabled
      button(okButton, 'disabled', !isEnabled)
    }
    // The editor closes at the end, so nothing more can be entered.
    setEnabled(false)
    errandStateOf(context.errand.id).queueSave(row, onSaveEnd => {
      const cells = [...this.#unsavedCells.values()]
      const cellsByDescendingId = cells.sort((cell, otherCell) => otherCell.valueId - cell.valueId)
      this.#saveInTurn(cellsByDescendingId, () => {
        this.#articleField.refresh()
        onSaveEnd()
        setEnabled(true)
        const areAllSaved = this.#unsavedCells.size === 0
        if (areAllSaved) popup(this.#editor, 'close')
      })
    })
  }

  /** Saves the cells one after the other. */
  #saveInTurn([nextCell, ...laterCells]: UnsavedCell[], onEnd: () => void): void {
    if (!nextCell) {
      onEnd()
      return
    }
    const { valueId, value, searchableValue, sendEdit } = nextCell
    sendEdit({
      value,
      searchableValue,
      onSuccess: () => {
        const isLatestEdit = this.#unsavedCells.get(valueId) === nextCell
        if (isLatestEdit) this.#unsavedCells.delete(valueId)
      },
      onEnd: () => this.#saveInTurn(laterCells, onEnd),
    })
  }
}

/** Returns the values of the choices as one text, whatever their order. */
function valuesOf(choices: Choice[]): string {
  const values = choices.map(({ value }) => String(value))
  return values.sort().join('\n')
}
