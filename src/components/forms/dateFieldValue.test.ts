import { afterEach, expect, test } from 'vitest'
import { toDateFieldValue } from './dateFieldValue.ts'

const initialTimeZone = process.env['TZ']
afterEach(() => {
  process.env['TZ'] = initialTimeZone
})

const pickedDay = Date.UTC(2027, 4, 1)
const eveningInNewYork = Date.UTC(2027, 4, 1, 2, 30)

test.each([
  // A picked day is stored as midnight in UTC. It stays the same day and month in every time zone.
  ['America/New_York', pickedDay, 'date', '2027-05-01'],
  ['America/New_York', pickedDay, 'month', '2027-05'],
  ['America/New_York', String(pickedDay), 'datetime-local', '2027-04-30 20:00'],
  ['America/New_York', eveningInNewYork, 'date', '2027-04-30'],
  ['Europe/Oslo', pickedDay, 'date', '2027-05-01'],
  ['Europe/Oslo', Date.UTC(2027, 4, 1, 22, 30), 'date', '2027-05-02'],
  ['Europe/Oslo', null, 'date', ''],
  ['Europe/Oslo', '', 'month', ''],
  ['Europe/Oslo', Number.NaN, 'date', ''],
])('in %s, converts the timestamp %j for a field of type %s to %j', (timeZone, timestamp, fieldType, value) => {
  process.env['TZ'] = timeZone
  expect(toDateFieldValue(timestamp, fieldType)).toBe(value)
})
