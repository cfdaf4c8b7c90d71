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
  msgMobileCommon: frameworkTable('en'),
  messages: messagesAll.en,
}

/**
 * Makes a language active; one without tables shows in English. The framework's texts can stay in another language than
 * the app's: some generations have them in English only.
 */
export function loadLocale(code?: string, frameworkCode?: string): void {
  const appCode = code || locale.languageCode
  locale.messages = tableOf(messagesAll, appCode)
  locale.msgMobileCommon = frameworkTable(frameworkCode || appCode)
}

function frameworkTable(code: string) {
  const texts = tableOf(msgMobileCommonAll, code)
  return { ...patterns(framework), ...texts, monthsArray: Object.values(texts.months), ...valueFormats }
}

/** The code can come from the page's address, so only own keys count. */
function tableOf<Table>(registry: Registry<Table>, code: string): Table {
  const translation = Object.hasOwn(registry, code) ? registry[code] : undefined
  return layOver(registry.en as Texts, (translation ?? {}) as Texts) as Table
}

type Texts = { readonly [key: string]: string | Texts }

/** A copy of the English table with the language's texts in it. Keys that English lacks don't count. */
function layOver(english: Texts, translation: Texts): Texts {
  const entries = Object.entries(english).map(([key, text]) => {
    const translated = Object.hasOwn(translation, key) ? translation[key] : undefined
    if (typeof text === 'string') return [key, translated ?? text]
    return [key, layOver(text, (translated ?? {}) as Texts)]
  })
  return Object.fromEntries(entries)
}
