/** Formats timestamps for the browser's date fields and for the screen. */
import { formatLocal, formatUTC } from '../../core/format/dates.ts'
import { locale } from '../../core/locale.ts'

/** The types of the browser's date fields: for a day, a month, or a day with its time. */
export type DateDisplay = 'date' | 'month' | 'datetime-local'
/** Milliseconds since 1970, as a number or a text. */
export type Timestamp = number | string

const millisecondsPerDay = 86_400_000

/**
 * Formats a date. If the user has picked a day, month or year, it is stored as midnight in UTC. In America, that is
 * still the day before, so such dates are formatted in UTC, and all others in the device's time zone.
 */
export function formatStoredDate(date: Date, pattern: string): string {
  const isMidnightInUTC = date.getTime() % millisecondsPerDay === 0
  return isMidnightInUTC ? formatUTC(date, pattern) : formatLocal(date, pattern)
}

/** Returns the text that a date field of the type takes as its value: empty if the timestamp is missing or invalid. */
export function toDateFieldValue(timestamp: Timestamp | null, fieldType: string | null): string {
  const isMissing = timestamp === null || timestamp === ''
  const date = new Date(isMissing ? Number.NaN : Math.trunc(Number(timestamp)))
  if (Number.isNaN(date.getTime())) return ''
  const { dateFormatValue, monthFormatValue, dateTimeFormatValue } = locale.msgMobileCommon
  if (fieldType === 'datetime-local') return formatLocal(date, dateTimeFormatValue)
  return formatStoredDate(date, fieldType === 'month' ? monthFormatValue : dateFormatValue)
}
