/** A field that shows a table, such as a list of ordered articles. A tap on a row opens the row editor. */

import './articleTable.css'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ArticleCell, ArticleTable } from '../catalogue/records.ts'
import { callServer, fetchContent } from '../catalogue/serverCalls.ts'
import { div } from '../components/elements.ts'
import { button, newButton } from '../components/forms/button.ts'
import { dataTable, newDataTable } from '../components/forms/dataTable.ts'
import { removeLoadFailure, setLoadFailure } from '../components/loadFailure.ts'
import { isOnCurrentPage } from '../components/overlays/windows.ts'
import { componentState } from '../core/componentState.ts'
import { chainResult, type Deferred, deferred, mapResult, type Result, successfulResult } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { locale } from '../core/locale.ts'
import { checkRecordIfFailed } from '../core/lostResponses.ts'
import { getRecord } from '../core/records.ts'
import { trackLoads } from '../core/trackLoads.ts'
import { type Column, cellText, columnsOf, completeTable, type Row, rowsOf, summaryOf } from './articleData.ts'
import type { ArticleField, TableQuery } from './articleField.ts'
import { type ErrandState, errandStateOf } from './errandState.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import { type Field, rowsIn } from './field.ts'
import { buildWhenLoaded } from './fieldLoading.ts'
import { openRowEditor } from './rowEditor.ts'
import { reportFailedSave } from './saving.ts'

export function buildArticleTable(field: Field, clearRow: () => void): void {
  const fetchTable = () => fetchTableOf(field)
  buildWhenLoaded(field, clearRow, fetchTable, table => new ArticleTableField(field, table).buildContent())
}

function fetchTableOf({ context, options }: Field, query: TableQuery = {}): Result<ArticleTable, FailedResponse> {
  const { getDataInfo } = dataSources.errand.valueType.errandArticleTable
  return mapResult(fetchContent(getDataInfo, context.errand.id, options.valueTypeId, query), completeTable)
}

/** The article tables on the page. Each one is stored for its row in the errand (`field.row`). */
const articleFields = componentState<ArticleField>('articleTable')

class ArticleTableField implements ArticleField {
  readonly field: Field
  table: ArticleTable
  readonly #errandState: ErrandState
  /**
   * The columns when the table was loaded first. They don't change when it is refreshed, because the headers aren't
   * rebuilt.
   */
  readonly #columns: Column[]
  readonly #container = div('articleTableContainer')
  readonly #dataTable = newDataTable(this.#container, {})
  readonly #summary = div('sumContainer')
  readonly #tableLoads = trackLoads()
  #isUpToDate = true
  /** The result that all pending refreshes share. It settles when the latest of their requests has ended. */
  #pendingRefresh: Deferred<ArticleField, void> | undefined

  constructor(field: Field, table: ArticleTable) {
    this.field = field
    this.table = table
    this.#errandState = errandStateOf(field.context.errand.id)
    this.#columns = columnsOf(table)
  }

  buildContent(): void {
    const { options, row } = this.field
    const description = div('articleTableDescription', locale.msgMobileCommon.errand.articleTableDescription)
    const buttons = div('buttonContainer')
    this.#container.id = String(options.valueTypeId)
    this.#container.prepend(description)
    this.#container.append(buttons, this.#summary)
    dataTable(this.#dataTable, 'addHeaders', this.#columns)
    row.append(this.#container)
    this.#buildAddButton(buttons)
    articleFields.initState(row, () => this)
    this.#showRowsAndSummary()
    this.field.setWidget(this.#container)
  }

  fetchTable(query?: TableQuery): Result<ArticleTable, FailedResponse> {
    return fetchTableOf(this.field, query)
  }

  showTable(table: ArticleTable): void {
    this.#isUpToDate = true
    this.table = table
    this.#showRowsAndSummary()
  }

  refresh(): Result<ArticleField, void> {
    const currentField = this.#findCurrentField()
    return currentField === this ? this.#refreshThisField() : currentField.refresh()
  }

  #refreshThisField(): Result<ArticleField, void> {
    this.#isUpToDate = false
    this.#pendingRefresh ??= deferred()
    const { result } = this.#pendingRefresh
    const tableLoad = this.#tableLoads.start()
    const endRefreshIfLatest = (newTable?: ArticleTable) => {
      if (!tableLoad.isOutdated) this.#endRefresh(newTable)
    }
    this.fetchTable().done(endRefreshIfLatest, () => endRefreshIfLatest())
    return result
  }

  /** Returns this field, or the new field that has replaced it, for example while the row editor was open. */
  #findCurrentField(): ArticleField {
    const { row } = this.field
    return articleFields.hasState(row) ? articleFields.stateOf(row) : this
  }

  #endRefresh(newTable: ArticleTable | undefined): void {
    const pendingRefresh = this.#pendingRefresh
    this.#pendingRefresh = undefined
    if (newTable) {
      removeLoadFailure(this.#container)
      for (const articleField of [this, ...this.#findCopies()]) articleField.showTable(newTable)
      pendingRefresh?.succeed(this)
    } else {
      setLoadFailure(this.#container, () => void this.refresh())
      pendingRefresh?.fail()
    }
  }

  /** Finds other fields that show the same table. The errand's card and the dialog of a flow can both have one. */
  #findCopies(): ArticleField[] {
    const allFields = rowsIn(document).filter(articleFields.hasState).map(articleFields.stateOf)
    return allFields.filter(other => other !== this && other.field.widgetId === this.field.widgetId)
  }

  loadCurrentTable(): Result<ArticleTable, void> {
    const { row } = this.field
    if (this.#errandState.hasPendingSaves(row)) {
      return chainResult(getRecord(row, 'onUpdatePromise')!, () => this.loadCurrentTable())
    }
    if (this.#isUpToDate) return successfulResult(this.table)
    return chainResult(this.refresh(), currentField => currentField.loadCurrentTable())
  }

  openNewRow(): void {
    const rows = rowsOf(this.table)
    const index = this.#findNewestRow(rows)
    const newRow = rows[index]
    if (newRow) this.#openEditor(newRow, index)
    const scrollTop = index > 0 ? this.#dataTable.scrollHeight : 0
    this.#dataTable.scrollTo({ top: scrollTop, behavior: 'smooth' })
  }

  /** Returns the position of the row that was added last. */
  #findNewestRow(rows: Row[]): number {
    const isNewestFirst = errandsBehaviour().articleRowOrder === 'asSent' && this.table.sortAscending === false
    return isNewestFirst ? 0 : rows.length - 1
  }

  #openEditor({ rowIndex }: Row, position: number): void {
    const rowNumber = errandsBehaviour().articleRowNumber === 'position' ? position + 1 : rowIndex
    openRowEditor(this, rowIndex, rowNumber)
  }

  #showRowsAndSummary(): void {
    const rows = rowsOf(this.table)
    dataTable(this.#dataTable, 'clearRows')
    for (const [position, row] of rows.entries()) this.#addTableRow(row, position)
    const isNumberedByPosition = errandsBehaviour().articleRowNumber === 'position'
    if (isNumberedByPosition) this.#dataTable.setAttribute('lastIndex', String(this.#findNewestRow(rows) + 1))
    this.#showSummary()
  }

  #addTableRow(row: Row, position: number): void {
    const isNumberedByPosition = errandsBehaviour().articleRowNumber === 'position'
    const findCell = (column: Column) => row.cells.find(({ columnIndex }) => columnIndex === column.index)
    dataTable(this.#dataTable, 'addRow', {
      onClick: () => this.#openEditor(row, position),
      cells: this.#columns.map(column => ({ content: element => fillCell(element, findCell(column)) })),
      afterInit(element) {
        if (isNumberedByPosition) element.setAttribute('index', String(position + 1))
        element.setAttribute(isNumberedByPosition ? 'rowIndex' : 'cellRowIndex', String(row.rowIndex))
      },
    })
  }

  #showSummary(): void {
    const entries = summaryOf(this.table)
    this.#summary.replaceChildren()
    if (entries.length === 0) return
    const labels = entries.map(({ label }) => div('sumLabel', label))
    const values = entries.map(({ value }) => div('sumValue', value))
    this.#summary.append(div('sumLeft', ...labels), div('sumRight', ...values))
  }

  #buildAddButton(container: HTMLElement): void {
    const { hasAddFlagForApp, hidesUnusableAddButton } = errandsBehaviour()
    const { displayAddRowButton, displayAddRowButtonInMobileApplication } = this.table
    const isAddingAllowed = hasAddFlagForApp ? displayAddRowButtonInMobileApplication : displayAddRowButton
    const canAddRows = Boolean(isAddingAllowed) && !this.field.isReadonly
    if (!canAddRows && hidesUnusableAddButton) return
    const addButton = newButton(container, { label: '+', styleClass: 'quiet', disabled: !canAddRows })
    addButton.addEventListener('click', () => {
      const enableButton = () => button(addButton, 'disabled', false)
      // A second tap would add a second row.
      button(addButton, 'disabled', true)
      this.#addRow().done(enableButton, enableButton)
    })
  }

  /** Adds a row, shows it in the table, and opens its editor. */
  #addRow(): Result<unknown> {
    const addAndShowRow = () => chainResult(this.#sendNewRow(), () => this.refresh())
    return this.#errandState.queueSave(this.field.row, addAndShowRow).done(openNewRowWhenIdle)
  }

  /** Adds an empty row on the server, or reports the failure to the user. */
  #sendNewRow(): Result<unknown> {
    const { field, table } = this
    const errandId = field.context.errand.id
    const { addRow } = dataSources.errand.errandArticleTable
    const addition = callServer(addRow, errandId, table.id, undefined)
    const hasNewRow = (newTable: ArticleTable) => newTable.cells.length > table.cells.length
    const confirmedAddition = checkRecordIfFailed(addition, () => this.fetchTable(), hasNewRow)
    return confirmedAddition.fail(failed => reportFailedSave(errandId, failed, field.label))
  }
}

function fillCell(element: HTMLElement, cell: ArticleCell | undefined): void {
  if (!cell) return
  element.textContent = cellText(cell)
  element.setAttribute('data-rowindex', String(cell.rowIndex))
  element.setAttribute('data-columnindex', String(cell.columnIndex))
  element.setAttribute('data-errandvalueid', String(cell.errandValue.id ?? ''))
}

/**
 * Waits until the user isn't working on the errand, then opens the editor of the new row. Doesn't open it if the user
 * has left the page.
 */
function openNewRowWhenIdle(articleField: ArticleField): void {
  const { field } = articleField
  const openIfShown = () => {
    if (field.row.isConnected && isOnCurrentPage(field.row)) articleField.openNewRow()
  }
  errandStateOf(field.context.errand.id).runWhenIdle(openIfShown, { requestedBy: field.row })
}
