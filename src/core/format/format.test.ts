import { afterEach, expect, test, vi } from 'vitest'
import { loadLocale, locale } from '../locale.ts'
import { formatNumber } from './numbers.ts'
import { format } from './text.ts'
import {
  formatArea,
  formatAs,
  formatDate,
  formatDateTime,
  formatInteger,
  formatUTCDate,
  formatUTCDateTime,
} from './values.ts'

afterEach(() => {
  vi.unstubAllEnvs()
  loadLocale('en')
})

const english = { groupingSeparator: ',', decimalSeparator: '.' }
const swedish = { groupingSeparator: ' ', decimalSeparator: ',' }

test.each([
  ['{0} ({1})', ['Desk', 'Chair'], 'Desk (Chair)'],
  ['{2}{0}:{1}', ['01', '05', ''], '01:05'],
  ['{0}, {1}, {01}, {x}', ['only'], 'only, {1}, {01}, {x}'],
  ['{0}{0}-{1}', ['{1}', '$&'], '{1}{1}-$&'],
])('format(%j) with the values %j returns %j', (pattern, values, text) => {
  expect(format(pattern, ...values)).toBe(text)
})

test.each([
  [0.5, '#,###.00', '.50'],
  [0, '#,###.00', '.00'],
  [0.5, '#,##0.00', '0.50'],
  [-0.5, '#,###.00', '-.50'],
  [-0.001, '#,##0.00', '0.00'],
  [1234.5, '#,###.00', '1,234.50'],
  [1.005, '#,###.00', '1.01'],
  ['1234567', '#,###', '1,234,567'],
  [0, '#,###', '0'],
  [0.4, '#,###', '0'],
  [1234.5, '#,##0.00 kr', '1,234.50 kr'],
  [-5, 'kr. #,##0.', 'kr. -5.'],
  [1234.5, '', '1235'],
  ['(unset)', '#,###.00', '(unset)'],
  [null, '#,###.00', ''],
  [Number.NaN, '#,###', ''],
])('formats the number %j with the pattern %j as %j', (value, pattern, text) => {
  expect(formatNumber(value, pattern, english)).toBe(text)
})

test('formats numbers with the given separators', () => {
  expect(formatNumber(-1234567.891, '#,###.00', swedish)).toBe('-1 234 567,89')
})

test.each([
  ['integer', '', '0'],
  ['countInteger', 1200, '1,200'],
  ['percentDecimal', 12.5, '12.50 %'],
  ['area', 12, '12.00 m<span class="superscript">2</span>'],
  ['area', '(unset)', '(unset) m<span class="superscript">2</span>'],
  ['date', new Date(2024, 11, 31, 9, 5), '31-12-2024'],
  ['dateTime', new Date(2024, 11, 31, 9, 5), '31-12-2024 09:05'],
  ['text', 5, 5],
  ['Area', 5, 5],
  ['toString', 5, 5],
  [null, 5, 5],
])('formatAs(%j, %j) returns %j', (formatType, value, result) => {
  expect(formatAs(formatType, value)).toBe(result)
})

test("escapes markup in an area that isn't a number", () => {
  expect(formatArea('<img src=x>')).toMatch(/^&lt;img src=x&gt; m</)
})

test('a missing integer becomes 0, and a missing date an empty string', () => {
  expect([formatInteger(null), formatInteger('12'), formatDate(null), formatDate('soon')]).toEqual([
    '0',
    '12',
    '',
    'soon',
  ])
})

test("formats dates with the given pattern, by default with the language's", () => {
  const date = new Date(2025, 0, 2, 3, 4)
  expect([formatDate(date, 'yyyy'), formatDate(date, 'yyyyMMddHHmm'), formatDate(date, '')]).toEqual([
    '2025',
    '202501020304',
    '',
  ])
  locale.msgMobileCommon = { ...locale.msgMobileCommon, dateFormat: 'yyyy-MM-dd' }
  expect(formatDate(date)).toBe('2025-01-02')
})

test("formats dates in UTC or in the device's time zone", () => {
  vi.stubEnv('TZ', 'Africa/Cairo')
  const moment = Date.UTC(2025, 0, 31, 23, 30)
  expect(formatUTCDateTime(moment)).toBe('31-01-2025 23:30')
  expect(formatDateTime(moment)).toBe('01-02-2025 01:30')
  expect(formatUTCDate(null, '')).toBe('01-01-1970')
  expect(() => formatUTCDate('no date')).toThrow(RangeError)
})
