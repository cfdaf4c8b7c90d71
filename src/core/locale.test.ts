import { afterEach, expect, test, vi } from 'vitest'
import { formatDecimal } from './format/values.ts'
import { frameworkOf } from './framework.ts'
import { readLanguageFile } from './library/languageFile.ts'
import { loadLocale, locale, msgMobileCommonAll } from './locale.ts'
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

test('the framework can stay in English while the app changes its language', () => {
  loadLocale('sv', 'en')
  expect(locale.msgMobileCommon.dateFormat).toBe('dd-MM-yyyy')
})

test.each(['de', '', '__proto__', 'constructor'])('the unknown language %j shows in English', code => {
  loadLocale(code)
  expect(locale.msgMobileCommon.dateFormat).toBe('dd-MM-yyyy')
})

test("a language can't bring keys of its own, nor change how inputs hold their values", () => {
  msgMobileCommonAll['xx'] = JSON.parse(
    '{"__proto__": {"dateFormat": "bad"}, "months": {"__proto__": {"may": "bad"}}, "dateFormatValue": "bad", "own": "bad"}',
  )
  loadLocale('xx')
  expect(JSON.stringify(locale.msgMobileCommon)).not.toContain('bad')
  expect(locale.msgMobileCommon.dateFormat).toBe('dd-MM-yyyy')
  expect(locale.msgMobileCommon.dateFormatValue).toBe('yyyy-MM-dd')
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
