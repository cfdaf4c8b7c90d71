/** A point in time as the browser's date fields take it, whatever the user's language. */
import { formatLocal, formatUTC } from '../../core/format/dates.ts'
import { locale } from '../../core/locale.ts'

/** What a date field lets choose: a day, a month, or a day with its time. */
export type DateDisplay = 'date' | 'month' | 'datetime-local'
/** Milliseconds since 1970. */
export type Timestamp = number | string

const oneDay = 86_400_000

/**
 * A day, or a longer time, by pattern. What was picked is stored as its midnight in UTC, which west of there is still the
 * day before.
 */
export function formatStoredDate(date: Date, pattern: string): string {
  return (date.getTime() % oneDay === 0 ? formatUTC : formatLocal)(date, pattern)
}

/** Empty when there is no such time. */
export function toDateFieldValue(time: Timestamp | null, display: string | null): string {
  const date = new Date(time === null || time === '' ? Number.NaN : Math.trunc(Number(time)))
  if (Number.isNaN(date.getTime())) return ''
  const { dateFormatValue, monthFormatValue, dateTimeFormatValue } = locale.msgMobileCommon
  if (display === 'datetime-local') return formatLocal(date, dateTimeFormatValue)
  return formatStoredDate(date, display === 'month' ? monthFormatValue : dateFormatValue)
}
