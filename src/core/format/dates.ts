/**
 * Dates by pattern: "yyyy" is the year, "MM" the month, "dd" the day, "HH" the hour from 00 to 23, "mm" the minute;
 * anything else stands for itself. The patterns for instants in UTC write "YYYY" and "DD".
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
  return pattern.replace(/yyyy|YYYY|MM|dd|DD|HH|mm/g, letters => String(fields[letters]).padStart(letters.length, '0'))
}

export function formatLocal(date: Date, pattern: string): string {
  const asIfUTC = new Date(date.getTime() - date.getTimezoneOffset() * 60_000)
  return formatUTC(asIfUTC, pattern)
}
