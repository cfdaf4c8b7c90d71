/** The id of a record. It is a number, or the same number as a string if it comes from markup or a URL. */
export type Id = number | string

/** Whether two ids are the same, such as 7 and "7". 0 is a valid id. A missing id only equals another missing id. */
export function sameId(a: Id | null | undefined, b: Id | null | undefined): boolean {
  if (a == null || b == null) return a == null && b == null
  return String(a) === String(b)
}
