import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { runOn } from '../../../test/runOn.ts'
import { newWeekPicker, weekPicker } from './weekPicker.ts'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2025, 0, 2, 12), toFake: ['Date'] }))
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const weeksOf = (element: Element) =>
  [...element.querySelectorAll('.week')].map(
    week => `${week.querySelector('.weekNumber')!.textContent} ${week.className.slice(5)}`,
  )
const monthOf = (element: Element) => element.querySelector('.monthLabel')!.textContent

test('the present week stands in the middle, also across New Year', () => {
  const element = newWeekPicker(document.body)
  expect(weeksOf(element)).toEqual([
    '51 pastWeek',
    '52 pastWeek',
    '1 selected currentWeek',
    '2 futureWeek',
    '3 futureWeek',
  ])
  expect([monthOf(element), weekPicker(element, 'getValue')]).toEqual([
    'January 2025',
    { weekNumber: 1, date: new Date(2024, 11, 30) },
  ])
})

test('before framework 2.1 the chosen week is only that, and the present one counts as to come', () => {
  runOn('2.0')
  const element = newWeekPicker(document.body, { value: new Date(2025, 0, 12) })
  expect(weeksOf(element)).toEqual(['52 pastWeek', '1 futureWeek', '2 selected', '3 futureWeek', '4 futureWeek'])
})

test('a tapped week moves to the middle and is told, one that is set is not', () => {
  const onChange = vi.fn()
  const element = newWeekPicker(document.body, { value: new Date(2025, 2, 2), onChange })
  expect(weekPicker(element, 'getValue')!.date).toEqual(new Date(2025, 1, 24))
  element.querySelector<HTMLElement>('.selected')!.click()
  element.querySelector<HTMLElement>('.week:last-child .weekLabel')!.click()
  expect([monthOf(element), weeksOf(element)[2], onChange.mock.calls]).toEqual([
    'March 2025',
    '11 selected futureWeek',
    [[]],
  ])
  weekPicker(element, { id: 'week' })
  expect(weeksOf(element)[2]).toBe('11 selected futureWeek')
  weekPicker(element, 'refresh')
  expect([weeksOf(element)[2], onChange.mock.calls.length]).toEqual(['1 selected currentWeek', 1])
})
