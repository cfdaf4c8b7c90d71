/** A table that arranges any content in rows and columns. */
import './tableLayout.css'
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { addClasses, emptyElement, factoryFor, type Options } from '../elements.ts'
import { setContentMarkup } from '../markup.ts'

export type TableLayoutOptions = Options<{
  id: string
  styleClass: string
}>

/** The options for the cells that `at` creates. They have no effect on existing cells. */
type NewCellOptions = Options<{
  id: string
  styleClass: string
  css: Record<string, string>
  span: number
  vSpan: number
}>

/** The options that `at` applies to new and to existing cells. */
type CellOptions = Options<{
  /** A CSS length, or a number of pixels. */
  width: string | number
  height: string | number
  /** The new content of the cell. Strings are parsed as markup. */
  content: string | Node | Iterable<Node>
  /** Called when the content has been added. Since framework 2.4, the cell is also passed as an argument. */
  onReady(this: HTMLTableCellElement, cell?: HTMLTableCellElement): void
  vAlign: 'top' | 'middle' | 'bottom'
  textAlign: 'left' | 'center' | 'right'
}>

export type TableLayoutAtOptions = NewCellOptions & CellOptions

const verticalClasses: Record<string, string> = { middle: 'vAlignMiddle', bottom: 'vAlignBottom' }
const textClasses: Record<string, string> = {
  left: 'textAlignLeft',
  center: 'textAlignCenter',
  right: 'textAlignRight',
}

export const tableLayout = registerComponent(
  'tableLayout',
  {
    init(table, { id, styleClass }: TableLayoutOptions = {}) {
      table.setAttribute('data-role', 'tableLayout')
      if (id) table.id = id
      addClasses(table, styleClass)
      table.append(document.createElement('tbody'))
    },
    emptyContent: table => emptyElement(bodyOf(table)),
    hideRow: (table, rowIndex: number) => setRowHidden(table, rowIndex, true),
    showRow: (table, rowIndex: number) => setRowHidden(table, rowIndex, false),
    /** Changes the cell at this position. Creates all missing rows, and all missing cells in the row. */
    at(table, rowIndex: number, columnIndex: number, options?: TableLayoutAtOptions | null) {
      const body = bodyOf(table)
      while (body.rows.length <= rowIndex) body.insertRow()
      const row = body.rows[rowIndex]!
      while (row.cells.length <= columnIndex) setUpNewCell(row.insertCell(), options ?? {})
      changeCell(row.cells[columnIndex]!, options ?? {})
    },
  },
  {
    getRow: (table, rowIndex: number) => bodyOf(table).rows[rowIndex] ?? null,
    getNumberOfRows: table => bodyOf(table).rows.length,
  },
  { runInit: 'always', destroy: false },
)

export const newTableLayout = factoryFor<TableLayoutOptions>(tableLayout, 'table')

const bodyOf = (table: HTMLElement) => (table as HTMLTableElement).tBodies[0]!

function setRowHidden(table: HTMLElement, rowIndex: number, isHidden: boolean): void {
  const row = bodyOf(table).rows[rowIndex]
  if (row) row.hidden = isHidden
}

function setUpNewCell(cell: HTMLTableCellElement, { id, styleClass, css, span = 1, vSpan }: NewCellOptions): void {
  if (id) cell.id = id
  addClasses(cell, styleClass)
  Object.assign(cell.style, css)
  if (span > 1) cell.colSpan = span
  if (vSpan) cell.rowSpan = vSpan
}

function changeCell(cell: HTMLTableCellElement, options: CellOptions): void {
  const { width, height, content, onReady, vAlign = '', textAlign = '' } = options
  if (width) cell.style.width = toCssLength(width)
  if (height) cell.style.height = toCssLength(height)
  if (content) setContentMarkup(cell, content)
  if (typeof onReady === 'function') {
    const passesCell = framework.atLeast('2.4')
    if (passesCell) onReady.call(cell, cell)
    else onReady.call(cell)
  }
  addClasses(cell, verticalClasses[vAlign])
  addClasses(cell, textClasses[textAlign])
}

function toCssLength(length: string | number): string {
  const isNumber = !Number.isNaN(Number(length))
  return isNumber ? `${length}px` : String(length)
}
