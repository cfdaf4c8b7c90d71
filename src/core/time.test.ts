import { expect, test, vi } from 'vitest'
import { formatTimeLength, lengthHoursAndMinutesOutputFromMillis, secondsToTimeString } from './format/durations.ts'
import { formatWeek, getNumberOfWeeksInYear, getWeekNumberOfDate } from './weeks.ts'

test.each([
  [new Date(2025, 11, 29), 2026, 1],
  [new Date(2026, 0, 1, 23, 59), 2026, 1],
  [new Date(2021, 0, 1), 2020, 53],
  [new Date(2022, 0, 1), 2021, 52],
  [new Date(2025, 5, 15, 23, 59), 2025, 24],
  [new Date(2025, 5, 16), 2025, 25],
])('%s is in week %i-%i', (date, year, week) => {
  expect(getWeekNumberOfDate(date)).toEqual([year, week])
})

test('some years have 53 weeks', () => {
  expect([2020, 2021, 2024, 2025, 2026, 2032].map(getNumberOfWeeksInYear)).toEqual([53, 52, 52, 52, 53, 53])
  expect([formatWeek({ year: 2025, weekNumber: 7 }), formatWeek({ year: 2025 }), formatWeek()]).toEqual([
    '2025-7',
    null,
    null,
  ])
})

test.each([
  [29_999, '00:00'],
  [30_000, '00:01'],
  [59.5 * 60_000, '01:00'],
  ['5400000', '01:30'],
  [100 * 3_600_000, '100:00'],
  [-90 * 60_000, '-01:30'],
  [null, '00:00'],
])('formats %j milliseconds as %s', (milliseconds, text) => {
  expect(formatTimeLength(milliseconds)).toBe(text)
})

test('a missing duration becomes null on request, and an invalid one is reported in the console', () => {
  expect([formatTimeLength('', true), formatTimeLength(0, true)]).toEqual([null, '00:00'])
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(formatTimeLength('soon')).toBe('00:00')
  expect(error).toHaveBeenCalledWith('could not parse time: soon')
  error.mockRestore()
})

test('after 24 hours, times of day start again at 00:00:00', () => {
  expect([3725, 86_399, 86_400, 59.9].map(secondsToTimeString)).toEqual([
    '01:02:05',
    '23:59:59',
    '00:00:00',
    '00:00:59',
  ])
  const minutes = [90, 60, 30, 0.9, 25 * 60]
  expect(minutes.map(count => lengthHoursAndMinutesOutputFromMillis(count * 60_000))).toEqual([
    '1h30m',
    '1h',
    '30m',
    '',
    '1h',
  ])
})
