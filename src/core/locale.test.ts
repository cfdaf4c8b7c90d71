import { afterEach, expect, test, vi } from 'vitest'
import { formatDecimal } from './format/values.ts'
import { frameworkOf } from './framework.ts'
import { readLanguageFile } from './library/languageFile.ts'
import { loadLocale, loadMessages, locale, msgMobileCommonAll, replaceFrameworkTable } from './locale.ts'
import './messages/fi.ts'
import { english } from './messages/en.ts'
import { norwegian } from './messages/no.ts'
import { patterns } from './messages/patterns.ts'
import { swedish } from './messages/sv.ts'

afterEach(() => {
  locale.languageCode = 'en'
  loadLocale()
  delete msgMobileCommonAll['xx']
  vi.restoreAllMocks()
})

test('a language is laid over English, and leaves nothing behind', () => {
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

test('the framework can stay in English while the app changes its language, but for what is only heard', () => {
  loadMessages('sv')
  const { dateFormat, screenReader } = locale.msgMobileCommon
  expect([dateFormat, screenReader.back]).toEqual(['dd-MM-yyyy', 'Tillbaka'])
})

test.each(['de', '', '__proto__', 'constructor'])('the unknown language %j shows in English', code => {
  loadLocale(code)
  expect(locale.msgMobileCommon.dateFormat).toBe('dd-MM-yyyy')
})

test("a script's language keeps its own texts, patterns and lists, and can't change how inputs hold their values", () => {
  const table = {
    own: { greeting: 'Hej', list: [1, 2] },
    areaFormat: '0',
    monthsArray: ['jan.'],
    months: { may: 'maj' },
  }
  msgMobileCommonAll['xx'] = { ...table, dateFormatValue: 'bad' } as object
  loadLocale('xx')
  expect(locale.msgMobileCommon).toMatchObject({
    own: table.own,
    areaFormat: '0',
    dateFormatValue: 'yyyy-MM-dd',
    months: { january: 'January', may: 'maj' },
  })
  expect(locale.msgMobileCommon.monthsArray.slice(0, 5)).toEqual(['jan.', 'February', 'March', 'April', 'maj'])
  loadLocale('en')
  expect(locale.msgMobileCommon).not.toHaveProperty('own')
})

test("a table that a script puts in place of the framework's stays when the app loads its own texts", () => {
  replaceFrameworkTable({ dateFormat: 'dd.MM.yyyy' })
  loadMessages('en')
  expect(locale.msgMobileCommon).toMatchObject({ dateFormat: 'dd.MM.yyyy', timeFormat: 'HH:mm' })
})

test('texts that changed are those of the framework version', () => {
  const at = frameworkOf
  expect([patterns(at('1.30')).areaFormat, patterns(at('1.34')).areaFormat]).toEqual(['#,##0.00', '#,###.00'])
  expect([swedish(at('1.18')).dateTimeFormat, swedish(at('1.19')).dateTimeFormat]).toEqual([
    'dd-MM-yyyy HH:mm',
    'yyyy-MM-dd HH:mm',
  ])
  expect([norwegian(at('1.35')).errand?.createErrandBtn, norwegian(at('1.36')).errand?.createErrandBtn]).toEqual([
    undefined,
    'Opprett {0}',
  ])
})

test('an early framework reads the texts of a known language only', () => {
  const info = vi.spyOn(console, 'info').mockImplementation(() => {})
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  locale.languageCode = 'sv'
  readLanguageFile('resources/properties', 'messages')
  expect(info).toHaveBeenCalledWith('Loaded language file: resources/properties/messages_sv.js')
  locale.languageCode = '../../evil'
  readLanguageFile('resources/properties', 'messages')
  expect(error).toHaveBeenCalledWith('Could not load language file: resources/properties/messages_../../evil.js')
  expect(locale.msgMobileCommon.input.yes).toBe('Ja')
})
