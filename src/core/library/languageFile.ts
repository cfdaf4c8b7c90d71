/** Switches the language in frameworks 1.18 to 1.22. Since 1.23, `loadLocale` is enough. */
import { loadLocale, locale, msgMobileCommonAll } from '../locale.ts'

/**
 * Switches to the texts of `locale.languageCode`. No file is loaded: the texts are already in the page, and the path
 * only appears in the console. The language code can come from the page's address, which must not decide what script
 * runs.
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
