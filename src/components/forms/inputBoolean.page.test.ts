import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { inputBoolean, newInputBoolean } from './inputBoolean.ts'

const trackIn = (element: Element) => element.querySelector<HTMLElement>('.booleanSwitch')!
const selectedSides = (element: Element) => [...element.querySelectorAll('.selected')].map(side => side.textContent)

test('selects no side at first, and raises `change` for each click that changes the value', async () => {
  const onFocus = vi.fn()
  const onChange = vi.fn()
  const element = newInputBoolean(document.body, { name: 'heating', label: 'Heating', onFocus })
  element.addEventListener('change', onChange)
  const track = trackIn(element)
  expect([inputBoolean(element, 'serialize'), selectedSides(element), track.className]).toEqual([
    'heating=false',
    [],
    'booleanSwitch',
  ])

  await userEvent.keyboard(' ')
  expect([inputBoolean(element, 'value'), selectedSides(element), onChange.mock.calls.length]).toEqual([
    true,
    ['True'],
    1,
  ])
  for (let clicks = 0; clicks < 2; clicks++) element.querySelector<HTMLElement>('.switchLabel')!.click()
  expect([inputBoolean(element, 'value'), selectedSides(element), onChange.mock.calls.length]).toEqual([
    false,
    ['False'],
    2,
  ])

  inputBoolean(element, { trueLabel: 'On' })
  track.blur()
  trackIn(element).click()
  expect([selectedSides(element), onChange.mock.calls.length, onFocus.mock.calls.at(-1)![1]]).toEqual([
    ['On'],
    3,
    element,
  ])
  inputBoolean(element, 'value', null)
  expect([element.hasAttribute('data-value'), selectedSides(element)]).toEqual([false, ['False']])
  // The text "true" reads as true, but the switch shows the other side. A click on "On" corrects that without a
  // `change`.
  inputBoolean(element, 'value', 'true')
  element.querySelector<HTMLElement>('.switchLabel:last-child')!.click()
  expect([selectedSides(element), onChange.mock.calls.length]).toEqual([['On'], 3])
})

test('ignores clicks while it is read-only', () => {
  const element = newInputBoolean(document.body, { value: true, readonly: true })
  for (const part of element.querySelectorAll<HTMLElement>('.switchLabel, .booleanSwitch')) part.click()
  expect(inputBoolean(element, 'value')).toBe(true)
  inputBoolean(element, 'readonly', false)
  trackIn(element).click()
  expect(inputBoolean(element, 'value')).toBe(false)
})

test('keeps its value in a second set-up, unless the new value is null', () => {
  const element = newInputBoolean(document.body, { value: false })
  inputBoolean(element, 'value', true)
  const text = element.textContent
  inputBoolean(element, { styleClass: 'wide' })
  expect([inputBoolean(element, 'value'), element.textContent]).toEqual([true, text])
  inputBoolean(element, { value: null })
  expect(inputBoolean(element, 'value')).toBeFalsy()
})
