/** The window in which the user edits a row of an article table. It shows a field for each cell. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ArticleCell, ArticleTable } from '../catalogue/records.ts'
import { callServer } from '../catalogue/serverCalls.ts'
import { button, newButton } from '../components/forms/button.ts'
import { newButtonGroup } from '../components/forms/buttonGroup.ts'
import { newTableLayout, tableLayout } from '../components/forms/tableLayout.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { newPopup, popup } from '../components/overlays/popup.ts'
import { componentState } from '../core/componentState.ts'
import { mapResult } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import { format } from '../core/format/text.ts'
import { locale } from '../core/locale.ts'
import { recheckIfFailed } from '../core/lostResponses.ts'
import { cellLabelOf } from './articleData.ts'
import { dependsOn } from './dependentFields.ts'
import { errandStateOf } from './errandState.ts'
import { errandsForm } from './errandsForm.ts'
import { type FieldOptions, valueTypeIdsIn } from './field.ts'
import { createFieldRefresher } from './fieldRefresher.ts'
import { type ArticleField, type RowSaving, saveCellsImmediately, saveCellsWithOk } from './rowSaving.ts'
import { reportFailure, saveAllEdits, type Value } from './saving.ts'

const editors = componentState<void>('rowEditor')

interface EditedRow {
  articleField: ArticleField
  /** The index that the server has stored. */
  rowIndex: number
  editor: HTMLElement
  saving: RowSaving
}

/** Returns the window. `shownNumber` is the number by which the user knows the row. */
export function openRowEditor(articleField: ArticleField, shownNumber: number, rowIndex: number): HTMLElement {
  const editor = newPopup({
    styleClass: 'rowEditor',
    headerLabel: format(locale.msgMobileCommon.errand.popupHeader, shownNumber),
    closeButton: true,
    height: '80%',
    enableFooter: true,
  })
  const buttons = newButtonGroup(popup(editor, 'footer'), {
    styleClass: 'flowButtonGroup marginTop popupButtonGroup',
    buttonsAlignment: 'center',
    noPadding: true,
  })
  const layout = newTableLayout(popup(editor, 'content'), { styleClass: 'fixed' })
  layout.style.width = 'calc(100% - 1em)'
  const saving =
    errandsForm().rowEditorSaves === 'immediately'
      ? saveCellsImmediately(articleField, editor)
      : saveCellsWithOk(articleField, editor, buttons)
  const editedRow = { articleField, rowIndex, editor, saving }
  addDeleteButton(editedRow, buttons)
  editors.startLifetime(editor, signal => {
    loadCells(editedRow, layout, signal)
    refreshCellsAfterEdits(editedRow, signal)
  })
  return editor
}

const cellsIn = ({ cells }: ArticleTable, rowIndex: number) => cells.filter(cell => cell.rowIndex === rowIndex)

/** Builds the fields from the current table, so that a row which is opened again shows what was just entered. */
function loadCells(editedRow: EditedRow, layout: HTMLElement, signal: AbortSignal): void {
  const { articleField, rowIndex } = editedRow
  const spinner = newSpinner()
  layout.before(spinner)
  articleField.loadCurrentTable().done(
    table => {
      if (signal.aborted) return
      spinner.remove()
      for (const [index, cell] of cellsIn(table, rowIndex).entries()) buildCell(editedRow, layout, cell, index)
    },
    () => spinner.replaceWith(newLoadFailure(() => loadCells(editedRow, layout, signal))),
  )
}

function buildCell(editedRow: EditedRow, layout: HTMLElement, cell: ArticleCell, index: number): void {
  const { context } = editedRow.articleField.field
  tableLayout(layout, 'at', index, 0, {
    width: '100%',
    onReady() {
      context.createField(context, cellOptions(editedRow, cell), this)
    },
  })
}

function cellOptions({ articleField, saving }: EditedRow, cell: ArticleCell): FieldOptions {
  const { field, table } = articleField
  const valueId = cell.errandValue.id
  return {
    ...cell,
    isValid: true,
    readonlyInFinishedPhase: true,
    valueId,
    label: cellLabelOf(table, cell),
    // Without the id of its value, an edit would be stored in another row.
    readonly: cell.readonly || field.isReadonly || !valueId,
    errandArticleTableItem: true,
    wrapSaveFunction: (save, traits) => saving.createCellSaveFunction(cell, save, traits),
  }
}

/** Refreshes the other cells after an edit, because the server computes some of them from the new value. */
function refreshCellsAfterEdits(editedRow: EditedRow, signal: AbortSignal): void {
  const { articleField, rowIndex, editor, saving } = editedRow
  const { context, options } = articleField.field
  let contextValue: Value
  const refreshCells = createFieldRefresher({
    container: editor,
    signal,
    errandState: errandStateOf(context.errand.id),
    rebuildField: cell => saving.rebuildCell(cell, () => context.createField(context, cell)),
    fetchFields: valueTypeIds =>
      mapResult(articleField.fetchTable({ contextValue }), table => {
        const requestedCells = cellsIn(table, rowIndex).filter(cell => valueTypeIds.includes(cell.valueTypeId))
        return requestedCells.map(cell => cellOptions(editedRow, cell))
      }),
  })
  const onCellEdited = ({ detail: { valueTypeId, value } }: CustomEvent<{ valueTypeId: number; value?: Value }>) => {
    const hasOtherCells = articleField.table.cells.length > 1
    const refreshesRow = (saving.alwaysRefreshesRow && hasOtherCells) || dependsOn(options, valueTypeId)
    if (!refreshesRow) return
    contextValue = value
    refreshCells(valueTypeIdsIn(editor).filter(id => id !== valueTypeId))
  }
  listen(editor, 'popup_dependancy', onCellEdited, { signal })
}

function addDeleteButton(editedRow: EditedRow, buttons: HTMLElement): void {
  const { field, table } = editedRow.articleField
  const { hasDeleteFlags } = errandsForm()
  const isHidden = hasDeleteFlags && !table.displayDeleteButtonInMobileApplication
  if (field.isReadonly || isHidden) return
  const deleteButton = newButton(buttons, {
    label: locale.msgMobileCommon.errand.popupDeleteButtonLabel,
    styleClass: 'flowButton deletePopupButton quiet delete',
    disabled: hasDeleteFlags && table.cells.some(({ disableDeleteButton }) => disableDeleteButton),
  })
  deleteButton.addEventListener('click', () => {
    // A second tap could delete the next row, which has got the same index by then.
    button(deleteButton, 'disabled', true)
    deleteRow(editedRow, () => button(deleteButton, 'disabled', false))
  })
}

/** Deletes the row after the pending saves, and closes the editor. */
function deleteRow({ articleField, rowIndex, editor }: EditedRow, onFailure: () => void): void {
  const { field, table } = articleField
  const errandId = field.context.errand.id
  const errandState = errandStateOf(errandId)
  const valueIds = valueIdsOf(cellsIn(table, rowIndex))
  const isDeleted = ({ cells }: ArticleTable) =>
    valueIds.length > 0 && !valueIdsOf(cells).some(id => valueIds.includes(id))

  const sendDeletion = (onEnd: () => void) => {
    const { deleteRow } = dataSources.errand.errandArticleTable
    const deletion = callServer(deleteRow, errandId, articleField.table.id, rowIndex, undefined)
    recheckIfFailed(deletion, () => articleField.fetchTable(), isDeleted).done(
      () => {
        articleField.refresh()
        onEnd()
        popup(editor, 'close')
      },
      failed => {
        errandState.failedSaveCount++
        onEnd()
        onFailure()
        reportFailure(errandId, failed, field.label)
      },
    )
  }
  saveAllEdits(errandId).done(() => errandState.queueSave(field.row, sendDeletion))
}

const valueIdsOf = (cells: ArticleCell[]) => cells.flatMap(({ errandValue }) => errandValue.id ?? [])
