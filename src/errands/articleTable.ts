/** A field that holds a table of articles. A tap on a row opens its editor. */
import './articleTable.css'
import { dataSources } from '../catalogue/dataSources.ts'
import type { ArticleTable } from '../catalogue/records.ts'
import { callServer, fetchContent } from '../catalogue/serverCalls.ts'
import { div } from '../components/elements.ts'
import { button, newButton } from '../components/forms/button.ts'
import { dataTable, newDataTable } from '../components/forms/dataTable.ts'
import { setLoadFailure } from '../components/loadFailure.ts'
import { isOnShownPage } from '../components/overlays/windows.ts'
import { componentState } from '../core/componentState.ts'
import { chainResult, deferred, mapResult, successfulResult } from '../core/deferred.ts'
import { locale } from '../core/locale.ts'
import { recheckIfFailed } from '../core/lostResponses.ts'
import { getRecord } from '../core/records.ts'
import { trackLoads } from '../core/trackLoads.ts'
import { cellText, columnsOf, completeTable, type Row, rowsOf, summaryOf } from './articleData.ts'
import { errandsForm } from './errandsForm.ts'
import { workOn } from './errandWork.ts'
import { buildWhenLoaded, type Field, rowsIn } from './field.ts'
import { openRowEditor } from './rowEditor.ts'
import type { ArticleField } from './rowSaving.ts'
import { tellOfFailure } from './saving.ts'

/** The table that a row shows. It can be built anew while the editor is open that belonged to the former one. */
const shownTables = componentState<ArticleField>('articleTable')

export function buildArticleTable(field: Field, clear: () => void): void {
  const { getDataInfo } = dataSources.errand.valueType.errandArticleTable
  const askTable: ArticleField['ask'] = (query = {}) =>
    mapResult(fetchContent(getDataInfo, field.frame.errand.id, field.options.valueTypeId, query), completeTable)

  buildWhenLoaded(field, clear, askTable, table => showTable(field, table, askTable))
}

function showTable(field: Field, first: ArticleTable, askTable: ArticleField['ask']): void {
  const { options, row, frame, isReadonly } = field
  const columns = columnsOf(first)
  const container = div('articleTableContainer')
  container.id = String(options.valueTypeId)
  container.append(div('articleTableDescription', locale.msgMobileCommon.errand.articleTableDescription))
  const table = newDataTable(container, {})
  dataTable(table, 'addHeaders', columns)
  const buttons = div('buttonContainer')
  const summary = div('sumContainer')
  container.append(buttons, summary)
  row.append(container)

  const isCounted = errandsForm().articleRows === 'counted'
  const newRowAmong = ({ length }: Row[]) => (article.table.sortAscending === false && isCounted ? 0 : length - 1)
  const newest = trackLoads()
  let isUpToDate = true
  /** Those who hear of the newest refresh. */
  const waiting: ((shown?: ArticleField) => void)[] = []
  const article: ArticleField = {
    field,
    table: first,
    ask: askTable,
    refresh(onEnd) {
      const shown = shownTables.hasState(row) ? shownTables.stateOf(row) : article
      if (shown !== article) {
        shown.refresh(onEnd)
        return
      }
      if (onEnd) waiting.push(onEnd)
      const isNewest = newest.start()
      isUpToDate = false
      const end = (fresh?: ArticleTable) => {
        if (!isNewest()) return
        setLoadFailure(container, fresh ? null : () => article.refresh())
        if (fresh) for (const { show } of [article, ...twinsOf(article)]) show(fresh)
        for (const tell of waiting.splice(0)) tell(fresh && article)
      }
      askTable().done(end, () => end())
    },
    show(fresh) {
      isUpToDate = true
      article.table = fresh
      showRows()
    },
    settled() {
      if (workOn(frame.errand.id).savesOf(row).length > 0) {
        return chainResult(getRecord(row, 'onUpdatePromise')!, () => article.settled())
      }
      if (isUpToDate) return successfulResult(article.table)
      const { result, succeed, fail } = deferred<ArticleTable, void>()
      article.refresh(shown => (shown ? shown.settled().done(succeed, fail) : fail()))
      return result
    },
    openNewRow() {
      const rows = rowsOf(article.table)
      const index = newRowAmong(rows)
      if (rows[index]) openEditor(rows[index], index)
      table.scrollTo({ top: index > 0 ? table.scrollHeight : 0, behavior: 'smooth' })
    },
  }

  const openEditor = ({ rowIndex }: Row, index: number) => {
    openRowEditor(article, isCounted ? index + 1 : rowIndex, rowIndex)
  }

  function showRows(): void {
    dataTable(table, 'clearRows')
    const rows = rowsOf(article.table)
    for (const [index, row] of rows.entries()) {
      dataTable(table, 'addRow', {
        onClick: () => openEditor(row, index),
        cells: columns.map(column => ({
          content(shown) {
            const cell = row.cells.find(({ columnIndex }) => columnIndex === column.index)
            if (!cell) return
            shown.textContent = cellText(cell)
            shown.setAttribute('data-rowindex', String(cell.rowIndex))
            shown.setAttribute('data-columnindex', String(cell.columnIndex))
            shown.setAttribute('data-errandvalueid', String(cell.errandValue.id ?? ''))
          },
        })),
        afterInit(element) {
          if (isCounted) element.setAttribute('index', String(index + 1))
          element.setAttribute(isCounted ? 'rowIndex' : 'cellRowIndex', String(row.rowIndex))
        },
      })
    }
    if (isCounted) table.setAttribute('lastIndex', String(newRowAmong(rows) + 1))
    const entries = summaryOf(article.table)
    const lines = (className: string, key: 'label' | 'value', lineClass: string) =>
      div(className, ...entries.map(entry => div(lineClass, entry[key])))
    summary.replaceChildren(
      ...(entries.length > 0 ? [lines('sumLeft', 'label', 'sumLabel'), lines('sumRight', 'value', 'sumValue')] : []),
    )
  }

  const { articleButtonsByApp } = errandsForm()
  const mayAdd = articleButtonsByApp ? first.displayAddRowButtonInMobileApplication : first.displayAddRowButton
  if ((mayAdd && !isReadonly) || !articleButtonsByApp) {
    const add = newButton(buttons, { label: '+', styleClass: 'quiet', disabled: !mayAdd || isReadonly })
    add.addEventListener('click', () => {
      const { id, cells } = article.table
      // A second tap would add a second row.
      button(add, 'disabled', true)
      workOn(frame.errand.id).save(row, endSave => {
        const end = () => {
          button(add, 'disabled', false)
          endSave()
        }
        const addition = callServer(dataSources.errand.errandArticleTable.addRow, frame.errand.id, id, undefined)
        recheckIfFailed(addition, askTable, now => now.cells.length > cells.length).done(
          () => {
            article.refresh(shown => {
              end()
              if (shown) openWhenQuiet(shown)
            })
          },
          failed => {
            workOn(frame.errand.id).savesFailed++
            end()
            tellOfFailure(frame.errand.id, failed, field.label)
          },
        )
      })
    })
  }
  shownTables.startLife(row, () => article)
  showRows()
  field.finish(container)
}

/** A flow's dialog may show the same table as the card that it hides. */
const twinsOf = (article: ArticleField) =>
  rowsIn(document)
    .filter(row => shownTables.hasState(row))
    .map(shownTables.stateOf)
    .filter(other => other !== article && other.field.id === article.field.id)

/** The window waits for who works on the errand, and doesn't come any more when another page is shown. */
function openWhenQuiet({ field, openNewRow }: ArticleField): void {
  const { row, frame } = field
  const open = () => {
    if (row.isConnected && isOnShownPage(row)) openNewRow()
  }
  workOn(frame.errand.id).whenQuiet(open, { wantedBy: row })
}
