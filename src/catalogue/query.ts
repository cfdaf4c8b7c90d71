/** How records of query values are written into an address or a form. */
export type QueryValue =
  string | number | boolean | null | undefined | readonly QueryValue[] | { [key: string]: QueryValue }
export type Query = Record<string, QueryValue>

/** A list gives one pair for each element, `id[]=3&id[]=5`; an absent value gives its name alone, `name=`. */
export function encodeQuery(query: Query): string {
  return Object.entries(query)
    .flatMap(([name, value]) => pairsOf(name, value))
    .join('&')
}

function pairsOf(name: string, value: QueryValue): string[] {
  if (Array.isArray(value)) {
    return value.flatMap((item, index) => pairsOf(isNested(item) ? `${name}[${index}]` : `${name}[]`, item))
  }
  if (isNested(value)) return Object.entries(value).flatMap(([key, inner]) => pairsOf(`${name}[${key}]`, inner))
  return [`${percentEncode(name)}=${percentEncode(String(value ?? ''))}`]
}

/** Half an emoji, as a cut text ends with, has no encoding of its own: it goes out as the sign for an unknown character. */
export function percentEncode(text: string): string {
  return encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD'))
}

function isNested(value: QueryValue): value is { [key: string]: QueryValue } {
  return typeof value === 'object' && value !== null
}
