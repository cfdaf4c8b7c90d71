/**
 * The texts and patterns of the language in which the user sees the app: the framework's in `locale.msgMobileCommon`,
 * the app's in `locale.messages`. English is the base; another language is laid over it, and may lack texts.
 *
 * A page offers a language by importing its tables (`core/messages/sv.ts`, `app/messages/sv.ts`), which register
 * themselves. Readers take each text at the moment they need it, so that a change of language applies from then on.
 */
import { framework } from './framework.ts'
import { english, type FrameworkTexts } from './messages/en.ts'
import { patterns, valueFormats } from './messages/patterns.ts'

/** The app's texts. The app's English table adds its keys. */
// biome-ignore lint/suspicious/noEmptyInterface: the core knows nothing of the app's texts
export interface AppMessages {}

/** A language's table: the keys of the English one, or fewer. */
export type Translation<Table> = {
  readonly [Key in keyof Table]?: Table[Key] extends string ? string : Translation<Table[Key]>
}

type Registry<Table> = Record<string, Translation<Table>> & { en: Table }

export const msgMobileCommonAll: Registry<FrameworkTexts> = { en: english(framework) }
export const messagesAll: Registry<AppMessages> = { en: {} as AppMessages }

export const locale = {
  /** The user's language, chosen once at start. */
  languageCode: 'en',
  /** The language of `msgMobileCommon`: English if the framework has no texts in the user's language. */
  frameworkLanguage: 'en',
  msgMobileCommon: frameworkTable('en'),
  messages: messagesAll.en,
}

/** Makes a language active; one without tables shows in English. */
export function loadLocale(code?: string): void {
  loadMessages(code)
  const language = code || locale.languageCode
  locale.frameworkLanguage = Object.hasOwn(msgMobileCommonAll, language) ? language : 'en'
  locale.msgMobileCommon = frameworkTable(language)
}

/**
 * The same for the app's texts alone: some generations show the framework's in English only. What is heard and not seen
 * is in the app's language there too.
 */
export function loadMessages(code?: string): void {
  const language = code || locale.languageCode
  locale.messages = tableOf(messagesAll, language)
  locale.msgMobileCommon.screenReader = tableOf(msgMobileCommonAll, language).screenReader
}

/** Puts a script's own table in place of the framework's. A text that it lacks stays as it was. */
export function replaceFrameworkTable(table: object): void {
  locale.msgMobileCommon = layOver(locale.msgMobileCommon, table) as typeof locale.msgMobileCommon
}

function frameworkTable(code: string) {
  const texts = tableOf<FrameworkTexts & { monthsArray?: string[] }>(msgMobileCommonAll, code)
  const monthsArray = layOver(Object.values(texts.months), texts.monthsArray) as string[]
  return { ...patterns(framework), ...texts, monthsArray, ...valueFormats }
}

/** The code can come from the page's address, so only own keys count. */
function tableOf<Table>(registry: Registry<Table>, code: string): Table {
  return layOver(registry.en, Object.hasOwn(registry, code) ? registry[code] : undefined) as Table
}

/** A copy of a table with another one's texts in it: lists by their places, and records by their keys. */
function layOver(base: unknown, over: unknown): unknown {
  const kind = over ?? base
  if (typeof kind !== 'object' || kind === null) return kind
  const isList = Array.isArray(kind)
  const entriesOf = (value: unknown) =>
    new Map(typeof value === 'object' && value && Array.isArray(value) === isList ? Object.entries(value) : [])
  const [lower, upper] = [entriesOf(base), entriesOf(over)]
  const keys = [...new Set([...lower.keys(), ...upper.keys()])]
  const merged = keys.map(key => [key, layOver(lower.get(key), upper.get(key))] as const)
  return isList ? merged.map(([, text]) => text) : Object.fromEntries(merged)
}
