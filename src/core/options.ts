/** Handles the options that components and functions are called with. */

/** Merges options into their defaults, or into the options of an earlier call. Undefined options are ignored. */
export function mergeOptions<Defaults extends object, Options extends object>(
  defaults: Defaults,
  options: Options | null | undefined,
): Omit<Options, keyof Defaults> & Defaults {
  const definedOptions = Object.entries(options ?? {}).filter(([, value]) => value !== undefined)
  return Object.assign({}, defaults, Object.fromEntries(definedOptions)) as Omit<Options, keyof Defaults> & Defaults
}

/**
 * Removes the options that are null, as scripts often pass null for missing values. The options in `takesNull` stay,
 * and so does an argument that isn't a record of options.
 */
export function withoutNulls(options: unknown, takesNull: readonly string[]): unknown {
  const isRecord = options?.constructor === Object
  if (!isRecord) return options ?? undefined
  const remaining = Object.entries(options).filter(([name, value]) => value !== null || takesNull.includes(name))
  return Object.fromEntries(remaining)
}
