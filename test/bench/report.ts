/** Prints a line of the report: the median of our times, and that of the plain way beside it. */
export function printTimes<Name extends string>(
  text: string,
  name: Name,
  ours: Record<Name, number>[],
  plain: Record<Name, number>[],
  unit = ' ms',
): void {
  const median = (times: Record<Name, number>[]) => medianOf(times, name).toFixed(0).padStart(5)
  console.log(`  ${text.padEnd(42)}${median(ours)}${unit}  (${median(plain)}${unit})`)
}

export function medianOf<Name extends string>(times: readonly Record<Name, number>[], name: Name): number {
  const sorted = times.map(time => time[name]).sort((a, b) => a - b)
  return sorted[Math.floor(sorted.length / 2)]!
}
