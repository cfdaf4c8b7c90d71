/** How frameworks 1.18 to 1.22 change the language. From 1.23 on `loadLocale` does it alone. */
import { loadLocale, locale, msgMobileCommonAll } from '../locale.ts'

/**
 * Makes the texts of the current language active. They are part of the page, so nothing is fetched, and the path only
 * names them in the console: its language code can come from the page's address, which must not choose what runs.
 */
export function readLanguageFile(filePath: string, fileName: string): void {
  const path = `${filePath}/${fileName}_${locale.languageCode}.js`
  if (fileName !== 'messages' || !Object.hasOwn(msgMobileCommonAll, locale.languageCode)) {
    console.error(`Could not load language file: ${path}`)
    return
  }
  loadLocale()
  console.info(`Loaded language file: ${path}`)
}
