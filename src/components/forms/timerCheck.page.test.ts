import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { emptyElement } from '../elements.ts'
import { card, newCard } from './card.ts'
import { newTimerCheck, timerCheck } from './timerCheck.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const minute = 60_000
const textOf = (element: Element) => element.querySelector('.value')!.textContent
const click = (element: Element, buttonClass: 'additionButton' | 'subtractButton', times = 1) => {
  for (let clicks = 0; clicks < times; clicks++) element.querySelector<HTMLElement>(`.${buttonClass}`)!.click()
}

test.each([
  ['after half a second', () => vi.advanceTimersByTime(500)],
  ['when the timer is removed before that', () => emptyElement(document.body)],
  [
    'when the card around it is set up again',
    () => {
      const cardElement = newCard(document.body)
      card(cardElement, 'getContentBar')!.append(document.querySelector('[data-role="timerCheck"]')!)
      card(cardElement)
    },
  ],
])('submits five quick clicks once, %s', (_when, endDelay) => {
  const onSubmit = vi.fn()
  const element = newTimerCheck(document.body, { onSubmit })
  click(element, 'additionButton', 5)
  vi.advanceTimersByTime(499)
  expect([textOf(element), onSubmit.mock.calls.length]).toEqual(['00:25', 0])
  endDelay()
  vi.advanceTimersByTime(1000)
  expect(onSubmit.mock.calls).toEqual([[25 * minute]])
})

test('stops at its limits, disables the button there, and submits nothing', () => {
  const onSubmit = vi.fn()
  const element = newTimerCheck(document.body, { value: 24 * 60 * minute, onSubmit })
  click(element, 'additionButton')
  vi.advanceTimersByTime(1000)
  expect([textOf(element), element.querySelector('.additionButton')!.className, onSubmit.mock.calls.length]).toEqual([
    '24:00',
    'additionButton box disabled',
    0,
  ])
  timerCheck(element, 'value', 5 * minute)
  click(element, 'subtractButton')
  expect(textOf(element)).toBe('00:00')
  timerCheck(element, 'value', 0)
  expect(textOf(element)).toBe('\u00a0')
})

test('has no limits if they are null', () => {
  const element = newTimerCheck(document.body, { minValue: null, maxValue: null })
  for (const value of [-90_000_000, 90_000_000]) {
    timerCheck(element, 'value', value)
    expect(timerCheck(element, 'value')).toBe(value)
  }
  expect(element.textContent).not.toContain('null')
})

test.each([
  ['2.0', 24, false],
  ['2.4', 24, true],
  ['2.5', 48, true],
])('in framework %s, it offers %i half hours, and can be read-only: %j', (version, halfHours, canBeReadonly) => {
  setFrameworkVersion(version)
  const element = newTimerCheck(document.body, { value: minute, readonly: true })
  click(element, 'additionButton')
  const isUnchanged = timerCheck(element, 'value') === minute
  expect([element.querySelector('select')!.length, isUnchanged]).toEqual([halfHours, canBeReadonly])
})

test('has a name for screen readers', () => {
  expect(newTimerCheck(document.body).querySelector('select')!.ariaLabel).toBe('Duration')
})

test('keeps its value in a second set-up, unless the new value is null', () => {
  const element = newTimerCheck(document.body, { value: 60 * minute })
  timerCheck(element, 'value', 120 * minute)
  const text = element.textContent
  timerCheck(element, { styleClass: 'wide' })
  expect([timerCheck(element, 'value'), element.textContent]).toEqual([120 * minute, text])
  timerCheck(element, { value: null })
  expect(timerCheck(element, 'value')).toBeFalsy()
})
