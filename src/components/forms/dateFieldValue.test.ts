import { afterEach, expect, test } from 'vitest'
import { toDateFieldValue } from './dateFieldValue.ts'

const zone = process.env['TZ']
afterEach(() => {
  process.env['TZ'] = zone
})

const pickedDay = Date.UTC(2027, 4, 1)
const evening = Date.UTC(2027, 4, 1, 2, 30)

test.each([
  // What was picked is stored as a midnight in UTC, and stays the day and the month that it was.
  ['America/New_York', pickedDay, 'date', '2027-05-01'],
  ['America/New_York', pickedDay, 'month', '2027-05'],
  ['America/New_York', String(pickedDay), 'datetime-local', '2027-04-30 20:00'],
  ['America/New_York', evening, 'date', '2027-04-30'],
  ['Europe/Oslo', pickedDay, 'date', '2027-05-01'],
  ['Europe/Oslo', Date.UTC(2027, 4, 1, 22, 30), 'date', '2027-05-02'],
  ['Europe/Oslo', null, 'date', ''],
  ['Europe/Oslo', '', 'month', ''],
  ['Europe/Oslo', Number.NaN, 'date', ''],
])('in %s, %j shows as %s %j', (timeZone, time, display, text) => {
  process.env['TZ'] = timeZone
  expect(toDateFieldValue(time, display)).toBe(text)
})
