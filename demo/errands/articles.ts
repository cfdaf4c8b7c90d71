/** The articles of an errand: a table whose cells are values of their own. */
import type { Table } from '../tables/table.ts'
import { articleTable } from './errandTypes.ts'
import type { ErrandValue } from './records.ts'
import { bothLanguages } from './texts.ts'

const columns = [
  { header: 'Article{REQUIRED}', valueType: 'TEXT', isRequired: true },
  { header: 'Amount', valueType: 'INTEGER' },
  { header: 'Price', valueType: 'FLOAT' },
  { header: 'Ordered', valueType: 'DATE' },
  { header: 'Delivered', valueType: 'BOOLEAN' },
  { header: 'Unit', valueType: 'SELECT', possibleSelectValues: [1, 2], outputValue: ['Piece', 'Metre'] },
  // For the office alone.
  { header: 'Ordered by', valueType: 'TEXT' },
]
const columnOf = ({ valueTypeId }: ErrandValue) => valueTypeId - articleTable * 10

export const isCell = ({ rowIndex }: ErrandValue) => rowIndex !== undefined

export function articleTableInfo(values: ErrandValue[], errandId: number) {
  const cells = values.filter(value => value.errandId === errandId && isCell(value))
  const headerValues = columns.map(({ header }) => header)
  return {
    id: articleTable,
    headerValues,
    headerValuesInApp: headerValues.slice(0, -1),
    displayAddRowButton: true,
    displayAddRowButtonInMobileApplication: true,
    displayDeleteButtonInMobileApplication: true,
    sortAscending: true,
    displaySummary: true,
    summary: JSON.stringify([
      { label: bothLanguages('Sum', 'Summa'), doubleValue: sumOf(cells), unit: 'EUR' },
      { label: 'Rows', value: new Set(cells.map(({ rowIndex }) => rowIndex)).size },
    ]),
    cells: cells.map(({ id, valueTypeId, value, searchableValue, rowIndex }) => {
      const columnIndex = valueTypeId - articleTable * 10
      const { header: _header, ...column } = columns[columnIndex]!
      const errandValue = { id, value, searchableValue }
      return { ...column, valueTypeId, valueId: id, rowIndex, columnIndex, errandValue }
    }),
  }
}

function sumOf(cells: ErrandValue[]): number {
  const numberAt = (rowIndex: number | undefined, column: number) =>
    Number(cells.find(cell => cell.rowIndex === rowIndex && columnOf(cell) === column)?.value) || 0
  const rows = new Set(cells.map(({ rowIndex }) => rowIndex))
  return [...rows].reduce<number>((sum, row) => sum + numberAt(row, 1) * numberAt(row, 2), 0)
}

export function addRow(values: Table<ErrandValue>, errandId: number) {
  const last = Math.max(0, ...values.all().map(value => (value.errandId === errandId && value.rowIndex) || 0))
  for (const column of columns.keys()) {
    const valueTypeId = articleTable * 10 + column
    values.add({ errandId, valueTypeId, value: '', searchableValue: '', rowIndex: last + 1 })
  }
}

export function deleteRow(values: Table<ErrandValue>, errandId: number, rowIndex: number) {
  for (const value of values.all()) {
    if (value.errandId === errandId && value.rowIndex === rowIndex) values.remove(value)
  }
}
