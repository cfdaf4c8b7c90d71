/*
 * Checks which weeks the picker shows and marks, and when it reports a selection. The tests render
 * a picker into the body, read its markup back as short strings and compare them with a clock
 * frozen at noon on Thursday 2 January 2025. That date lies in week 1, whose Monday still belongs
 * to 2024, so a wrong year or month would show up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { newWeekPicker, weekPicker } from './weekPicker.ts'

// Fakes only `Date`, so real timers keep running.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2025, 0, 2, 12), toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/** The number and the classes of each week, such as "1 selected currentWeek". */
const weeksIn = (element: Element) =>
  [...element.querySelectorAll('.week')].map(week => {
    const classes = week.className.replace('week ', '')
    return `${week.querySelector('.weekNumber')!.textContent} ${classes}`
  })
const monthIn = (element: Element) => element.querySelector('.monthLabel')!.textContent

test('shows the current week in the middle, also at New Year', () => {
  const element = newWeekPicker(document.body)
  expect(weeksIn(element)).toEqual([
    '51 pastWeek',
    '52 pastWeek',
    '1 selected currentWeek',
    '2 futureWeek',
    '3 futureWeek',
  ])
  expect([monthIn(element), weekPicker(element, 'getValue')]).toEqual([
    'January 2025',
    { weekNumber: 1, date: new Date(2024, 11, 30) },
  ])
})

test('marks the current week as a future one before framework 2.1, and the selected one only as selected', () => {
  setFrameworkVersion('2.0')
  // 12 January 2025 is a Sunday, so it belongs to week 2, which began on 6 January.
  const element = newWeekPicker(document.body, { value: new Date(2025, 0, 12) })
  expect(weeksIn(element)).toEqual(['52 pastWeek', '1 futureWeek', '2 selected', '3 futureWeek', '4 futureWeek'])
})

test('moves a clicked week to the middle and calls `onChange`, but not for weeks that a script sets', () => {
  const onChange = vi.fn()
  const element = newWeekPicker(document.body, { value: new Date(2025, 2, 2), onChange })
  expect(weekPicker(element, 'getValue')!.date).toEqual(new Date(2025, 1, 24))
  // A click on the week that is already selected must leave `onChange` uncalled, so the one call
  // expected below comes from the last week.
  element.querySelector<HTMLElement>('.selected')!.click()
  element.querySelector<HTMLElement>('.week:last-child .weekLabel')!.click()
  expect([monthIn(element), weeksIn(element)[2], onChange.mock.calls]).toEqual([
    'March 2025',
    '11 selected futureWeek',
    [[]],
  ])
  // A second init with other options keeps week 11, because the picker stores each selection in
  // its options.
  weekPicker(element, { id: 'week' })
  expect(weeksIn(element)[2]).toBe('11 selected futureWeek')
  weekPicker(element, 'refresh')
  expect([weeksIn(element)[2], onChange.mock.calls.length]).toEqual(['1 selected currentWeek', 1])
})
