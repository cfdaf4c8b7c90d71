/** Random numbers that are the same at every start, so that the generated data is always the same. */

export interface Random {
  /** Returns a number from `min` up to, but not including, `max`. */
  number(min: number, max: number): number
  /** Returns a whole number from `min` to `max`, both included. */
  integer(min: number, max: number): number
  pick<Item>(list: readonly Item[]): Item
  /** Returns true with this probability. */
  boolean(probability: number): boolean
}

/**
 * Creates a sequence of random numbers for one purpose. Each purpose has its own sequence, so that a change in one
 * place doesn't change the data of the rest of the organisation.
 */
export function createRandom(purpose: string): Random {
  const next = createGenerator(hashText(purpose))
  return {
    number: (min, max) => min + next() * (max - min),
    integer: (min, max) => min + Math.floor(next() * (max - min + 1)),
    pick: list => list[Math.floor(next() * list.length)]!,
    boolean: probability => next() < probability,
  }
}

/** Returns the 32-bit FNV-1a hash of the text. */
function hashText(text: string): number {
  let hash = 2166136261
  for (const character of text) hash = Math.imul(hash ^ character.codePointAt(0)!, 16777619)
  return hash
}

/** Creates a function that returns the next number from 0 to 1 of the generator "mulberry32". */
function createGenerator(seed: number): () => number {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** Returns the items in random order. The list itself stays as it is. */
export function shuffle<Item>(list: readonly Item[], random: Random): Item[] {
  const itemsWithKeys = list.map(item => ({ item, sortKey: random.number(0, 1) }))
  return itemsWithKeys.sort((a, b) => a.sortKey - b.sortKey).map(({ item }) => item)
}
