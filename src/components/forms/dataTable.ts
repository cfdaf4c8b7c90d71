/** A table with a header row. The table is in a box that scrolls if the table is too large. */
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
  /** The cell's text, or a function that fills the cell. */
  content: string | number | null | ((cell: HTMLTableCellElement) => void)
  align: 'left' | 'center' | 'right'
  styleClass: string
}>

export type DataTableRow = Options<{
  styleClass: string
  onClick(this: HTMLTableRowElement, event: MouseEvent): void
  cells: readonly DataTableCell[]
  /** Called when all cells have been added to the row. */
  afterInit(row: HTMLTableRowElement): void
}>

const tableIn = (box: HTMLElement) => box.querySelector<HTMLTableElement>(':scope > table')!

function updateScrollState(box: HTMLElement): void {
  const { scrollLeft, scrollWidth, clientWidth, scrollHeight, clientHeight } = box
  const hasHiddenColumns = scrollLeft + clientWidth < scrollWidth - 1
  box.classList.toggle('goesOn', hasHiddenColumns)
  const canScroll = scrollWidth > clientWidth || scrollHeight > clientHeight
  // The user can only scroll the box with the arrow keys if the box can have the focus.
  box.tabIndex = canScroll ? 0 : -1
}

const onScroll = ({ currentTarget }: Event) => updateScrollState(currentTarget as HTMLElement)

/** Updates the scroll state of a box when the box or its table changes in size. */
const sizeObserver = new ResizeObserver(changes => {
  for (const { target } of changes) updateScrollState(target.closest<HTMLElement>('[data-role="dataTable"]')!)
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
      box.addEventListener('scroll', onScroll)
      sizeObserver.observe(box)
      sizeObserver.observe(table)
    },
    addHeaders(box, headers: readonly DataTableHeader[]) {
      const headerRow = tableIn(box).tHead!.rows[0]!
      for (const { name, content = '\u00a0' } of headers) {
        const cell = document.createElement('th')
        if (name) cell.setAttribute('name', name)
        cell.textContent = String(content ?? '')
        headerRow.append(cell)
      }
    },
    clearRows(box) {
      for (const body of tableIn(box).tBodies) emptyElement(body)
    },
    addRow(box, { styleClass, onClick, cells, afterInit }: DataTableRow) {
      const table = tableIn(box)
      const body = table.tBodies[0] ?? table.createTBody()
      const row = body.insertRow()
      addClasses(row, styleClass)
      if (onClick) makeRowClickable(row, onClick)
      for (const cell of cells ?? []) addCell(row, cell)
      if (typeof afterInit === 'function') afterInit(row)
    },
  },
  {},
  { runInit: 'always', destroy: false },
)

export const newDataTable = factoryFor<DataTableOptions>(dataTable)

function makeRowClickable(row: HTMLTableRowElement, onClick: NonNullable<DataTableRow['onClick']>): void {
  row.classList.add('clickable')
  makePressable(row)
  // `makePressable` has set the role `button`. Screen readers need the role `row` to recognise the table.
  row.setAttribute('role', 'row')
  row.addEventListener('click', onClick)
}

function addCell(row: HTMLTableRowElement, { content, align, styleClass }: DataTableCell): void {
  const cell = row.insertCell()
  if (typeof content === 'function') content(cell)
  else cell.textContent = String(content ?? '')
  addClasses(cell, styleClass)
  if (align === 'right' || align === 'center') cell.classList.add(align)
}
