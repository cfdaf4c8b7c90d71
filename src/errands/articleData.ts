/** What an article table shows: its columns, rows, cells and summary, as texts. */

import type { ArticleCell, ArticleTable } from '../catalogue/records.ts'
import { validRecords } from '../catalogue/responseContent.ts'
import { formatDecimal } from '../core/format/values.ts'
import { errandsForm } from './errandsForm.ts'
import { traitsOf } from './kindTraits.ts'
import { inLanguage } from './labels.ts'

const requiredMark = '{REQUIRED}'

/**
 * Fills in what the server has left out, where the table comes in. A cell that names no row goes, and one that names no
 * column shows in the editor of its row alone.
 */
export function completeTable(table: ArticleTable): ArticleTable {
  table.headerValues = textsIn(table.headerValues)
  table.headerValuesInApp = textsIn(table.headerValuesInApp)
  table.cells = (table.cells ?? []).filter(cell => !Number.isNaN(asIndex(cell?.rowIndex)))
  for (const cell of table.cells) {
    cell.rowIndex = asIndex(cell.rowIndex)
    cell.columnIndex = asIndex(cell.columnIndex)
    cell.errandValue ??= {}
  }
  return table
}

const textsIn = (list: unknown[] | null | undefined) => (list ?? []).map(text => String(text ?? ''))

/** It may come as a text. NaN for none. */
const asIndex = (given: unknown) => Number.parseInt(String(given), 10)

export interface Column {
  content: string
  /** Its place among all columns, those that the app hides too. */
  index: number
}

export function columnsOf({ headerValues, headerValuesInApp }: ArticleTable): Column[] {
  return headerValues
    .map((text, index) => ({ text, index }))
    .filter(({ text }) => headerValuesInApp.includes(text))
    .map(({ text, index }) => ({ content: text.replace(requiredMark, ' *'), index }))
}

/** The label of a column's cell in the row editor, where the field marks by itself what is required. */
export const cellLabelOf = ({ headerValues }: ArticleTable, { columnIndex }: ArticleCell) =>
  headerValues[columnIndex]?.replace(requiredMark, '')

export interface Row {
  /** As the server stores it; it has gaps, and any order. */
  rowIndex: number
  cells: ArticleCell[]
}

export function rowsOf({ cells }: ArticleTable): Row[] {
  const stored = new Map<number, ArticleCell[]>()
  for (const cell of cells) stored.set(cell.rowIndex, [...(stored.get(cell.rowIndex) ?? []), cell])
  const indexes = [...stored.keys()]
  if (errandsForm().articleRows === 'byIndex' && indexes.length > 0) {
    const first = Math.min(...indexes)
    const count = Math.max(...indexes) - first + 1
    return Array.from({ length: count }, (_, row) => ({ rowIndex: first + row, cells: stored.get(first + row) ?? [] }))
  }
  return indexes.map(rowIndex => ({ rowIndex, cells: stored.get(rowIndex)! }))
}

export function cellText(cell: ArticleCell): string {
  const shown = String(cell.errandValue.searchableValue ?? '')
  const { timeText, cellText } = traitsOf(cell.valueType)
  return timeText?.(shown) ?? cellText?.(shown, cell) ?? shown
}

export interface SummaryEntry {
  label: string
  value: string
}

interface StoredEntry {
  label?: string
  value?: unknown
  doubleValue?: number
  unit?: string
}

export function summaryOf({ displaySummary, summary }: ArticleTable): SummaryEntry[] {
  if (displaySummary !== true || !summary) return []
  let entries: StoredEntry[] = []
  try {
    entries = validRecords(Object.values<StoredEntry>(JSON.parse(summary) ?? {}))
  } catch (failure) {
    console.error('The summary of an article table can’t be read.', summary, failure)
  }
  return entries.map(({ label, value, doubleValue, unit }) => {
    const shown = value != null ? String(value) : doubleValue != null ? formatDecimal(doubleValue) : ''
    return { label: inLanguage(label), value: unit ? `${shown} ${unit}` : shown }
  })
}
