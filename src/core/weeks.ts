/** Calculates week numbers as in ISO 8601: weeks begin on Monday, and belong to the year of their Thursday. */

const millisecondsPerWeek = 7 * 24 * 60 * 60 * 1000

/** Returns the week's number and its year, which may differ from the date's year around New Year. */
export function getWeekNumberOfDate(date: Date): [year: number, weekNumber: number] {
  const weekday = date.getDay() || 7
  // UTC has no daylight saving time, so all weeks have the same length.
  const thursday = new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate() + 4 - weekday))
  const year = thursday.getUTCFullYear()
  const startOfYear = Date.UTC(year, 0, 1)
  return [year, Math.floor((thursday.getTime() - startOfYear) / millisecondsPerWeek) + 1]
}

export function getNumberOfWeeksInYear(year: number): number {
  const [, weekNumber] = getWeekNumberOfDate(new Date(year, 11, 31))
  const isInNextYear = weekNumber === 1
  return isInNextYear ? 52 : weekNumber
}

/** Returns text such as "2025-7", or null if the year or the week is missing. */
export function formatWeek(week?: { year?: number | null; weekNumber?: number | null } | null): string | null {
  if (week?.year == null || week.weekNumber == null) return null
  return `${week.year}-${week.weekNumber}`
}
