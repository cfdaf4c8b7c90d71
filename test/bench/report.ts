/** Compares the app with simple alternatives, such as plain elements, and prints the results. */

/** The measured values of all runs, by the names of the values. */
interface Comparison<Name extends string> {
  app: Record<Name, number>[]
  plain: Record<Name, number>[]
}

/** Measures the app and the alternative by turns, so that other work of the machine affects both equally. */
export async function compare<Name extends string>(
  runCount: number,
  measure: (kind: 'app' | 'plain') => Promise<Record<Name, number>>,
): Promise<Comparison<Name>> {
  const comparison: Comparison<Name> = { app: [], plain: [] }
  for (let run = 0; run < runCount; run++) {
    comparison.app.push(await measure('app'))
    comparison.plain.push(await measure('plain'))
  }
  return comparison
}

/** Prints the median of one value for the app, and then in brackets for the alternative. */
export function printComparison<Name extends string>(
  label: string,
  name: Name,
  { app, plain }: Comparison<Name>,
  unit = ' ms',
): void {
  const format = (value: number) => `${value.toFixed(0).padStart(5)}${unit}`
  console.log(`  ${label.padEnd(42)}${format(medianOf(app, name))}  (${format(medianOf(plain, name))})`)
}

export function printValue(label: string, value: number, unit: string, note = ''): void {
  console.log(`  ${label.padEnd(42)}${value.toFixed(0).padStart(5)} ${unit}  ${note}`.trimEnd())
}

export function medianOf<Name extends string>(runs: readonly Record<Name, number>[], name: Name): number {
  const sortedValues = runs.map(run => run[name]).sort((a, b) => a - b)
  return sortedValues[Math.floor(sortedValues.length / 2)]!
}
