/** What an article table shows: its columns, rows, cells and summary, as texts. */
import type { ArticleCell, ArticleTable } from '../catalogue/records.ts'
import { formatDay } from '../components/forms/dateText.ts'
import { fromMarkup } from '../components/markup.ts'
import { formatDateTime, formatDecimal } from '../core/format/values.ts'
import { locale } from '../core/locale.ts'
import { errandsForm } from './errandsForm.ts'
import { inLanguage } from './labels.ts'

const requiredMark = '{REQUIRED}'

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
  if (errandsForm().articleRows === 'numbered' && indexes.length > 0) {
    const first = Math.min(...indexes)
    const count = Math.max(...indexes) - first + 1
    return Array.from({ length: count }, (_, row) => ({ rowIndex: first + row, cells: stored.get(first + row) ?? [] }))
  }
  return indexes.map(rowIndex => ({ rowIndex, cells: stored.get(rowIndex)! }))
}

function dayText(time: string | null | undefined, pattern: string): string {
  const date = new Date(Number.parseInt(time ?? '', 10))
  return Number.isNaN(date.getTime()) ? '' : formatDay(date, pattern)
}

export function cellText(cell: ArticleCell): string {
  const { value, searchableValue } = cell.errandValue
  const shown = String(searchableValue ?? '')
  const { dateFormat, monthFormat, input } = locale.msgMobileCommon
  const { articleWords, fullDates } = errandsForm()
  switch (cell.valueType) {
    case 'FLOAT':
      return value && !Number.isNaN(Number.parseFloat(shown)) ? formatDecimal(Number.parseFloat(shown)) : ''
    case 'SELECT':
      return Object.keys(cell.possibleSelectValues ?? {}).length > 0 ? shown : ''
    case 'DATE':
      return dayText(shown, dateFormat)
    case 'DATE_YEAR_MONTH':
      return dayText(shown, monthFormat)
    case 'DATE_YEAR':
      return dayText(shown, 'yyyy')
    case 'DATE_DATETIME':
      if (!fullDates) return shown
      return Number.isNaN(Number.parseInt(shown, 10)) ? '' : formatDateTime(Number.parseInt(shown, 10))
    case 'BOOLEAN': {
      const words: Record<string, string> = { true: input.yes, false: input.no }
      return (articleWords && words[String(value)]) || shown
    }
    case 'HEADER1':
    case 'HEADER2':
    case 'HEADER3':
      return (articleWords && (fromMarkup(String(cell.outputValue ?? '')).textContent || shown || value)) || shown
    default:
      return shown
  }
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
    entries = Object.values(JSON.parse(summary) ?? {})
  } catch (failure) {
    console.error('The summary of an article table can’t be read.', summary, failure)
  }
  return entries.map(({ label, value, doubleValue, unit }) => {
    const shown = value != null ? String(value) : doubleValue != null ? formatDecimal(doubleValue) : ''
    return { label: inLanguage(label), value: unit ? `${shown} ${unit}` : shown }
  })
}
