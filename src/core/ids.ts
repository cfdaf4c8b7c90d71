/** An entity's id: a number, or the same number as text where it comes from markup or an address. */
export type Id = number | string

/** 7 and "7" are the same id, 0 is one, and absent is not: absent equals only absent. */
export function sameId(a: Id | null | undefined, b: Id | null | undefined): boolean {
  if (a == null || b == null) return a == null && b == null
  return String(a) === String(b)
}
