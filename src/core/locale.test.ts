import { afterEach, expect, test, vi } from 'vitest'
import { formatDecimal } from './format/values.ts'
import { frameworkOf } from './framework.ts'
import { switchLanguage } from './library/languageFile.ts'
import { loadAppTexts, loadLocale, locale, msgMobileCommonAll, replaceFrameworkTable } from './locale.ts'
import './messages/fi.ts'
import { english } from './messages/en.ts'
import { norwegian } from './messages/no.ts'
import { languageIndependentPatterns } from './messages/patterns.ts'
import { swedish } from './messages/sv.ts'

afterEach(() => {
  locale.languageCode = 'en'
  loadLocale()
  delete msgMobileCommonAll['xx']
  vi.restoreAllMocks()
})

test('texts without a translation are in English, and switching back restores all English texts', () => {
  loadLocale('sv')
  expect(locale.msgMobileCommon).toMatchObject({ dateFormat: 'yyyy-MM-dd', input: { yes: 'Ja' } })
  expect(locale.msgMobileCommon.monthsArray[4]).toBe('Maj')
  expect(formatDecimal(1234.5)).toBe('1 234,50')

  locale.languageCode = 'no'
  loadLocale()
  const { errand, defs } = locale.msgMobileCommon
  expect([errand.takePhotoButtonLabel, errand.commentButtonLabel]).toEqual(['Ta bilde', 'Comments'])
  expect(defs.inspectionTags.INSPECTION_KITCHEN).toBe('Kitchen')

  loadLocale('en')
  expect(locale.msgMobileCommon).toMatchObject(english(frameworkOf('2.6')))
  expect(locale.msgMobileCommon.monthsArray[11]).toBe('December')
})

test("`loadAppTexts` changes the app's texts, and the framework's texts for screen readers", () => {
  loadAppTexts('sv')
  const { dateFormat, screenReader } = locale.msgMobileCommon
  expect([dateFormat, screenReader.back]).toEqual(['dd-MM-yyyy', 'Tillbaka'])
})

test.each(['de', '', '__proto__', 'constructor'])('the unknown language %j becomes English', code => {
  loadLocale(code)
  expect(locale.msgMobileCommon.dateFormat).toBe('dd-MM-yyyy')
})

test("a script can add a language with its own texts and formats, but can't change the fields' storage formats", () => {
  const table = {
    custom: { greeting: 'Hej', list: [1, 2] },
    areaFormat: '0',
    monthsArray: ['jan.'],
    months: { may: 'maj' },
  }
  msgMobileCommonAll['xx'] = { ...table, dateFormatValue: 'bad' } as object
  loadLocale('xx')
  expect(locale.msgMobileCommon).toMatchObject({
    custom: table.custom,
    areaFormat: '0',
    dateFormatValue: 'yyyy-MM-dd',
    months: { january: 'January', may: 'maj' },
  })
  expect(locale.msgMobileCommon.monthsArray.slice(0, 5)).toEqual(['jan.', 'February', 'March', 'April', 'maj'])
  loadLocale('en')
  expect(locale.msgMobileCommon).not.toHaveProperty('custom')
})

test("a table with which a script has replaced the framework's texts stays when the app's texts are loaded", () => {
  replaceFrameworkTable({ dateFormat: 'dd.MM.yyyy' })
  loadAppTexts('en')
  expect(locale.msgMobileCommon).toMatchObject({ dateFormat: 'dd.MM.yyyy', timeFormat: 'HH:mm' })
})

test('some texts depend on the framework version', () => {
  expect([
    languageIndependentPatterns(frameworkOf('1.30')).areaFormat,
    languageIndependentPatterns(frameworkOf('1.34')).areaFormat,
  ]).toEqual(['#,##0.00', '#,###.00'])
  expect([swedish(frameworkOf('1.18')).dateTimeFormat, swedish(frameworkOf('1.19')).dateTimeFormat]).toEqual([
    'dd-MM-yyyy HH:mm',
    'yyyy-MM-dd HH:mm',
  ])
  expect([
    norwegian(frameworkOf('1.35')).errand?.createErrandBtn,
    norwegian(frameworkOf('1.36')).errand?.createErrandBtn,
  ]).toEqual([undefined, 'Opprett {0}'])
})

test('`readLanguageFile` switches to known languages only', () => {
  const info = vi.spyOn(console, 'info').mockImplementation(() => {})
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  locale.languageCode = 'sv'
  switchLanguage('resources/properties', 'messages')
  expect(info).toHaveBeenCalledWith('Loaded language file: resources/properties/messages_sv.js')
  locale.languageCode = '../../evil'
  switchLanguage('resources/properties', 'messages')
  expect(error).toHaveBeenCalledWith('Could not load language file: resources/properties/messages_../../evil.js')
  expect(locale.msgMobileCommon.input.yes).toBe('Ja')
})
