/** A grid for widgets. Rows and cells are addressed by their index, and made when they are first addressed. */
import './tableLayout.css'
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { addClasses, emptyElement, factoryFor, type Options } from '../elements.ts'
import { setContentMarkup } from '../markup.ts'

export type TableLayoutOptions = Options<{
  id: string
  styleClass: string
}>

export type TableLayoutAtOptions = Options<{
  /** These five are for the cells that the call makes, those before the addressed one too. */
  id: string
  styleClass: string
  css: Record<string, string>
  span: number
  vSpan: number

  /** A length; a bare number counts pixels. */
  width: string | number
  height: string | number
  /** Takes the place of what the cell holds. A text is markup. */
  content: string | Node | Iterable<Node>
  /** Called when the content is in its place. */
  onReady(this: HTMLTableCellElement, cell?: HTMLTableCellElement): void
  vAlign: 'top' | 'middle' | 'bottom'
  textAlign: 'left' | 'center' | 'right'
}>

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
    hideRow: (table, rowIdx: number) => showRow(table, rowIdx, false),
    showRow: (table, rowIdx: number) => showRow(table, rowIdx, true),
    at(table, rowIdx: number, colIdx: number, given?: TableLayoutAtOptions | null) {
      const options = given ?? {}
      const body = bodyOf(table)
      while (body.rows.length <= rowIdx) body.insertRow()
      const row = body.rows[rowIdx]!
      while (row.cells.length <= colIdx) setUpCell(row.insertCell(), options)
      changeCell(row.cells[colIdx]!, options)
    },
  },
  {
    getRow: (table, rowIdx: number) => bodyOf(table).rows[rowIdx] ?? null,
    getNumberOfRows: table => bodyOf(table).rows.length,
  },
  { setUp: 'always', destroy: false },
)

export const newTableLayout = factoryFor<TableLayoutOptions>(tableLayout, 'table')

const bodyOf = (table: HTMLElement) => (table as HTMLTableElement).tBodies[0]!

function showRow(table: HTMLElement, rowIdx: number, shown: boolean): void {
  const row = bodyOf(table).rows[rowIdx]
  if (row) row.hidden = !shown
}

function setUpCell(cell: HTMLTableCellElement, { id, styleClass, css, span = 1, vSpan }: TableLayoutAtOptions): void {
  if (id) cell.id = id
  addClasses(cell, styleClass)
  Object.assign(cell.style, css)
  if (span > 1) cell.colSpan = span
  if (vSpan) cell.rowSpan = vSpan
}

function changeCell(cell: HTMLTableCellElement, options: TableLayoutAtOptions): void {
  const { width, height, content, onReady, vAlign = '', textAlign = '' } = options
  if (width) cell.style.width = lengthOf(width)
  if (height) cell.style.height = lengthOf(height)
  if (content) setContentMarkup(cell, content)
  if (typeof onReady === 'function') {
    if (framework.atLeast('2.4')) onReady.call(cell, cell)
    else onReady.call(cell)
  }
  addClasses(cell, verticalClasses[vAlign])
  addClasses(cell, textClasses[textAlign])
}

const lengthOf = (length: string | number) => (Number.isNaN(Number(length)) ? String(length) : `${length}px`)
