/** Returns the list itself, or a list with the single value. Scripts can pass a single id or several, for example. */
export function toList<Value>(values: Value | readonly Value[]): readonly Value[] {
  return Array.isArray(values) ? values : [values as Value]
}
