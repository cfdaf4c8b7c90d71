/** An entity's id. It is a number, or the same number as a string if it comes from markup or an address. */
export type Id = number | string

/** Whether two ids are the same: 7 and "7" are. 0 is a valid id. A missing id equals only another missing one. */
export function sameId(a: Id | null | undefined, b: Id | null | undefined): boolean {
  if (a == null || b == null) return a == null && b == null
  return String(a) === String(b)
}
