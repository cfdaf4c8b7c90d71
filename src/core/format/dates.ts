/**
 * Formats dates by patterns: "yyyy" or "YYYY" is the year, "MM" the month, "dd" or "DD" the day, "HH" the hour from 00
 * to 23 and "mm" the minute. All other characters are copied.
 */

export function formatUTC(date: Date, pattern: string): string {
  const year = date.getUTCFullYear()
  const day = date.getUTCDate()
  const fields: Record<string, number> = {
    yyyy: year,
    YYYY: year,
    MM: date.getUTCMonth() + 1,
    dd: day,
    DD: day,
    HH: date.getUTCHours(),
    mm: date.getUTCMinutes(),
  }
  return pattern.replace(/yyyy|YYYY|MM|dd|DD|HH|mm/g, field => String(fields[field]).padStart(field.length, '0'))
}

/** Formats a date in the device's time zone. */
export function formatLocal(date: Date, pattern: string): string {
  const withLocalTimeAsUTC = new Date(date.getTime() - date.getTimezoneOffset() * 60_000)
  return formatUTC(withLocalTimeAsUTC, pattern)
}
