/**
 * Texts in several languages. The server sends them as JSON, such as `{"en":"Sum","sv":"Summa"}`, in place of a text.
 */

import type { RouteRequest } from '../http/request.ts'

export const bilingualText = (english: string, swedish: string) => JSON.stringify({ en: english, sv: swedish })

/**
 * Whether the client can read texts in two languages. Frameworks before 2.4 can't. Requests from the workbench have its
 * URL as their referrer, and that URL contains the framework version.
 */
export function canReadBilingualTexts({ headers }: RouteRequest): boolean {
  const hasOldFramework = /[?&]framework=(1\.|2\.[0-3]\b)/.test(headers.referer ?? '')
  return !hasOldFramework
}

/**
 * Finds texts in two languages within a JSON response. Their quotes are escaped, and more than once if the text is part
 * of another JSON text. The first group is an escaped quote, and the second group is the English text.
 */
const bilingualTextPattern = /\{(\\+")en\1:\1(.*?)\1,\1sv\1:\1.*?\1\}/g

/** Returns the response with only the English texts. */
export function translateToEnglish(response: unknown): unknown {
  const json = JSON.stringify(response ?? null)
  return JSON.parse(json.replace(bilingualTextPattern, '$2'))
}
