/** Formats durations as text. */

/**
 * Formats milliseconds as hours and minutes, such as "01:30" or "100:00", rounded to the minute. A missing value counts
 * as 0 or, if `returnsNullIfMissing` is true, returns null.
 */
export function formatTimeLength(
  duration: number | string | null | undefined,
  returnsNullIfMissing?: boolean,
): string | null {
  const isMissing = duration == null || duration === ''
  if (isMissing && returnsNullIfMissing === true) return null
  const milliseconds = isMissing ? 0 : Number(duration)
  if (!Number.isFinite(milliseconds)) {
    console.error(`could not parse time: ${duration}`)
    return '00:00'
  }
  const totalSeconds = Math.floor(Math.abs(milliseconds) / 1000)
  const totalMinutes = Math.round(totalSeconds / 60)
  const hours = Math.floor(totalMinutes / 60)
  const sign = milliseconds < 0 ? '-' : ''
  return `${sign}${twoDigits(hours)}:${twoDigits(totalMinutes % 60)}`
}

/** Formats seconds as "01:02:05". Whole days are left out: 24 hours become "00:00:00". */
export function secondsToTimeString(numSeconds: number): string {
  return [(numSeconds / 3600) % 24, (numSeconds / 60) % 60, numSeconds % 60].map(twoDigits).join(':')
}

/** Formats milliseconds as "1h30m", "1h" or "30m". Whole days are left out: 25 hours become "1h". */
export function lengthHoursAndMinutesOutputFromMillis(millis: number): string {
  const [hours, minutes] = secondsToTimeString(millis / 1000)
    .split(':')
    .map(Number)
  const hoursText = hours ? `${hours}h` : ''
  const minutesText = minutes ? `${minutes}m` : ''
  return hoursText + minutesText
}

function twoDigits(number: number): string {
  return String(Math.floor(number)).padStart(2, '0')
}
