/** Lays a component's options over their defaults. What is given as undefined keeps its default; null counts as given. */
export function overDefaults<Defaults extends object, Options extends object>(
  defaults: Defaults,
  options: Options | null | undefined,
): Omit<Options, keyof Defaults> & Defaults {
  const given = Object.entries(options ?? {}).filter(([, value]) => value !== undefined)
  return Object.assign({}, defaults, Object.fromEntries(given)) as Omit<Options, keyof Defaults> & Defaults
}
