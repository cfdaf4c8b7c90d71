/*
 * Checks the form text, the reset and the label of single radio buttons, using real DOM buttons
 * and clicks.
 */
import { expect, test } from 'vitest'
import { inputRadiobutton, newInputRadiobutton } from './inputRadiobutton.ts'

test('serialises only a selected button, and returns to its initial state', () => {
  const name = 'level & side'
  const options = [{ value: 0 }, { value: 1, checked: true }, { value: 'two' }]
  const buttons = options.map(option => newInputRadiobutton(document.body, { ...option, name }) as HTMLInputElement)
  const checkedStates = () => buttons.map(button => button.checked)
  buttons[0]!.click()
  // The value 0 isn't written to the button, so the browser's default "on" is sent. The name is
  // percent-encoded.
  expect(inputRadiobutton(buttons[0], 'serialize')).toBe('level%20%26%20side=on')
  expect(inputRadiobutton(buttons[2], 'serialize')).toBe(null)
  inputRadiobutton(buttons, 'reset')
  expect(checkedStates()).toEqual([false, true, false])
})

test('is selected by its own label, even if another button has the same id', () => {
  // The names differ, so selecting one button can't deselect the other, and the result depends
  // only on which button the label belongs to.
  const buttons = ['page', 'dialog'].map(name => newInputRadiobutton(document.body, { id: 'yes', label: 'Yes', name }))
  const labels = document.querySelectorAll<HTMLElement>('label[for="yes"]')
  labels[1]!.click()
  expect(buttons.map(button => (button as HTMLInputElement).checked)).toEqual([false, true])
})
