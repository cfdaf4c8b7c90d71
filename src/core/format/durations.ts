/** Lengths of time as text. */

/**
 * Milliseconds as hours and minutes, "01:30", rounded to the minute; the hours go on after 24. A missing value counts
 * as 0, or gives null when `enableNullReturnValue` is true.
 */
export function formatTimeLength(
  val: number | string | null | undefined,
  enableNullReturnValue?: boolean,
): string | null {
  const isMissing = val == null || val === ''
  if (isMissing && enableNullReturnValue === true) return null
  const length = isMissing ? 0 : Number(val)
  if (!Number.isFinite(length)) {
    console.error(`could not parse time: ${val}`)
    return '00:00'
  }
  const seconds = Math.floor(Math.abs(length) / 1000)
  const minutes = Math.floor((seconds + 30) / 60)
  return `${length < 0 ? '-' : ''}${twoDigits(minutes / 60)}:${twoDigits(minutes % 60)}`
}

/** "01:02:05"; the hours start again at 24. */
export function secondsToTimeString(numSeconds: number): string {
  return [(numSeconds / 3600) % 24, (numSeconds / 60) % 60, numSeconds % 60].map(twoDigits).join(':')
}

/** "1h30m", without what is 0; the hours start again at 24, and seconds don't count. */
export function lengthHoursAndMinutesOutputFromMillis(millis: number): string {
  const [hours, minutes] = secondsToTimeString(millis / 1000)
    .split(':')
    .map(Number)
  return `${hours ? `${hours}h` : ''}${minutes ? `${minutes}m` : ''}`
}

function twoDigits(number: number): string {
  return String(Math.floor(number)).padStart(2, '0')
}
