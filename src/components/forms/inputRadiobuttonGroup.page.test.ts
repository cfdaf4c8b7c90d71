/*
 * Checks how a radio button group combines provided values with the user's clicks, and how it lays
 * out and replaces its buttons. The group asks for its value once per button, so the tests collect
 * the callbacks and call all of them to provide one value.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { inputRadiobuttonGroup, newInputRadiobuttonGroup } from './inputRadiobuttonGroup.ts'

const buttonsIn = (group: Element) => [...group.querySelectorAll('input')]
const checkedStates = (group: Element) => buttonsIn(group).map(button => button.checked)

test('selects the provided value without calling `onChange`, which is for the user’s clicks', async () => {
  const callbacks: ((value: string | number | null) => void)[] = []
  const onChange = vi.fn()
  const group = newInputRadiobuttonGroup(document.body, {
    name: 'level',
    buttons: [
      { value: 0, label: 'None', onChange },
      { value: 1, label: 'One', onChange, checked: true },
      { value: 'two', label: 'Two', onChange },
    ],
    value: callback => callbacks.push(callback),
  })
  const statesAfterProviding = (value: string | number | null) => {
    for (const callback of callbacks) callback(value)
    return checkedStates(group)
  }
  // Null matches no button, so the one with `checked` stays selected. The number 0 is ignored too
  // because it is falsy, but the text "0" is truthy and equals the first button's value as text.
  expect(statesAfterProviding(null)).toEqual([false, true, false])
  expect(statesAfterProviding(0)).toEqual([false, true, false])
  expect(statesAfterProviding('0')).toEqual([true, false, false])
  expect(statesAfterProviding('two')).toEqual([false, false, true])
  // A provided value sets the `checked` property, which raises no `change` event.
  expect(onChange).not.toHaveBeenCalled()

  const [noneButton] = buttonsIn(group)
  await userEvent.click(noneButton!.labels![0]!)
  expect([checkedStates(group), onChange.mock.calls.length]).toEqual([[true, false, false], 1])
})

test('keeps the user’s selection when the first value is provided late, but not for later values', () => {
  const callbacks: ((value: number) => void)[] = []
  const group = newInputRadiobuttonGroup(document.body, {
    name: 'floor',
    buttons: [{ value: 1 }, { value: 2 }],
    value: callback => callbacks.push(callback),
  })
  // The click raises `change`, which marks the group as used. Each button then ignores its first
  // provided value, but accepts the second, even though it is the same value.
  buttonsIn(group)[1]!.click()
  for (const callback of callbacks) callback(1)
  expect(checkedStates(group)).toEqual([false, true])
  for (const callback of callbacks) callback(1)
  expect(checkedStates(group)).toEqual([true, false])
})

test('puts its buttons on one line or several, disables all of them, and replaces them in a second set-up', () => {
  // A handler that isn't a function, such as this text, is skipped instead of being registered.
  const buttons = [{ value: 1, label: 'One', onChange: 'save' as never }, { value: 2 }]
  const group = newInputRadiobuttonGroup(document.body, { buttons, label: 'Floor', disabled: true })
  expect([group.querySelectorAll('br').length, buttonsIn(group).every(button => button.disabled)]).toEqual([2, true])
  // The second set-up empties the group first, so there are two buttons and not four. Inline
  // buttons are separated by `<wbr>` instead of `<br>`, and the label from the first set-up stays
  // because no new one is passed.
  inputRadiobuttonGroup(group, { buttons, inline: true })
  expect([group.querySelectorAll('br').length, buttonsIn(group).length]).toEqual([0, 2])
  expect(group.getAttribute('aria-label')).toBe('Floor')
  const { right, top } = buttonsIn(group)[0]!.getBoundingClientRect()
  // A point 4 pixels to the right of the button must already belong to its label.
  expect(document.elementFromPoint(right + 4, top + 10)!.textContent).toBe('One')
})
