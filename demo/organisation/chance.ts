/**
 * Chance that falls the same way at every start. Each purpose draws from a stream of its own, so that a change in one
 * place does not stir the rest of the organisation.
 */
export interface Chance {
  /** From `low` up to, but not including, `high`. */
  between(low: number, high: number): number
  /** A whole number from `low` to `high`, both included. */
  whole(low: number, high: number): number
  pick<T>(list: readonly T[]): T
  happens(probability: number): boolean
}

export function chance(purpose: string): Chance {
  let state = 2166136261
  for (const letter of purpose) state = Math.imul(state ^ letter.codePointAt(0)!, 16777619)

  function next() {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }

  return {
    between: (low, high) => low + next() * (high - low),
    whole: (low, high) => low + Math.floor(next() * (high - low + 1)),
    pick: list => list[Math.floor(next() * list.length)]!,
    happens: probability => next() < probability,
  }
}

export function shuffled<T>(list: readonly T[], luck: Chance): T[] {
  const places = list.map(item => ({ item, place: luck.between(0, 1) }))
  return places.sort((a, b) => a.place - b.place).map(({ item }) => item)
}
