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
 * Removes the options that are null, because scripts often pass null for missing values. Options that are listed in
 * `nullableOptions` stay. An argument that isn't a plain object is returned unchanged, except that null
 * becomes undefined.
 */
export function withoutNulls(options: unknown, nullableOptions: readonly string[]): unknown {
  const isRecord = options?.constructor === Object
  if (!isRecord) return options ?? undefined
  const remaining = Object.entries(options).filter(([name, value]) => value !== null || nullableOptions.includes(name))
  return Object.fromEntries(remaining)
}
