/** Returns a list as it is, and a single value as a list of one. Scripts may pass either, for example as ids. */
export function toList<Value>(values: Value | readonly Value[]): readonly Value[] {
  return Array.isArray(values) ? values : [values as Value]
}
