import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { AnyComponent } from '../../core/component.ts'
import { counterCheck, newCounterCheck } from './counterCheck.ts'
import { inputBoolean, newInputBoolean } from './inputBoolean.ts'
import { newSearchBox, searchBox } from './searchBox.ts'
import { newSlider, slider } from './slider.ts'
import { newTimerCheck, timerCheck } from './timerCheck.ts'

test('screen readers find a name on what has no label on the screen', () => {
  const widgets = [newSlider(document.body, { label: 'Heating: {0} °C' }), newTimerCheck(document.body)]
  const names = widgets.map(widget => widget.querySelector('input, select')!.ariaLabel)
  expect(names).toEqual(['Heating:  °C', 'Duration'])
})

test('a slider keeps to its ends, once these are known, and tells of the user’s changes alone', () => {
  const onSubmit = vi.fn()
  let answer = (_value: number) => {}
  const element = newSlider(document.body, {
    label: '{0} °C',
    value: 250,
    maxValue: later => (answer = later),
    onSubmit,
  })
  const line = element.querySelector('input')!
  const state = () => [element.querySelector('.label')!.textContent, line.value, slider(element, 'value')]
  expect(state()).toEqual(['250 °C', '250', 250])
  slider(element, 'value', 350)
  answer(300)
  expect([...state(), line.max]).toEqual(['300 °C', '300', 300, '300'])
  slider(element, 'value', -5)
  expect([slider(element, 'value'), onSubmit.mock.calls.length]).toEqual([0, 0])
  for (const [value, event] of [
    ['10', 'input'],
    ['40', 'input'],
    ['40', 'change'],
  ] as const) {
    line.value = value
    line.dispatchEvent(new Event(event))
  }
  expect([state()[0], onSubmit.mock.calls, onSubmit.mock.contexts]).toEqual(['40 °C', [[40]], [element]])
  slider(element, { readonly: true })
  element.removeAttribute('data-readonly')
  slider(element, { readonly: true })
  expect(element.querySelector('input')!.disabled).toBe(true)
})

test.each([
  ['slider', newSlider, slider],
  ['timer', newTimerCheck, timerCheck],
])('an end of null holds no value of a %s back', (_name, create, widget) => {
  const element = create(document.body, { minValue: null, maxValue: null })
  const values = [-90_000_000, 90_000_000].map(value => {
    ;(widget as AnyComponent)(element, 'value', value)
    return (widget as AnyComponent)(element, 'value')
  })
  expect([values, element.textContent]).toEqual([[-90_000_000, 90_000_000], expect.not.stringContaining('null')])
})

test.each([
  ['slider', newSlider, slider],
  ['counter', newCounterCheck, counterCheck],
])('what the page has set on a %s before the answers stays', (_name, create, widget) => {
  const answers: ((value: number) => void)[] = []
  const later = (answer: (value: number) => void) => void answers.push(answer)
  const values = [20, later].map(value => {
    const element = create(document.body, { value, maxValue: later })
    ;(widget as AnyComponent)(element, 'value', 30)
    while (answers.length > 0) answers.shift()!(50)
    return (widget as AnyComponent)(element, 'value')
  })
  expect(values).toEqual([30, 30])
})

test('what the user chose before the answer stays', () => {
  let answer = (_value: number) => {}
  const element = newSlider(document.body, { value: later => (answer = later) })
  const line = element.querySelector('input')!
  line.value = '70'
  line.dispatchEvent(new Event('input'))
  answer(20)
  expect([slider(element, 'value'), line.value]).toEqual([70, '70'])
})

test.each([
  ['slider', newSlider(document.body, { value: 20 }), slider, 30],
  ['counter', newCounterCheck(document.body, { value: 20 }), counterCheck, 30],
  ['timer', newTimerCheck(document.body, { value: 3_600_000 }), timerCheck, 7_200_000],
  ['switch', newInputBoolean(document.body, { value: false }), inputBoolean, true],
])(
  'a %s that is set up again keeps its value, unless that is null now',
  (_, element, component: AnyComponent, value) => {
    component(element, 'value', value)
    const text = element.textContent
    component(element, { styleClass: 'wide' })
    expect([component(element, 'value'), element.textContent]).toEqual([value, text])
    component(element, { value: null })
    expect(component(element, 'value')).toBeFalsy()
  },
)

test('a search starts by Enter and by a tap on its mark, and the page stays', async () => {
  const [onSubmit, onKeyUp] = [vi.fn(), vi.fn()]
  const form = newSearchBox(document.body, { onSubmit, onKeyUp })
  const field = form.querySelector('input')!
  field.focus()
  await userEvent.keyboard('hall{Enter}')
  expect([onSubmit.mock.calls, onKeyUp.mock.calls.length, searchBox(form, 'value')]).toEqual([[[]], 5, 'hall'])
  expect(form.querySelectorAll('.focus')).toHaveLength(2)
  searchBox(form, { placeholder: 'Room' })
  form.querySelector('span')!.click()
  expect([onSubmit.mock.calls.length, searchBox(form, 'value')]).toEqual([2, 'hall'])
  searchBox(form, { onSubmit: null as never })
  form.querySelector('span')!.click()
  expect(onSubmit).toHaveBeenCalledTimes(2)
})
