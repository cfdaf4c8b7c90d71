/** Small helpers for lists. */

/** Each value once, in the order of first occurrence: 3 and "3" are two values. */
export function uniqueArray<Value>(array: readonly Value[]): Value[] {
  return [...new Set(array)]
}

/**
 * Whether two lists hold the same values, 1 and "1" being the same. With `sort` their order doesn't matter, and both
 * lists stay sorted, as text: 10 comes before 9.
 */
export function compare(a: unknown[], b: unknown[] | null | undefined, sort = false): boolean {
  if (a.length !== b?.length) return false
  if (sort) {
    a.sort()
    b.sort()
  }
  return a.every((value, index) => {
    const other = b[index]
    // biome-ignore lint/suspicious/noDoubleEquals: ids from markup are texts
    return Array.isArray(value) && Array.isArray(other) ? compare(value, other) : value == other
  })
}
