/** Rows of values under a line of headers, in a box that scrolls. */
import './dataTable.css'
import { registerComponent } from '../../core/component.ts'
import { addClasses, div, emptyElement, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'

export type DataTableOptions = Options<{
  id: string
  styleClass: string
  /** A caption above the table. */
  header: string
}>

export type DataTableHeader = Options<{ name: string; content: string | number | null }>

export type DataTableCell = Options<{
  /** A text, or a function that fills the cell. */
  content: string | number | null | ((cell: HTMLTableCellElement) => void)
  align: 'left' | 'center' | 'right'
  styleClass: string
}>

export type DataTableRow = Options<{
  styleClass: string
  onClick(this: HTMLTableRowElement, event: MouseEvent): void
  cells: readonly DataTableCell[]
  /** Called with the finished row. */
  afterInit(row: HTMLTableRowElement): void
}>

const tableIn = (box: HTMLElement) => box.querySelector<HTMLTableElement>(':scope > table')!

function markEdge(box: HTMLElement): void {
  const { scrollLeft, scrollWidth, clientWidth, scrollHeight, clientHeight } = box
  box.classList.toggle('goesOn', scrollLeft + clientWidth < scrollWidth - 1)
  // The arrow keys scroll it, also where no row can have the focus.
  box.tabIndex = scrollWidth > clientWidth || scrollHeight > clientHeight ? 0 : -1
}

const markScrolledEdge = ({ currentTarget }: Event) => markEdge(currentTarget as HTMLElement)

/** Of the boxes and of the tables in them. */
const sizes = new ResizeObserver(changes => {
  for (const { target } of changes) markEdge(target.closest<HTMLElement>('[data-role="dataTable"]')!)
})

export const dataTable = registerComponent(
  'dataTable',
  {
    init(box, { id, styleClass, header }: DataTableOptions = {}) {
      box.setAttribute('data-role', 'dataTable')
      if (id) box.id = id
      addClasses(box, styleClass)
      if (header) box.append(div('tableHeader', header))
      const table = document.createElement('table')
      table.createTHead().insertRow()
      box.append(table)
      box.addEventListener('scroll', markScrolledEdge)
      sizes.observe(box)
      sizes.observe(table)
    },
    addHeaders(box, headers: readonly DataTableHeader[]) {
      for (const { name, content = '\u00a0' } of headers) {
        const cell = document.createElement('th')
        if (name) cell.setAttribute('name', name)
        cell.textContent = String(content ?? '')
        tableIn(box).tHead!.rows[0]!.append(cell)
      }
    },
    clearRows(box) {
      for (const body of tableIn(box).tBodies) emptyElement(body)
    },
    addRow(box, { styleClass, onClick, cells, afterInit }: DataTableRow) {
      const table = tableIn(box)
      const row = (table.tBodies[0] ?? table.createTBody()).insertRow()
      addClasses(row, styleClass)
      if (onClick) {
        row.classList.add('clickable')
        makePressable(row)
        row.setAttribute('role', 'row')
        row.addEventListener('click', onClick)
      }
      for (const { content, align, styleClass } of cells ?? []) {
        const cell = row.insertCell()
        if (typeof content === 'function') content(cell)
        else cell.textContent = String(content ?? '')
        addClasses(cell, styleClass)
        if (align === 'right' || align === 'center') cell.classList.add(align)
      }
      if (typeof afterInit === 'function') afterInit(row)
    },
  },
  {},
  { setUp: 'always', destroy: false },
)

export const newDataTable = factoryFor<DataTableOptions>(dataTable)
