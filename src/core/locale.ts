/**
 * The texts and formats in the user's language: the framework's in `locale.msgMobileCommon`, the app's in
 * `locale.messages`. Texts that a language lacks are in English.
 *
 * A page supports a language if it imports its texts (`core/messages/sv.ts`, `app/messages/sv.ts`), which register
 * themselves. Read each text when you need it, not in advance, because scripts can change the language at any time.
 */
import { framework } from './framework.ts'
import { english, type FrameworkTexts } from './messages/en.ts'
import { patterns, valueFormats } from './messages/patterns.ts'

/** The app's texts. The file with the English ones declares the keys. */
// biome-ignore lint/suspicious/noEmptyInterface: the core doesn't know the app's texts
export interface AppMessages {}

/** The texts of another language: those of the English table, or fewer. */
export type Translation<Table> = {
  readonly [Key in keyof Table]?: Table[Key] extends string ? string : Translation<Table[Key]>
}

type Registry<Table> = Record<string, Translation<Table>> & { en: Table }

export const msgMobileCommonAll: Registry<FrameworkTexts> = { en: english(framework) }
export const messagesAll: Registry<AppMessages> = { en: {} as AppMessages }

export const locale = {
  /** The user's language, which the app sets when it starts. */
  languageCode: 'en',
  /** The language of `msgMobileCommon`: English if the framework has no texts in the user's language. */
  frameworkLanguage: 'en',
  msgMobileCommon: frameworkTable('en'),
  messages: messagesAll.en,
}

/** Switches all texts to a language, by default to `locale.languageCode`. Unknown languages become English. */
export function loadLocale(code?: string): void {
  loadMessages(code)
  const languageCode = code || locale.languageCode
  locale.frameworkLanguage = Object.hasOwn(msgMobileCommonAll, languageCode) ? languageCode : 'en'
  locale.msgMobileCommon = frameworkTable(languageCode)
}

/**
 * Switches only the app's texts, and the framework's texts for screen readers. Some generations of the app show the
 * framework's other texts always in English.
 */
export function loadMessages(code?: string): void {
  const languageCode = code || locale.languageCode
  locale.messages = tableOf(messagesAll, languageCode)
  locale.msgMobileCommon.screenReader = tableOf(msgMobileCommonAll, languageCode).screenReader
}

/** Replaces the framework's current texts with a script's table. Texts that the table lacks stay the same. */
export function replaceFrameworkTable(table: object): void {
  locale.msgMobileCommon = mergeTables(locale.msgMobileCommon, table) as typeof locale.msgMobileCommon
}

function frameworkTable(languageCode: string) {
  const texts = tableOf<FrameworkTexts & { monthsArray?: string[] }>(msgMobileCommonAll, languageCode)
  const monthsArray = mergeTables(Object.values(texts.months), texts.monthsArray) as string[]
  return { ...patterns(framework), ...texts, monthsArray, ...valueFormats }
}

/** The language code can come from the page's address, so it may be "constructor" or any other text. */
function tableOf<Table>(registry: Registry<Table>, languageCode: string): Table {
  const translation = Object.hasOwn(registry, languageCode) ? registry[languageCode] : undefined
  return mergeTables(registry.en, translation) as Table
}

/** Returns a copy of `base` with the texts of `override`. In lists, texts at the same index are replaced. */
function mergeTables(base: unknown, override: unknown): unknown {
  const value = override ?? base
  if (typeof value !== 'object' || value === null) return value
  const isList = Array.isArray(value)
  const baseTexts = entriesOf(base, isList)
  const newTexts = entriesOf(override, isList)
  const keys = new Set([...baseTexts.keys(), ...newTexts.keys()])
  const merged = [...keys].map(key => [key, mergeTables(baseTexts.get(key), newTexts.get(key))] as const)
  return isList ? merged.map(([, text]) => text) : Object.fromEntries(merged)
}

/** Returns the entries of a list or a record. A table of the other kind has none. */
function entriesOf(table: unknown, isList: boolean): Map<string, unknown> {
  const isExpectedKind = typeof table === 'object' && table !== null && Array.isArray(table) === isList
  return new Map(isExpectedKind ? Object.entries(table) : [])
}
