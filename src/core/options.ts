/**
 * Lays a component's options over their defaults, or over the former ones when it is set up again. What is given as undefined
 * stays as it was; null counts as given.
 */
export function overDefaults<Defaults extends object, Options extends object>(
  defaults: Defaults,
  options: Options | null | undefined,
): Omit<Options, keyof Defaults> & Defaults {
  const given = Object.entries(options ?? {}).filter(([, value]) => value !== undefined)
  return Object.assign({}, defaults, Object.fromEntries(given)) as Omit<Options, keyof Defaults> & Defaults
}
