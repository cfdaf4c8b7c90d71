import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { runOn } from '../../../test/runOn.ts'
import { emptyElement } from '../elements.ts'
import { card, newCard } from './card.ts'
import { newTimerCheck, timerCheck } from './timerCheck.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const minute = 60_000
const textOf = (element: Element) => element.querySelector('.value')!.textContent
const tap = (element: Element, sign: 'addition' | 'subtract', times = 1) => {
  for (let count = 0; count < times; count++) element.querySelector<HTMLElement>(`.${sign}Button`)!.click()
}

test.each([
  ['after half a second', () => vi.advanceTimersByTime(500)],
  ['when the timer goes before that', () => emptyElement(document.body)],
  [
    'when the card around it is set up again',
    () => {
      const around = newCard(document.body)
      card(around, 'getContentBar')!.append(document.querySelector('[data-role="timerCheck"]')!)
      card(around)
    },
  ],
])('five quick taps are reported once, %s', (_, end) => {
  const onSubmit = vi.fn()
  const element = newTimerCheck(document.body, { onSubmit })
  tap(element, 'addition', 5)
  vi.advanceTimersByTime(499)
  expect([textOf(element), onSubmit.mock.calls.length]).toEqual(['00:25', 0])
  end()
  vi.advanceTimersByTime(1000)
  expect(onSubmit.mock.calls).toEqual([[25 * minute]])
})

test('the ends of its range hold, are marked, and report nothing', () => {
  const onSubmit = vi.fn()
  const element = newTimerCheck(document.body, { value: 24 * 60 * minute, onSubmit })
  tap(element, 'addition')
  vi.advanceTimersByTime(1000)
  expect([textOf(element), element.querySelector('.additionButton')!.className, onSubmit.mock.calls.length]).toEqual([
    '24:00',
    'additionButton box disabled',
    0,
  ])
  timerCheck(element, 'value', 5 * minute)
  tap(element, 'subtract')
  expect(textOf(element)).toBe('00:00')
  timerCheck(element, 'value', 0)
  expect(textOf(element)).toBe('\u00a0')
})

test.each([
  ['2.0', 24, false],
  ['2.4', 24, true],
  ['2.5', 48, true],
])('framework %s offers %i half hours, and %j that a timer is read-only', (version, halfHours, isReadonly) => {
  runOn(version)
  const element = newTimerCheck(document.body, { value: minute, readonly: true })
  tap(element, 'addition')
  expect([element.querySelector('select')!.length, timerCheck(element, 'value') === minute]).toEqual([
    halfHours,
    isReadonly,
  ])
})
