/** The popup in which the user edits a row of an article table. It shows a field for each cell. */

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
import { chainResult, mapResult, type Result } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { format } from '../core/format/text.ts'
import { locale } from '../core/locale.ts'
import { checkRecordIfFailed } from '../core/lostResponses.ts'
import { cellLabelOf } from './articleData.ts'
import type { ArticleField } from './articleField.ts'
import { type CellSaver, CellSaverWithOkButton, ImmediateCellSaver } from './cellSavers.ts'
import { dependsOn } from './dependentFields.ts'
import { errandStateOf } from './errandState.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import { type FieldOptions, valueTypeIdsIn } from './field.ts'
import { createFieldRefresher, type RefreshFields } from './fieldRefresher.ts'
import { reportFailedSave, saveAllEdits, type Value } from './saving.ts'

const editors = componentState<void>('rowEditor')

interface EditedRow {
  articleField: ArticleField
  /** The index of the row on the server. */
  rowIndex: number
  editor: HTMLElement
  cellSaver: CellSaver
  /** The value that the user has entered last. The server computes other cells of the row from it. */
  lastEnteredValue?: Value
}

/** Opens the editor in a popup, and returns the popup. `rowNumber` is the number that the user sees. */
export function openRowEditor(articleField: ArticleField, rowIndex: number, rowNumber: number): HTMLElement {
  const { editor, buttons, layout } = openEmptyEditor(rowNumber)
  const cellSaver =
    errandsBehaviour().rowEditorSaves === 'immediately'
      ? new ImmediateCellSaver(articleField, editor)
      : new CellSaverWithOkButton(articleField, editor, buttons)
  const editedRow: EditedRow = { articleField, rowIndex, editor, cellSaver }
  addDeleteButton(editedRow, buttons)
  editors.initState(editor, signal => {
    loadCells(editedRow, layout, signal)
    refreshCellsAfterEdits(editedRow, signal)
  })
  return editor
}

function openEmptyEditor(rowNumber: number) {
  const editor = newPopup({
    styleClass: 'rowEditor',
    headerLabel: format(locale.msgMobileCommon.errand.popupHeader, rowNumber),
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
  return { editor, buttons, layout }
}

const cellsIn = ({ cells }: ArticleTable, rowIndex: number) => cells.filter(cell => cell.rowIndex === rowIndex)

/** Builds the row's cells. Loads the current table first, because the user may have changed the row a moment ago. */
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

/** Builds the field of a cell. Each cell is in a line of its own in the layout. */
function buildCell(editedRow: EditedRow, layout: HTMLElement, cell: ArticleCell, lineIndex: number): void {
  const { context } = editedRow.articleField.field
  const columnIndex = 0
  tableLayout(layout, 'at', lineIndex, columnIndex, { width: '100%' })
  const line = tableLayout(layout, 'getRow', lineIndex)!
  context.createField(cellOptions(editedRow, cell), line.cells[columnIndex])
}

function cellOptions({ articleField, cellSaver }: EditedRow, cell: ArticleCell): FieldOptions {
  const { field, table } = articleField
  const valueId = cell.errandValue.id
  return {
    ...cell,
    isValid: true,
    readonlyInFinishedPhase: true,
    valueId,
    label: cellLabelOf(table, cell),
    // Without `valueId`, the server would store the edit in another row of the table.
    readonly: cell.readonly || field.isReadonly || !valueId,
    isInRowEditor: true,
    scheduleSave: (edit, sendEdit, traits) => cellSaver.scheduleSave(cell, edit, sendEdit, traits),
  }
}

/** Refreshes the other cells of the row after an edit, because the server computes some of them from the new value. */
function refreshCellsAfterEdits(editedRow: EditedRow, signal: AbortSignal): void {
  const { editor } = editedRow
  const refreshCells = createCellRefresher(editedRow, signal)
  const refreshOtherCells = ({ detail }: CustomEvent<{ valueTypeId: number; value?: Value }>) => {
    const { valueTypeId, value } = detail
    if (!canChangeOtherCells(editedRow, valueTypeId)) return
    editedRow.lastEnteredValue = value
    const otherCells = valueTypeIdsIn(editor).filter(id => id !== valueTypeId)
    refreshCells(otherCells)
  }
  listen(editor, 'popup_dependancy', refreshOtherCells, { signal })
}

function createCellRefresher(editedRow: EditedRow, signal: AbortSignal): RefreshFields {
  const { articleField, editor, cellSaver } = editedRow
  const { context } = articleField.field
  return createFieldRefresher({
    container: editor,
    signal,
    errandState: errandStateOf(context.errand.id),
    fetchFields: valueTypeIds => fetchCells(editedRow, valueTypeIds),
    rebuildField: newOptions => cellSaver.rebuildCell(newOptions, () => context.createField(newOptions)),
  })
}

/** Whether an edit of a cell can change the other cells of its row. */
function canChangeOtherCells({ articleField, cellSaver }: EditedRow, valueTypeId: number): boolean {
  const { field, table } = articleField
  const hasOtherCells = table.cells.length > 1
  return (cellSaver.alwaysRefreshesRow && hasOtherCells) || dependsOn(field.options, valueTypeId)
}

function fetchCells(editedRow: EditedRow, valueTypeIds: number[]): Result<FieldOptions[], FailedResponse> {
  const { articleField, rowIndex, lastEnteredValue } = editedRow
  return mapResult(articleField.fetchTable({ contextValue: lastEnteredValue }), table => {
    const requestedCells = cellsIn(table, rowIndex).filter(cell => valueTypeIds.includes(cell.valueTypeId))
    return requestedCells.map(cell => cellOptions(editedRow, cell))
  })
}

function addDeleteButton(editedRow: EditedRow, buttons: HTMLElement): void {
  const { field, table } = editedRow.articleField
  const { hasDeleteFlags } = errandsBehaviour()
  const isHidden = hasDeleteFlags && !table.displayDeleteButtonInMobileApplication
  if (field.isReadonly || isHidden) return
  const deleteButton = newButton(buttons, {
    label: locale.msgMobileCommon.errand.popupDeleteButtonLabel,
    styleClass: 'flowButton deletePopupButton quiet delete',
    disabled: hasDeleteFlags && table.cells.some(({ disableDeleteButton }) => disableDeleteButton),
  })
  deleteButton.addEventListener('click', () => {
    // A second tap could delete the next row, because that row gets the same index when this one is deleted.
    button(deleteButton, 'disabled', true)
    const enableButton = () => button(deleteButton, 'disabled', false)
    deleteRow(editedRow, enableButton)
  })
}

/** Deletes the row as soon as all edits are saved, and closes the editor. If that fails, the user can try again. */
function deleteRow(editedRow: EditedRow, enableDeleteButton: () => void): void {
  const { articleField, rowIndex, editor } = editedRow
  const { field, table } = articleField
  const errandId = field.context.errand.id
  const valueIds = valueIdsOf(cellsIn(table, rowIndex))
  const startDeletion = () => deleteRowAndRefreshTable(editedRow, valueIds)
  const deletion = chainResult(saveAllEdits(errandId), () =>
    errandStateOf(errandId).queueSave(field.row, startDeletion),
  )
  const closeEditor = () => void popup(editor, 'close')
  deletion.done(closeEditor, enableDeleteButton)
}

function deleteRowAndRefreshTable(editedRow: EditedRow, valueIds: number[]): Result<unknown, FailedResponse> {
  const { articleField } = editedRow
  const { context, label } = articleField.field
  return sendRowDeletion(editedRow, valueIds).done(
    () => articleField.refresh(),
    failed => reportFailedSave(context.errand.id, failed, label),
  )
}

/**
 * Deletes the row on the server. If the response is lost, loads the table again: the row is deleted if the table
 * doesn't contain any of the row's values (`valueIds`).
 */
function sendRowDeletion({ articleField, rowIndex }: EditedRow, valueIds: number[]): Result<unknown, FailedResponse> {
  const { field, table } = articleField
  const { deleteRow } = dataSources.errand.errandArticleTable
  const deletion = callServer(deleteRow, field.context.errand.id, table.id, rowIndex, undefined)
  const isDeleted = ({ cells }: ArticleTable) => {
    const hasValueOfRow = valueIdsOf(cells).some(id => valueIds.includes(id))
    return valueIds.length > 0 && !hasValueOfRow
  }
  return checkRecordIfFailed(deletion, () => articleField.fetchTable(), isDeleted)
}

const valueIdsOf = (cells: ArticleCell[]) => cells.flatMap(({ errandValue }) => errandValue.id ?? [])
