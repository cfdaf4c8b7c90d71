/** Encodes objects as the query of a URL, or as the fields of a form. */

export type QueryValue =
  string | number | boolean | null | undefined | readonly QueryValue[] | { [key: string]: QueryValue }
export type Query = Record<string, QueryValue>

/**
 * Returns the text `name=value&name=value`. A list becomes one pair for each element: `id[]=3&id[]=5`, with
 * encoded brackets. A missing value becomes an empty value: `name=`.
 */
export function encodeQuery(query: Query): string {
  return Object.entries(query)
    .flatMap(([name, value]) => encodePairs(name, value))
    .join('&')
}

function encodePairs(name: string, value: QueryValue): string[] {
  if (Array.isArray(value)) {
    return value.flatMap((item, index) => encodePairs(isRecord(item) ? `${name}[${index}]` : `${name}[]`, item))
  }
  if (isRecord(value)) return Object.entries(value).flatMap(([key, field]) => encodePairs(`${name}[${key}]`, field))
  return [`${percentEncode(name)}=${percentEncode(String(value ?? ''))}`]
}

/**
 * Like `encodeURIComponent`, but doesn't throw an error if the text contains half of an emoji, for example because the
 * text was cut off there. The half is replaced by U+FFFD.
 */
export function percentEncode(text: string): string {
  return encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD'))
}

function isRecord(value: QueryValue): value is { [key: string]: QueryValue } {
  return typeof value === 'object' && value !== null
}
