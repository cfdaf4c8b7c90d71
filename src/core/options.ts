/**
 * Lays a component's options over their defaults, or over the former ones when it is set up again. What is given as undefined
 * stays as it was; null counts as given.
 */
export function mergeOptions<Defaults extends object, Options extends object>(
  defaults: Defaults,
  options: Options | null | undefined,
): Omit<Options, keyof Defaults> & Defaults {
  const given = Object.entries(options ?? {}).filter(([, value]) => value !== undefined)
  return Object.assign({}, defaults, Object.fromEntries(given)) as Omit<Options, keyof Defaults> & Defaults
}

/**
 * Scripts give null for what they don't have, in place of the options or of a single one. It is as if that weren't there,
 * unless null says something in that option. What is no record of options stays as it is.
 */
export function withoutNulls(given: unknown, takesNull: readonly string[]): unknown {
  if (given?.constructor !== Object) return given ?? undefined
  return Object.fromEntries(Object.entries(given).filter(([name, value]) => value !== null || takesNull.includes(name)))
}
