import { afterEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { disablePopovers } from '../../../test/olderBrowser.ts'
import { tap } from '../../../test/touchScreen.ts'
import '../theme.css'
import { emptyElement } from '../elements.ts'
import { type CounterCheckOptions, counterCheck, newCounterCheck } from './counterCheck.ts'

afterEach(() => emptyElement(document.body))

/** The text, the colour class, and whether the warning is visible. */
const displayIn = (element: Element) => {
  const value = element.querySelector('.value')!
  const colour = value.className.replace('value', '').trim()
  return [value.textContent, colour, !element.querySelector<HTMLElement>('.warning')!.hidden]
}
const findPopover = () => document.querySelector<HTMLElement>('.counterCheckModal')
const press = (className: string) => userEvent.click(findPopover()!.querySelector(className)!)

test.each<[CounterCheckOptions, number | null, unknown[]]>([
  [{}, -3, ['\u00a0', '', false]],
  [{}, 250, ['100', 'greenColor', false]],
  [{ hideZeroValue: false }, 0, ['0', 'greenColor', false]],
  [{ maxValue: 10, absoluteMaxValue: 12 }, 10, ['10', 'greenColor', false]],
  [{ maxValue: 10, absoluteMaxValue: 12 }, 13, ['12', 'redColor', true]],
  [{ absoluteMaxValue: 2000, outputFormat: '{0} pcs' }, 1500, ['1,500 pcs', 'greenColor', false]],
  [{ minValue: 3 }, null, ['3', '', false]],
  [{ absoluteMaxValue: null }, 101, ['101', 'greenColor', false]],
])('with %j, the value %j is displayed as %j', (options, value, display) => {
  expect(displayIn(newCounterCheck(document.body, { ...options, value }))).toEqual(display)
})

test.each([
  ['', () => {}],
  [' on an iPhone before iOS 17', disablePopovers],
])('a press outside the popover closes it and submits the count once%s', async (_browser, prepareBrowser) => {
  prepareBrowser()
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
  // The second tap of a double tap on the counter lands on a button that has just appeared there, and must not count.
  await tap(findPopover()!.querySelector('.subtractButton')!, 200)
  expect(displayIn(findPopover()!)[0]).toBe('10')
  for (let presses = 0; presses < 3; presses++) await press('.additionButton')
  expect([displayIn(findPopover()!), displayIn(element)]).toEqual([
    ['12', 'redColor', true],
    ['12', 'redColor', true],
  ])
  await userEvent.click(outside)
  expect([onSubmit.mock.calls, onSubmit.mock.contexts, findPopover()]).toEqual([[[12]], [element], null])
  counterCheck(element, 'value', 9)
  expect(displayIn(element)).toEqual(['9', 'greenColor', false])
  element.focus()
  await userEvent.keyboard('{Enter}{Enter}{Escape}')
  expect([onSubmit.mock.calls[1], document.activeElement]).toEqual([[10], element])
})

test('counts from the minimum if it has no value, and submits the count when it is removed', async () => {
  const onSubmit = vi.fn()
  const element = newCounterCheck(document.body, { minValue: 4, onSubmit })
  element.click()
  await press('.additionButton')
  expect(onSubmit).not.toHaveBeenCalled()
  emptyElement(document.body)
  expect(onSubmit.mock.calls).toEqual([[5]])
})

test('loads its options one after another, and opens no popover if it is read-only', () => {
  const requestedOptions: string[] = []
  const callbacks: ((value: never) => void)[] = []
  const provider = (name: string) => (callback: (value: never) => void) => {
    requestedOptions.push(name)
    callbacks.push(callback)
  }
  const element = newCounterCheck(document.body, {
    value: provider('value'),
    minValue: provider('min'),
    maxValue: provider('max'),
    readonly: provider('readonly'),
  })
  for (const value of [true, 10, 2, 1]) callbacks.at(-1)!(value as never)
  element.click()
  expect([requestedOptions, counterCheck(element, 'value'), findPopover()]).toEqual([
    ['readonly', 'max', 'min', 'value'],
    2,
    null,
  ])
})

test('keeps a value that a script sets before the options are loaded', () => {
  const callbacks: ((value: number) => void)[] = []
  const provider = (callback: (value: number) => void) => void callbacks.push(callback)
  for (const value of [20, provider]) {
    const element = newCounterCheck(document.body, { value, maxValue: provider })
    counterCheck(element, 'value', 30)
    while (callbacks.length > 0) callbacks.shift()!(50)
    expect(counterCheck(element, 'value')).toBe(30)
  }
})

test('keeps its value in a second set-up, unless the new value is null', () => {
  const element = newCounterCheck(document.body, { value: 20 })
  counterCheck(element, 'value', 30)
  const text = element.textContent
  counterCheck(element, { styleClass: 'wide' })
  expect([counterCheck(element, 'value'), element.textContent]).toEqual([30, text])
  counterCheck(element, { value: null })
  expect(counterCheck(element, 'value')).toBeFalsy()
})
