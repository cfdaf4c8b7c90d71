/** The two ways in which the editor of an article table's row saves: each cell at once, or all of them with Ok. */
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
import { choicesOf } from './choices.ts'
import { workOn } from './errandWork.ts'
import { type Field, type FieldOptions, fieldIn } from './field.ts'
import type { KindTraits } from './kindTraits.ts'
import type { SaveFunction, Value } from './saving.ts'

/** A field that holds an article table. */
export interface ArticleField {
  readonly field: Field
  /** As the server had it last. */
  table: ArticleTable
  ask(query?: { contextValue?: Value }): Result<ArticleTable, FailedResponse>
  show(fresh: ArticleTable): void
  /** The table with all that was entered in it. */
  settled(): Result<ArticleTable, void>
  /** Shows the table as the server has it now. The end hears which one shows it: none after a failure. */
  refresh(onEnd?: (shown?: ArticleField) => void): void
  /** Opens the editor of the row that was added last. */
  openNewRow(): void
}

export interface RowSaving {
  /** How a cell saves, made of the usual way. */
  saveCell(cell: ArticleCell, save: SaveFunction, traits: KindTraits): SaveFunction
  /** Whether the other cells follow a changed one, also without being told to. */
  readonly allFollow: boolean
  /** Builds a cell anew that has followed another one, if it has to. */
  rebuild(options: FieldOptions, build: () => void): void
}

const tell = (editor: HTMLElement, { valueTypeId }: ArticleCell, value: Value) =>
  raise(editor, 'popup_dependancy', { updateType: updateTypes.UPDATED, valueTypeId, value })

export function savingAtOnce({ field, refresh }: ArticleField, editor: HTMLElement): RowSaving {
  return {
    allFollow: true,
    rebuild: (_options, build) => build(),
    saveCell: (cell, save, traits) => (value, searchableValue, fnAcceptAndClose, onComplete) => {
      const showsAtOnce = traits.whileCellIsSaved === 'showsChoice'
      if (showsAtOnce) fnAcceptAndClose?.()
      workOn(field.frame.errand.id).save(field.row, endSave => {
        save(value, searchableValue, showsAtOnce ? undefined : fnAcceptAndClose, () => {
          tell(editor, cell, value)
          refresh()
          endSave()
          onComplete?.()
        })
      })
    },
  }
}

/** Before framework 2.5. An entry that the server refuses keeps the editor open, and the next Ok sends it again. */
export function savingOnOk({ field, refresh }: ArticleField, editor: HTMLElement, buttons: HTMLElement): RowSaving {
  /** What was entered and not saved, by the id of the stored value. */
  const entered = new Map<number, (onSuccess: () => void, onComplete: () => void) => void>()
  trackUnsavedWorkIn(buttons, () => entered.size > 0)

  const label = locale.msgMobileCommon.errand.popupOkButtonLabel
  const okButton = field.isReadonly ? undefined : newButton(buttons, { label, styleClass: 'flowButton okPopupButton' })
  okButton?.addEventListener('click', () => {
    endTyping()
    // The editor closes in the end, over whoever would go on typing.
    const cells = popup(editor, 'content')!
    cells.inert = true
    button(okButton, 'disabled', true)
    workOn(field.frame.errand.id).save(field.row, endSave => {
      const ids = [...entered.keys()].sort((a, b) => b - a)
      const saveNext = () => {
        const id = ids.shift()
        const save = id === undefined ? undefined : entered.get(id)
        if (save) {
          save(() => entered.get(id!) === save && entered.delete(id!), saveNext)
          return
        }
        refresh()
        endSave()
        cells.inert = false
        button(okButton, 'disabled', false)
        if (entered.size === 0) popup(editor, 'close')
      }
      saveNext()
    })
  })

  return {
    allFollow: false,
    rebuild(options, build) {
      const valuesOf = (choices: { value: unknown }[]) =>
        choices
          .map(({ value }) => String(value))
          .sort()
          .join('\n')
      const shown = fieldIn(options.cell!)!
      if (shown.isReadonly || valuesOf(shown.choices) === valuesOf(choicesOf(options))) return
      // It can't be chosen any more.
      entered.delete(options.valueId!)
      build()
    },
    saveCell: (cell, save) => (value, searchableValue, fnAcceptAndClose, onComplete) => {
      fnAcceptAndClose?.()
      entered.set(cell.errandValue.id!, (onSuccess, onSaved) => save(value, searchableValue, onSuccess, onSaved))
      tell(editor, cell, value)
      onComplete?.()
    },
  }
}
