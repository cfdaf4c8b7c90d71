import { expect, test, vi } from 'vitest'
import { newSlider, slider } from './slider.ts'

const rangeInputIn = (element: Element) => element.querySelector('input')!

/** Moves the slider as the user does. It raises `change` when the user releases it. */
function drag(element: Element, value: string, event: 'input' | 'change' = 'input'): void {
  const rangeInput = rangeInputIn(element)
  rangeInput.value = value
  rangeInput.dispatchEvent(new Event(event))
}

test('has a name for screen readers', () => {
  const element = newSlider(document.body, { label: 'Heating: {0} °C' })
  expect(rangeInputIn(element).ariaLabel).toBe('Heating:  °C')
})

test('keeps its value between the limits when they are known, and only submits the user’s changes', () => {
  const onSubmit = vi.fn()
  let provideMaxValue = (_value: number) => {}
  const element = newSlider(document.body, {
    label: '{0} °C',
    value: 250,
    maxValue: callback => (provideMaxValue = callback),
    onSubmit,
  })
  const rangeInput = rangeInputIn(element)
  const state = () => [element.querySelector('.label')!.textContent, rangeInput.value, slider(element, 'value')]
  expect(state()).toEqual(['250 °C', '250', 250])
  slider(element, 'value', 350)
  provideMaxValue(300)
  expect([...state(), rangeInput.max]).toEqual(['300 °C', '300', 300, '300'])
  slider(element, 'value', -5)
  expect([slider(element, 'value'), onSubmit.mock.calls.length]).toEqual([0, 0])
  drag(element, '10')
  drag(element, '40')
  drag(element, '40', 'change')
  expect([state()[0], onSubmit.mock.calls, onSubmit.mock.contexts]).toEqual(['40 °C', [[40]], [element]])
  slider(element, { readonly: true })
  element.removeAttribute('data-readonly')
  slider(element, { readonly: true })
  expect(rangeInputIn(element).disabled).toBe(true)
})

test('has no limits if they are null', () => {
  const element = newSlider(document.body, { minValue: null, maxValue: null })
  for (const value of [-90_000_000, 90_000_000]) {
    slider(element, 'value', value)
    expect(slider(element, 'value')).toBe(value)
  }
  expect(element.textContent).not.toContain('null')
})

test('keeps a value that a script sets before the options are loaded', () => {
  const callbacks: ((value: number) => void)[] = []
  const provider = (callback: (value: number) => void) => void callbacks.push(callback)
  for (const value of [20, provider]) {
    const element = newSlider(document.body, { value, maxValue: provider })
    slider(element, 'value', 30)
    while (callbacks.length > 0) callbacks.shift()!(50)
    expect(slider(element, 'value')).toBe(30)
  }
})

test('keeps a value that the user selects before the value is loaded', () => {
  let provideValue = (_value: number) => {}
  const element = newSlider(document.body, { value: callback => (provideValue = callback) })
  drag(element, '70')
  provideValue(20)
  expect([slider(element, 'value'), rangeInputIn(element).value]).toEqual([70, '70'])
})

test('keeps its value in a second set-up, unless the new value is null', () => {
  const element = newSlider(document.body, { value: 20 })
  slider(element, 'value', 30)
  const text = element.textContent
  slider(element, { styleClass: 'wide' })
  expect([slider(element, 'value'), element.textContent]).toEqual([30, text])
  slider(element, { value: null })
  expect(slider(element, 'value')).toBeFalsy()
})
