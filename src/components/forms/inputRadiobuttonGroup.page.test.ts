import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { inputBoolean, newInputBoolean } from './inputBoolean.ts'
import { inputRadiobutton } from './inputRadiobutton.ts'
import { inputRadiobuttonGroup, newInputRadiobuttonGroup } from './inputRadiobuttonGroup.ts'

const buttonsIn = (group: Element) => [...group.querySelectorAll('input')]
const checkedIn = (group: Element) => buttonsIn(group).map(button => button.checked)

test('a group asks its provider for each button, and the answer is no choice of the user', async () => {
  const answers: ((value: string | number | null) => void)[] = []
  const onChange = vi.fn()
  const group = newInputRadiobuttonGroup(document.body, {
    name: 'level & side',
    buttons: [
      { value: 0, label: 'None', onChange },
      { value: 1, label: 'One', onChange, checked: true },
      { value: 'two', label: 'Two', onChange },
    ],
    value: answer => answers.push(answer),
  })
  const answer = (value: string | number | null) => {
    for (const receive of answers) receive(value)
    return checkedIn(group)
  }
  expect(answer(null)).toEqual([false, true, false])
  expect(answer(0)).toEqual([false, true, false])
  expect(answer('0')).toEqual([true, false, false])
  expect(answer('two')).toEqual([false, false, true])
  expect(onChange).not.toHaveBeenCalled()

  const [none, one, two] = buttonsIn(group)
  await userEvent.click(none!.labels![0]!)
  expect([checkedIn(group), onChange.mock.calls.length]).toEqual([[true, false, false], 1])
  expect(inputRadiobutton(none, 'serialize')).toBe('level%20%26%20side=on')
  expect(inputRadiobutton(two, 'serialize')).toBe(null)
  inputRadiobutton([none!, one!, two!], 'reset')
  expect(checkedIn(group)).toEqual([false, true, false])
})

test('a label chooses its own button, also where another one has the same id', () => {
  const buttons = [{ id: 'yes', label: 'Yes' }]
  const groups = ['page', 'dialog'].map(name => newInputRadiobuttonGroup(document.body, { name, buttons }))
  groups[1]!.querySelector('label')!.click()
  expect(groups.map(checkedIn)).toEqual([[false], [true]])
})

test('what the user chose before the answer came stays, until there is another one', () => {
  const answers: ((value: number) => void)[] = []
  const group = newInputRadiobuttonGroup(document.body, {
    name: 'floor',
    buttons: [{ value: 1 }, { value: 2 }],
    value: answer => answers.push(answer),
  })
  buttonsIn(group)[1]!.click()
  const seen = [1, 1].map(value => {
    for (const receive of answers) receive(value)
    return checkedIn(group)
  })
  expect(seen).toEqual([
    [false, true],
    [true, false],
  ])
})

test('a group stands in lines or on one, is disabled as a whole, and is made anew with new buttons', () => {
  const buttons = [{ value: 1, label: 'One', onChange: 'save' as never }, { value: 2 }]
  const group = newInputRadiobuttonGroup(document.body, { buttons, label: 'Floor', disabled: true })
  expect([group.querySelectorAll('br').length, buttonsIn(group).every(button => button.disabled)]).toEqual([2, true])
  inputRadiobuttonGroup(group, { buttons, inline: true })
  expect([group.querySelectorAll('br').length, buttonsIn(group).length]).toEqual([0, 2])
  expect(group.getAttribute('aria-label')).toBe('Floor')
  const { right, top } = buttonsIn(group)[0]!.getBoundingClientRect()
  expect(document.elementFromPoint(right + 4, top + 10)!.textContent).toBe('One')
})

test('a switch is undecided at first, and tells of each tap that changes it', async () => {
  const onFocus = vi.fn()
  const onChange = vi.fn()
  const element = newInputBoolean(document.body, { name: 'heating', label: 'Heating', onFocus })
  element.addEventListener('change', onChange)
  const track = element.querySelector<HTMLElement>('.booleanSwitch')!
  const sides = () => [...element.querySelectorAll('.selected')].map(side => side.textContent)
  expect([inputBoolean(element, 'serialize'), sides(), track.className]).toEqual(['heating=false', [], 'booleanSwitch'])

  await userEvent.keyboard(' ')
  expect([inputBoolean(element, 'value'), sides(), onChange.mock.calls.length]).toEqual([true, ['True'], 1])
  for (let tap = 0; tap < 2; tap++) element.querySelector<HTMLElement>('.switchLabel')!.click()
  expect([inputBoolean(element, 'value'), sides(), onChange.mock.calls.length]).toEqual([false, ['False'], 2])

  inputBoolean(element, { trueLabel: 'On' })
  track.blur()
  element.querySelector<HTMLElement>('.booleanSwitch')!.click()
  expect([sides(), onChange.mock.calls.length, onFocus.mock.calls.at(-1)![1]]).toEqual([['On'], 3, element])
  inputBoolean(element, 'value', null)
  expect([element.hasAttribute('data-value'), sides()]).toEqual([false, ['False']])
  // The text is true when it is read, and not on the screen.
  inputBoolean(element, 'value', 'true')
  element.querySelector<HTMLElement>('.switchLabel:last-child')!.click()
  expect([sides(), onChange.mock.calls.length]).toEqual([['On'], 3])
})

test('a switch that was made read-only can be opened for changes', () => {
  const element = newInputBoolean(document.body, { value: true, readonly: true })
  const press = () => {
    for (const part of element.querySelectorAll<HTMLElement>('.switchLabel, .booleanSwitch')) part.click()
    return inputBoolean(element, 'value')
  }
  expect(press()).toBe(true)
  inputBoolean(element, 'readonly', false)
  element.querySelector<HTMLElement>('.booleanSwitch')!.click()
  expect(inputBoolean(element, 'value')).toBe(false)
})
