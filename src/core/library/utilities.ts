/** List functions for organisations' scripts. */

/** Returns each value once, in the order of the first occurrences. 3 and "3" are different values. */
export function uniqueArray<Value>(array: readonly Value[]): Value[] {
  return [...new Set(array)]
}

/**
 * Whether two lists have the same values. 1 and "1" are the same. With `sortsLists`, the order doesn't matter, and both
 * lists are sorted alphabetically: 10 comes before 9.
 */
export function areListsEqual(a: unknown[], b: unknown[] | null | undefined, sortsLists = false): boolean {
  if (a.length !== b?.length) return false
  if (sortsLists) {
    a.sort()
    b.sort()
  }
  return a.every((valueA, index) => {
    const valueB = b[index]
    if (Array.isArray(valueA) && Array.isArray(valueB)) return areListsEqual(valueA, valueB)
    // biome-ignore lint/suspicious/noDoubleEquals: ids from markup are strings
    return valueA == valueB
  })
}
