/**
 * Contains the function `$.readLanguageFile`, with which scripts switch the language in frameworks 1.18 to 1.22. Since
 * 1.23, they call `$.loadLocale` instead.
 */
import { loadLocale, locale, msgMobileCommonAll } from '../locale.ts'

/**
 * Switches to the texts of `locale.languageCode`, which are already in the page. No file is read, because the language
 * code can come from the page's URL, which must not decide what script runs. The path only appears in the console.
 */
export function switchLanguage(folder: string, fileName: string): void {
  const { languageCode } = locale
  const pathForConsole = `${folder}/${fileName}_${languageCode}.js`
  const isKnownLanguage = Object.hasOwn(msgMobileCommonAll, languageCode)
  if (fileName !== 'messages' || !isKnownLanguage) {
    console.error(`Could not load language file: ${pathForConsole}`)
    return
  }
  loadLocale(languageCode)
  console.info(`Loaded language file: ${pathForConsole}`)
}
