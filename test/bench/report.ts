/** Prints a line of the report: the median of our times, and that of the plain way beside it. */
export function printTimes<Name extends string>(
  text: string,
  name: Name,
  ours: Record<Name, number>[],
  plain: Record<Name, number>[],
): void {
  const median = (times: Record<Name, number>[]) => {
    const sorted = times.map(time => time[name]).sort((a, b) => a - b)
    return sorted[Math.floor(sorted.length / 2)]!.toFixed(0).padStart(5)
  }
  console.log(`  ${text.padEnd(42)}${median(ours)} ms  (${median(plain)} ms)`)
}
