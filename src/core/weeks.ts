/** Weeks as ISO 8601 counts them: from Monday to Sunday, each in the year in which its Thursday falls. */

const week = 7 * 24 * 60 * 60 * 1000

/** The week's year, which can differ from the date's own around New Year, and its number. */
export function getWeekNumberOfDate(date: Date): [year: number, weekNumber: number] {
  const weekday = date.getDay() || 7
  // Counted in UTC, where every day has 24 hours.
  const thursday = new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate() + 4 - weekday))
  const year = thursday.getUTCFullYear()
  return [year, Math.floor((thursday.getTime() - Date.UTC(year, 0, 1)) / week) + 1]
}

export function getNumberOfWeeksInYear(year: number): number {
  const [, weekNumber] = getWeekNumberOfDate(new Date(year, 11, 31))
  return weekNumber === 1 ? 52 : weekNumber
}

/** "2025-7", or null when the year or the week is missing. */
export function formatWeek(val?: { year?: number | null; weekNumber?: number | null } | null): string | null {
  if (val?.year == null || val.weekNumber == null) return null
  return `${val.year}-${val.weekNumber}`
}
