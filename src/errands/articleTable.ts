/** A field that shows a table of articles. A tap on a row opens the row editor. */

import './articleTable.css'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ArticleCell, ArticleTable } from '../catalogue/records.ts'
import { callServer, fetchContent } from '../catalogue/serverCalls.ts'
import { div } from '../components/elements.ts'
import { button, newButton } from '../components/forms/button.ts'
import { dataTable, newDataTable } from '../components/forms/dataTable.ts'
import { setLoadFailure } from '../components/loadFailure.ts'
import { isOnCurrentPage } from '../components/overlays/windows.ts'
import { componentState } from '../core/componentState.ts'
import { chainResult, deferred, mapResult, type Result, successfulResult } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { locale } from '../core/locale.ts'
import { recheckIfFailed } from '../core/lostResponses.ts'
import { getRecord } from '../core/records.ts'
import { trackLoads } from '../core/trackLoads.ts'
import { type Column, cellText, columnsOf, completeTable, type Row, rowsOf, summaryOf } from './articleData.ts'
import { type ErrandState, errandStateOf } from './errandState.ts'
import { errandsForm } from './errandsForm.ts'
import { type Field, rowsIn } from './field.ts'
import { buildFromData } from './fieldLoading.ts'
import { openRowEditor } from './rowEditor.ts'
import type { ArticleField, TableQuery } from './rowSaving.ts'
import { reportFailure } from './saving.ts'

export function buildArticleTable(field: Field, clearRow: () => void): void {
  const fetchTable = () => fetchTableOf(field)
  buildFromData(field, clearRow, fetchTable, table => {
    const articleField = new ArticleTableField(field, table)
    articleField.build()
  })
}

function fetchTableOf({ context, options }: Field, query: TableQuery = {}): Result<ArticleTable, FailedResponse> {
  const { getDataInfo } = dataSources.errand.valueType.errandArticleTable
  return mapResult(fetchContent(getDataInfo, context.errand.id, options.valueTypeId, query), completeTable)
}

/** The article table that is shown in the row of a field. */
const shownTables = componentState<ArticleField>('articleTable')

class ArticleTableField implements ArticleField {
  readonly field: Field
  table: ArticleTable
  readonly #errandState: ErrandState
  /** The columns remain as they were at first: the headers aren't rebuilt. */
  readonly #columns: Column[]
  readonly #container = div('articleTableContainer')
  readonly #dataTable = newDataTable(this.#container, {})
  readonly #summary = div('sumContainer')
  readonly #requests = trackLoads()
  #isUpToDate = true
  /** The callbacks of all refreshes that have begun since the last one ended. */
  #refreshCallbacks: ((shownField?: ArticleField) => void)[] = []

  constructor(field: Field, table: ArticleTable) {
    this.field = field
    this.table = table
    this.#errandState = errandStateOf(field.context.errand.id)
    this.#columns = columnsOf(table)
  }

  build(): void {
    const { options, row } = this.field
    const description = div('articleTableDescription', locale.msgMobileCommon.errand.articleTableDescription)
    const buttons = div('buttonContainer')
    this.#container.id = String(options.valueTypeId)
    this.#container.prepend(description)
    this.#container.append(buttons, this.#summary)
    dataTable(this.#dataTable, 'addHeaders', this.#columns)
    row.append(this.#container)
    this.#buildAddButton(buttons)
    shownTables.startLifetime(row, () => this)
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

  refresh(onEnd?: (shownField?: ArticleField) => void): void {
    const { row } = this.field
    // The field can be rebuilt while its row editor is open. The editor then refreshes the new field.
    const shownField = shownTables.hasState(row) ? shownTables.stateOf(row) : this
    if (shownField !== this) {
      shownField.refresh(onEnd)
      return
    }
    if (onEnd) this.#refreshCallbacks.push(onEnd)
    this.#isUpToDate = false
    const isLatestRequest = this.#requests.start()
    const onResponse = (table?: ArticleTable) => {
      if (isLatestRequest()) this.#endRefresh(table)
    }
    this.fetchTable().done(onResponse, () => onResponse())
  }

  #endRefresh(table: ArticleTable | undefined): void {
    if (table) {
      setLoadFailure(this.#container, null)
      for (const articleField of [this, ...this.#findCopies()]) articleField.showTable(table)
    } else {
      setLoadFailure(this.#container, () => this.refresh())
    }
    const callbacks = this.#refreshCallbacks
    this.#refreshCallbacks = []
    for (const callback of callbacks) callback(table ? this : undefined)
  }

  /** Finds other fields with the same table: the dialog of a flow can show the table of the card that it hides. */
  #findCopies(): ArticleField[] {
    const allTables = rowsIn(document).filter(shownTables.hasState).map(shownTables.stateOf)
    return allTables.filter(other => other !== this && other.field.widgetId === this.field.widgetId)
  }

  loadCurrentTable(): Result<ArticleTable, void> {
    const { row } = this.field
    if (this.#errandState.hasPendingSaves(row)) {
      return chainResult(getRecord(row, 'onUpdatePromise')!, () => this.loadCurrentTable())
    }
    if (this.#isUpToDate) return successfulResult(this.table)
    const { result, succeed, fail } = deferred<ArticleTable, void>()
    this.refresh(shownField => {
      if (shownField) shownField.loadCurrentTable().done(succeed, fail)
      else fail()
    })
    return result
  }

  openNewRow(): void {
    const rows = rowsOf(this.table)
    const index = this.#indexOfNewRow(rows)
    const newRow = rows[index]
    if (newRow) this.#openEditor(newRow, index)
    this.#dataTable.scrollTo({ top: index > 0 ? this.#dataTable.scrollHeight : 0, behavior: 'smooth' })
  }

  /** Returns the position of the row that was added last. */
  #indexOfNewRow(rows: Row[]): number {
    const isNewestFirst = errandsForm().articleRowOrder === 'asSent' && this.table.sortAscending === false
    return isNewestFirst ? 0 : rows.length - 1
  }

  #openEditor({ rowIndex }: Row, index: number): void {
    const shownNumber = errandsForm().articleRowNumber === 'position' ? index + 1 : rowIndex
    openRowEditor(this, shownNumber, rowIndex)
  }

  #showRowsAndSummary(): void {
    const rows = rowsOf(this.table)
    const isNumberedByPosition = errandsForm().articleRowNumber === 'position'
    dataTable(this.#dataTable, 'clearRows')
    for (const [index, row] of rows.entries()) {
      const findCell = (columnIndex: number) => row.cells.find(cell => cell.columnIndex === columnIndex)
      dataTable(this.#dataTable, 'addRow', {
        onClick: () => this.#openEditor(row, index),
        cells: this.#columns.map(column => ({ content: element => fillCell(element, findCell(column.index)) })),
        afterInit(element) {
          if (isNumberedByPosition) element.setAttribute('index', String(index + 1))
          element.setAttribute(isNumberedByPosition ? 'rowIndex' : 'cellRowIndex', String(row.rowIndex))
        },
      })
    }
    if (isNumberedByPosition) this.#dataTable.setAttribute('lastIndex', String(this.#indexOfNewRow(rows) + 1))
    this.#showSummary()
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
    const { hasAddFlagForApp, hidesUnusableAddButton } = errandsForm()
    const { displayAddRowButton, displayAddRowButtonInMobileApplication } = this.table
    const isAddingAllowed = hasAddFlagForApp ? displayAddRowButtonInMobileApplication : displayAddRowButton
    const canAddRows = Boolean(isAddingAllowed) && !this.field.isReadonly
    if (!canAddRows && hidesUnusableAddButton) return
    const addButton = newButton(container, { label: '+', styleClass: 'quiet', disabled: !canAddRows })
    addButton.addEventListener('click', () => this.#addRow(addButton))
  }

  /** Adds a row, and opens its editor. */
  #addRow(addButton: HTMLElement): void {
    const { field, table } = this
    const errandId = field.context.errand.id
    // A second tap would add a second row.
    button(addButton, 'disabled', true)
    this.#errandState.queueSave(field.row, onSaveEnd => {
      const onEnd = () => {
        button(addButton, 'disabled', false)
        onSaveEnd()
      }
      const addition = callServer(dataSources.errand.errandArticleTable.addRow, errandId, table.id, undefined)
      const hasNewRow = (newTable: ArticleTable) => newTable.cells.length > table.cells.length
      recheckIfFailed(addition, () => this.fetchTable(), hasNewRow).done(
        () => {
          this.refresh(shownField => {
            onEnd()
            if (shownField) openNewRowWhenIdle(shownField)
          })
        },
        failed => {
          this.#errandState.failedSaveCount++
          onEnd()
          reportFailure(errandId, failed, field.label)
        },
      )
    })
  }
}

function fillCell(element: HTMLElement, cell: ArticleCell | undefined): void {
  if (!cell) return
  element.textContent = cellText(cell)
  element.setAttribute('data-rowindex', String(cell.rowIndex))
  element.setAttribute('data-columnindex', String(cell.columnIndex))
  element.setAttribute('data-errandvalueid', String(cell.errandValue.id ?? ''))
}

/** Opens the editor of a new row as soon as the user isn't working on the errand, unless they have left the page. */
function openNewRowWhenIdle(articleField: ArticleField): void {
  const { row, context } = articleField.field
  const openIfShown = () => {
    if (row.isConnected && isOnCurrentPage(row)) articleField.openNewRow()
  }
  errandStateOf(context.errand.id).runWhenIdle(openIfShown, { requestedBy: row })
}
