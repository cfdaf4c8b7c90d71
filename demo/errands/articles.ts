/** The article table of an errand. Each cell is stored as an errand value of its own. */

import type { Table } from '../tables/table.ts'
import { articleTableId } from './errandTypes.ts'
import { bilingualText } from './languages.ts'
import type { ErrandValue } from './records.ts'

/**
 * Builds the article table of an errand from single values, and adds or removes its rows. A cell
 * is an errand value with a row index, and its valueTypeId contains the column, so the position of
 * an entry in this list is part of the stored data. Reordering the columns would assign existing
 * cells to other columns. The functions work on the table of values that the caller passes in.
 */
const columns = [
  { header: 'Article{REQUIRED}', valueType: 'TEXT', isRequired: true },
  { header: 'Amount', valueType: 'INTEGER' },
  { header: 'Price', valueType: 'FLOAT' },
  { header: 'Ordered', valueType: 'DATE' },
  { header: 'Delivered', valueType: 'BOOLEAN' },
  { header: 'Unit', valueType: 'SELECT', possibleSelectValues: [1, 2], outputValue: ['Piece', 'Metre'] },
  // The app doesn't show this column.
  { header: 'Ordered by', valueType: 'TEXT' },
]
/**
 * This index and the next must match the positions in columns, or the sum is calculated from the
 * wrong cells.
 */
const amountColumn = 1
const priceColumn = 2
/**
 * The last header is cut off for the app, so the hidden column has to stay at the end.
 */
const headers = columns.map(({ header }) => header)

/** Returns the `valueTypeId` of the cells in a column. */
export const valueTypeOfColumn = (columnIndex: number) => articleTableId * 10 + columnIndex
/**
 * Reverses valueTypeOfColumn: with a table id of 50, column 2 is stored as 502, and 502 - 500
 * gives 2 again. The factor leaves room for ten columns, 0 to 9.
 */
const columnOf = ({ valueTypeId }: ErrandValue) => valueTypeId - articleTableId * 10

export const isCell = ({ rowIndex }: ErrandValue) => rowIndex !== undefined

function cellsOf(values: Table<ErrandValue>, errandId: number): ErrandValue[] {
  return values.all().filter(value => value.errandId === errandId && isCell(value))
}

export function articleTableInfo(values: Table<ErrandValue>, errandId: number) {
  const cells = cellsOf(values, errandId)
  // Counts distinct indexes, since deleted rows leave gaps: indexes 1 and 3 make two rows, not
  // three.
  const rowCount = new Set(cells.map(({ rowIndex }) => rowIndex)).size
  return {
    id: articleTableId,
    headerValues: headers,
    headerValuesInApp: headers.slice(0, -1),
    displayAddRowButton: true,
    displayAddRowButtonInMobileApplication: true,
    displayDeleteButtonInMobileApplication: true,
    sortAscending: true,
    displaySummary: true,
    summary: JSON.stringify([
      { label: bilingualText('Sum', 'Summa'), doubleValue: totalPriceOf(cells), unit: 'EUR' },
      { label: 'Rows', value: rowCount },
    ]),
    cells: cells.map(cellInfo),
  }
}

function cellInfo(cell: ErrandValue) {
  const { id, valueTypeId, value, searchableValue, rowIndex } = cell
  const columnIndex = columnOf(cell)
  const { header: _header, ...column } = columns[columnIndex]!
  const errandValue = { id, value, searchableValue }
  return { ...column, valueTypeId, valueId: id, rowIndex, columnIndex, errandValue }
}

/** Multiplies the amount in each row by the price, and returns the sum. */
function totalPriceOf(cells: readonly ErrandValue[]): number {
  const amountCells = cells.filter(cell => columnOf(cell) === amountColumn)
  return amountCells.reduce((sum, amountCell) => {
    const priceCell = cells.find(cell => cell.rowIndex === amountCell.rowIndex && columnOf(cell) === priceColumn)
    // Empty or unreadable text counts as 0, as does a missing price cell. Amount 2 at price 4.5
    // plus amount 3 without a price gives 9.
    return sum + (Number(amountCell.value) || 0) * (Number(priceCell?.value) || 0)
  }, 0)
}

/** Adds an empty row at the end of the table. */
export function addRow(values: Table<ErrandValue>, errandId: number) {
  const cells = cellsOf(values, errandId)
  // The 0 covers an empty table, where Math.max without arguments would give -Infinity; the first
  // row then gets index 1. After rows 1 and 3 comes 4.
  const lastRowIndex = Math.max(0, ...cells.map(({ rowIndex = 0 }) => rowIndex))
  for (const columnIndex of columns.keys()) {
    const valueTypeId = valueTypeOfColumn(columnIndex)
    values.add({ errandId, valueTypeId, value: '', searchableValue: '', rowIndex: lastRowIndex + 1 })
  }
}

export function deleteRow(values: Table<ErrandValue>, errandId: number, rowIndex: number) {
  for (const value of values.all()) {
    // Plain fields of the errand have no row index and therefore don't match. The remaining rows
    // keep their indexes.
    if (value.errandId === errandId && value.rowIndex === rowIndex) values.remove(value)
  }
}
