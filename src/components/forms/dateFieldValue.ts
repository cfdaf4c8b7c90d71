/** Formats timestamps as values of native date fields, and as texts that the user reads. */
import { formatLocal, formatUTC } from '../../core/format/dates.ts'
import { locale } from '../../core/locale.ts'

/** The types of native date fields: for a date, for a month, and for a date and time. */
export type DateDisplay = 'date' | 'month' | 'datetime-local'
/** A time in milliseconds since 1970, as a number or a string. */
export type Timestamp = number | string

const millisecondsPerDay = 86_400_000

/**
 * Formats a date that is stored on the server. Days, months and years that the user has picked are stored as midnight
 * in UTC. These dates are formatted in UTC, because in America's time zones, they would be on the day before. All other
 * dates are formatted in the device's time zone.
 */
export function formatStoredDate(date: Date, pattern: string): string {
  const isMidnightInUTC = date.getTime() % millisecondsPerDay === 0
  return isMidnightInUTC ? formatUTC(date, pattern) : formatLocal(date, pattern)
}

/** Returns the value for a date field of this type, or an empty string if the timestamp is missing or invalid. */
export function toDateFieldValue(timestamp: Timestamp | null, fieldType: string | null): string {
  const isMissing = timestamp === null || timestamp === ''
  const date = new Date(isMissing ? Number.NaN : Math.trunc(Number(timestamp)))
  if (Number.isNaN(date.getTime())) return ''
  const { dateFormatValue, monthFormatValue, dateTimeFormatValue } = locale.msgMobileCommon
  if (fieldType === 'datetime-local') return formatLocal(date, dateTimeFormatValue)
  return formatStoredDate(date, fieldType === 'month' ? monthFormatValue : dateFormatValue)
}
