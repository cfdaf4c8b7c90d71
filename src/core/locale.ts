/**
 * The texts and formats in the user's language: the framework's in `locale.msgMobileCommon`, the app's in
 * `locale.messages`. Texts that haven't been translated are in English.
 *
 * A page supports Swedish if it imports `core/messages/sv.ts` and `app/messages/sv.ts`. These files register their
 * texts here. Read a text only when you need it, because scripts can change the language at any time.
 */
import { framework } from './framework.ts'
import { english, type FrameworkTexts } from './messages/en.ts'
import { languageIndependentPatterns, valueFormats } from './messages/patterns.ts'

/** The app's texts. `app/messages/en.ts` declares their keys. */
// biome-ignore lint/suspicious/noEmptyInterface: the core doesn't know the app's texts
export interface AppMessages {}

/** A translation of an English table. Texts that haven't been translated are missing. */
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

/**
 * Switches all texts to a language, by default to `locale.languageCode`. If it is unknown, the texts are in English.
 */
export function loadLocale(code?: string): void {
  loadAppTexts(code)
  const languageCode = code || locale.languageCode
  locale.frameworkLanguage = Object.hasOwn(msgMobileCommonAll, languageCode) ? languageCode : 'en'
  locale.msgMobileCommon = frameworkTable(languageCode)
}

/**
 * Switches the app's texts. Of the framework's texts, only those for screen readers are switched, because some
 * generations of the app always show the others in English.
 */
export function loadAppTexts(code?: string): void {
  const languageCode = code || locale.languageCode
  locale.messages = tableOf(messagesAll, languageCode)
  locale.msgMobileCommon.screenReader = tableOf(msgMobileCommonAll, languageCode).screenReader
}

/** Replaces the framework's current texts with those in a script's table. All other texts stay the same. */
export function replaceFrameworkTable(table: object): void {
  locale.msgMobileCommon = mergeTables(locale.msgMobileCommon, table) as typeof locale.msgMobileCommon
}

function frameworkTable(languageCode: string) {
  const texts = tableOf<FrameworkTexts & { monthsArray?: string[] }>(msgMobileCommonAll, languageCode)
  const monthsArray = mergeTables(Object.values(texts.months), texts.monthsArray) as string[]
  return { ...languageIndependentPatterns(framework), ...texts, monthsArray, ...valueFormats }
}

/**
 * Returns the texts of a language, or English texts if the language is unknown. `languageCode` can come from the page's
 * URL, so it may be any text, such as "constructor".
 */
function tableOf<Table>(registry: Registry<Table>, languageCode: string): Table {
  const translation = Object.hasOwn(registry, languageCode) ? registry[languageCode] : undefined
  return mergeTables(registry.en, translation) as Table
}

/** Returns a copy of `base` with the texts of `override`. In lists, texts at the same index are replaced. */
function mergeTables(base: unknown, override: unknown): unknown {
  const table = override ?? base
  if (Array.isArray(table)) return mergeLists(Array.isArray(base) ? base : [], table)
  if (isRecord(table)) return mergeRecords(isRecord(base) ? base : {}, table)
  return table
}

function mergeLists(base: unknown[], override: unknown[]): unknown[] {
  const length = Math.max(base.length, override.length)
  return Array.from({ length }, (_, index) => mergeTables(base[index], override[index]))
}

function mergeRecords(base: Record<string, unknown>, override: Record<string, unknown>): Record<string, unknown> {
  const names = Object.keys({ ...base, ...override })
  return Object.fromEntries(names.map(name => [name, mergeTables(base[name], override[name])]))
}

function isRecord(table: unknown): table is Record<string, unknown> {
  return typeof table === 'object' && table !== null && !Array.isArray(table)
}
