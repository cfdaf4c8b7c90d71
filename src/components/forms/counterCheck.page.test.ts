import { afterEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { tap } from '../../../test/finger.ts'
import { lackPopovers } from '../../../test/olderBrowser.ts'
import '../theme.css'
import { emptyElement } from '../elements.ts'
import { type CounterCheckOptions, counterCheck, newCounterCheck } from './counterCheck.ts'

afterEach(() => emptyElement(document.body))

const stateOf = (element: Element) => {
  const value = element.querySelector('.value')!
  return [
    value.textContent,
    value.className.replace('value', '').trim(),
    !element.querySelector<HTMLElement>('.warning')!.hidden,
  ]
}
const buttons = () => document.querySelector<HTMLElement>('.counterCheckModal')
const press = (className: string) => userEvent.click(buttons()!.querySelector(className)!)

test.each<[CounterCheckOptions, number | null, unknown[]]>([
  [{}, -3, ['\u00a0', '', false]],
  [{}, 250, ['100', 'greenColor', false]],
  [{ hideZeroValue: false }, 0, ['0', 'greenColor', false]],
  [{ maxValue: 10, absoluteMaxValue: 12 }, 10, ['10', 'greenColor', false]],
  [{ maxValue: 10, absoluteMaxValue: 12 }, 13, ['12', 'redColor', true]],
  [{ absoluteMaxValue: 2000, outputFormat: '{0} pcs' }, 1500, ['1,500 pcs', 'greenColor', false]],
  [{ minValue: 3 }, null, ['3', '', false]],
  [{ absoluteMaxValue: null }, 101, ['101', 'greenColor', false]],
])('with %j, %j shows as %j', (options, value, state) => {
  expect(stateOf(newCounterCheck(document.body, { ...options, value }))).toEqual(state)
})

test.each([
  ['', () => {}],
  [' on an iPhone before iOS 17', lackPopovers],
])('a press outside closes the buttons and reports the count once%s', async (_where, prepare) => {
  prepare()
  const onSubmit = vi.fn()
  const element = newCounterCheck(document.body, {
    id: 'counter',
    value: 10,
    maxValue: 10,
    absoluteMaxValue: 12,
    onSubmit,
  })
  const outside = document.createElement('button')
  outside.textContent = 'Outside'
  outside.style.cssText = 'position: fixed; bottom: 0'
  document.body.append(outside)
  await tap(element, 0)
  // The second tap of a double tap is meant for the counter, and lies a little beside the first one.
  await tap(buttons()!.querySelector('.subtractButton')!, 200)
  expect(stateOf(buttons()!)[0]).toBe('10')
  for (let taps = 0; taps < 3; taps++) await press('.additionButton')
  expect([stateOf(buttons()!), stateOf(element)]).toEqual([
    ['12', 'redColor', true],
    ['12', 'redColor', true],
  ])
  await userEvent.click(outside)
  expect([onSubmit.mock.calls, onSubmit.mock.contexts, buttons()]).toEqual([[[12]], [element], null])
  counterCheck(element, 'value', 9)
  expect(stateOf(element)).toEqual(['9', 'greenColor', false])
  element.focus()
  await userEvent.keyboard('{Enter}{Enter}{Escape}')
  expect([onSubmit.mock.calls[1], document.activeElement]).toEqual([[10], element])
})

test('a counter without a count begins at its minimum, and what was counted when it goes is reported', async () => {
  const onSubmit = vi.fn()
  const element = newCounterCheck(document.body, { minValue: 4, onSubmit })
  element.click()
  await press('.additionButton')
  expect(onSubmit).not.toHaveBeenCalled()
  emptyElement(document.body)
  expect(onSubmit.mock.calls).toEqual([[5]])
})

test('the answers are asked for one after the other, and a read-only counter opens nothing', () => {
  const asked: string[] = []
  const answers: ((value: never) => void)[] = []
  const ask = (name: string) => (answer: (value: never) => void) => {
    asked.push(name)
    answers.push(answer)
  }
  const element = newCounterCheck(document.body, {
    value: ask('value'),
    minValue: ask('min'),
    maxValue: ask('max'),
    readonly: ask('readonly'),
  })
  for (const answer of [true, 10, 2, 1]) answers.at(-1)!(answer as never)
  element.click()
  expect([asked, counterCheck(element, 'value'), buttons()]).toEqual([['readonly', 'max', 'min', 'value'], 2, null])
})
