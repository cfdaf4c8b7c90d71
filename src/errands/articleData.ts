/** Turns the data of an article table into the texts that the table shows. */

import type { ArticleCell, ArticleTable } from '../catalogue/records.ts'
import { validRecords } from '../catalogue/responseContent.ts'
import { formatDecimal } from '../core/format/values.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'
import { traitsOf } from './kindTraits.ts'
import { translateLabel } from './labels.ts'

/** The server adds this text to the headers of required columns. */
const requiredMark = '{REQUIRED}'

/**
 * Prepares a table from the server: adds missing fields, and converts the indexes to numbers. Removes cells without a
 * valid row index. Cells without a valid column index are kept: the table doesn't show them, but the row editor does.
 */
export function completeTable(table: ArticleTable): ArticleTable {
  table.headerValues = toTexts(table.headerValues)
  table.headerValuesInApp = toTexts(table.headerValuesInApp)
  table.cells = (table.cells ?? []).filter(cell => !Number.isNaN(parseIndex(cell?.rowIndex)))
  for (const cell of table.cells) {
    cell.rowIndex = parseIndex(cell.rowIndex)
    cell.columnIndex = parseIndex(cell.columnIndex)
    cell.errandValue ??= {}
  }
  return table
}

const toTexts = (values: unknown[] | null | undefined) => (values ?? []).map(value => String(value ?? ''))

/** Converts an index to a number, because some servers send it as text. Returns NaN if the index is missing. */
const parseIndex = (index: unknown) => Number.parseInt(String(index), 10)

export interface Column {
  /** The text of the header. */
  content: string
  /** The position among all columns, including those that the app hides. */
  index: number
}

export function columnsOf({ headerValues, headerValuesInApp }: ArticleTable): Column[] {
  const allColumns = headerValues.map((text, index) => ({ text, index }))
  return allColumns
    .filter(({ text }) => headerValuesInApp.includes(text))
    .map(({ text, index }) => ({ content: text.replace(requiredMark, ' *'), index }))
}

/**
 * Returns the label of a cell for the row editor. The server's mark of required columns is removed, because the
 * editor's fields add a mark of their own.
 */
export const cellLabelOf = ({ headerValues }: ArticleTable, { columnIndex }: ArticleCell) =>
  headerValues[columnIndex]?.replace(requiredMark, '')

export interface Row {
  /** The row's index on the server. Some indexes may be missing, and the server may send the rows in any order. */
  rowIndex: number
  cells: ArticleCell[]
}

export function rowsOf({ cells }: ArticleTable): Row[] {
  const cellsByRow = groupByRow(cells)
  const storedIndexes = [...cellsByRow.keys()]
  const isSortedByIndex = errandsBehaviour().articleRowOrder === 'byStoredIndex'
  const shownIndexes = isSortedByIndex ? sortAndFillGaps(storedIndexes) : storedIndexes
  return shownIndexes.map(rowIndex => ({ rowIndex, cells: cellsByRow.get(rowIndex) ?? [] }))
}

function groupByRow(cells: ArticleCell[]): Map<number, ArticleCell[]> {
  const cellsByRow = new Map<number, ArticleCell[]>()
  for (const cell of cells) {
    const rowCells = cellsByRow.get(cell.rowIndex)
    if (rowCells) rowCells.push(cell)
    else cellsByRow.set(cell.rowIndex, [cell])
  }
  return cellsByRow
}

/** Returns all numbers from the lowest to the highest index. */
function sortAndFillGaps(indexes: number[]): number[] {
  if (indexes.length === 0) return []
  const lowest = Math.min(...indexes)
  const highest = Math.max(...indexes)
  return Array.from({ length: highest - lowest + 1 }, (_, offset) => lowest + offset)
}

export function cellText(cell: ArticleCell): string {
  const text = String(cell.errandValue.searchableValue ?? '')
  const traits = traitsOf(cell.valueType)
  return traits.timeText?.(text) ?? traits.cellText?.(text, cell) ?? text
}

export interface SummaryEntry {
  label: string
  value: string
}

/** An entry of the summary as the server sends it. */
interface StoredSummaryEntry {
  label?: string
  value?: unknown
  doubleValue?: number
  unit?: string
}

export function summaryOf({ displaySummary, summary }: ArticleTable): SummaryEntry[] {
  if (displaySummary !== true || !summary) return []
  return parseSummary(summary).map(entry => {
    const value = summaryValueOf(entry)
    return { label: translateLabel(entry.label), value: entry.unit ? `${value} ${entry.unit}` : value }
  })
}

function parseSummary(summary: string): StoredSummaryEntry[] {
  try {
    const entries: Record<string, StoredSummaryEntry> = JSON.parse(summary) ?? {}
    return validRecords(Object.values(entries))
  } catch (failure) {
    console.error('The summary of an article table isn’t valid JSON.', summary, failure)
    return []
  }
}

function summaryValueOf({ value, doubleValue }: StoredSummaryEntry): string {
  if (value != null) return String(value)
  return doubleValue == null ? '' : formatDecimal(doubleValue)
}
