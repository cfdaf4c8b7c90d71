/** The window in which one row of an article table is edited: a field for each cell. */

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
import { errandsForm } from './errandsForm.ts'
import { workOn } from './errandWork.ts'
import { type FieldOptions, fieldIn, rowsIn } from './field.ts'
import { newRefresher } from './refresher.ts'
import { type ArticleField, savingAtOnce, savingOnOk } from './rowSaving.ts'
import { editsSaved, tellOfFailure, type Value } from './saving.ts'

const editors = componentState<void>('rowEditor')

/** Answers the window. `shownIndex` is the row's number for the user. */
export function openRowEditor(article: ArticleField, shownIndex: number, rowIndex: number): HTMLElement {
  const { field } = article
  const { frame } = field
  const texts = locale.msgMobileCommon.errand
  const editor = newPopup({
    styleClass: 'rowEditor',
    headerLabel: format(texts.popupHeader, shownIndex),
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
  const cellsOf = ({ cells }: ArticleTable) => cells.filter(cell => cell.rowIndex === rowIndex)

  const { rowEditorSaves } = errandsForm()
  const saving = rowEditorSaves === 'atOnce' ? savingAtOnce(article, editor) : savingOnOk(article, editor, buttons)
  const optionsOf = (cell: ArticleCell): FieldOptions => ({
    ...cell,
    isValid: true,
    readonlyInFinishedPhase: true,
    valueId: cell.errandValue.id,
    label: cellLabelOf(article.table, cell),
    // Without the id of its value, an edit would be stored in another row.
    readonly: cell.readonly || field.isReadonly || !cell.errandValue.id,
    errandArticleTableItem: true,
    saveThrough: (save, traits) => saving.saveCell(cell, save, traits),
  })
  const build = (cell: ArticleCell, index: number) =>
    tableLayout(layout, 'at', index, 0, {
      width: '100%',
      onReady() {
        frame.createField(frame, optionsOf(cell), this)
      },
    })
  addDeleteButton(article, editor, buttons, rowIndex)

  /** What was saved, or entered, last: the server works out the other cells of the row from it. */
  let contextValue: Value
  editors.startLife(editor, life => {
    const load = () => {
      const sign = newSpinner()
      layout.before(sign)
      // Who comes back to a row at once goes on with what they have just entered.
      article.settled().done(
        table => {
          if (life.aborted) return
          sign.remove()
          cellsOf(table).forEach(build)
        },
        () => sign.replaceWith(newLoadFailure(load)),
      )
    }
    load()
    const refresh = newRefresher({
      container: editor,
      life,
      work: workOn(frame.errand.id),
      build: options => saving.rebuild(options, () => frame.createField(frame, options)),
      ask: ids =>
        mapResult(article.ask({ contextValue }), fresh =>
          cellsOf(fresh)
            .filter(cell => ids.includes(cell.valueTypeId))
            .map(optionsOf),
        ),
    })
    listen(
      editor,
      'popup_dependancy',
      ({ detail: { valueTypeId, value } }) => {
        const allFollow = saving.allFollow && article.table.cells.length > 1
        if (!allFollow && !dependsOn(field.options, valueTypeId)) return
        contextValue = value
        const others = rowsIn(editor).flatMap(row => fieldIn(row)?.options.valueTypeId ?? [])
        refresh(others.filter(id => id !== valueTypeId))
      },
      { signal: life },
    )
  })
  return editor
}

function addDeleteButton(article: ArticleField, editor: HTMLElement, buttons: HTMLElement, rowIndex: number): void {
  const { field, table } = article
  const { articleButtonsByApp } = errandsForm()
  if (field.isReadonly || (articleButtonsByApp && !table.displayDeleteButtonInMobileApplication)) return
  const remove = newButton(buttons, {
    label: locale.msgMobileCommon.errand.popupDeleteButtonLabel,
    styleClass: 'flowButton deletePopupButton quiet delete',
    disabled: articleButtonsByApp && table.cells.some(({ disableDeleteButton }) => disableDeleteButton),
  })
  const idsOf = (cells: ArticleCell[]) => cells.flatMap(({ errandValue }) => errandValue.id ?? [])
  const ids = idsOf(table.cells.filter(cell => cell.rowIndex === rowIndex))
  const isGone = ({ cells }: ArticleTable) => ids.length > 0 && !idsOf(cells).some(id => ids.includes(id))
  remove.addEventListener('click', () => {
    // A second tap could take the row that has moved up.
    button(remove, 'disabled', true)
    const { id } = field.frame.errand
    const work = workOn(id)
    const del = (onEnd: () => void) => {
      const deletion = callServer(
        dataSources.errand.errandArticleTable.deleteRow,
        id,
        article.table.id,
        rowIndex,
        undefined,
      )
      recheckIfFailed(deletion, article.ask, isGone).done(
        () => {
          article.refresh()
          onEnd()
          popup(editor, 'close')
        },
        failed => {
          work.savesFailed++
          onEnd()
          button(remove, 'disabled', false)
          tellOfFailure(id, failed, field.label)
        },
      )
    }
    editsSaved(id).done(() => work.save(field.row, del))
  })
}
