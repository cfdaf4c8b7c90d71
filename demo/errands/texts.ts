/** Texts in several languages: a record by language codes, written as JSON where one text would stand. */
import type { Call } from '../http/call.ts'

export const bothLanguages = (en: string, sv: string) => JSON.stringify({ en, sv })

/** Whether the caller knows such texts, as frameworks do since 2.4. The workbench names its own in its address. */
export const readsLanguages = ({ headers }: Call) => !/[?&]framework=(1\.|2\.[0-3]\b)/.test(headers.referer ?? '')

/** One of them in an answer, also within JSON that is a text itself: each layer escapes the quotes once more. */
const inAnswer = /\{(\\+")en\1:\1(.*?)\1,\1sv\1:\1.*?\1\}/g

/** The same answer for a caller who doesn't. */
export function inEnglish(answer: unknown): unknown {
  return JSON.parse(JSON.stringify(answer ?? null).replace(inAnswer, '$2'))
}
