import { expect, test } from 'vitest'
import { newButton, newButtonPrepend } from './button.ts'
import { newButtonGroup } from './buttonGroup.ts'

test('has a class for its alignment and padding, and accepts buttons at both ends', () => {
  const group = newButtonGroup(document.body, { buttonsAlignment: 'right', noPadding: true, styleClass: 'a  b' })
  expect([...group.classList]).toEqual(['right', 'noPaddingBottom', 'noPaddingTop', 'a', 'b'])
  newButton(group, { label: 'Ok' })
  newButtonPrepend(group, { label: 'Cancel' })
  expect([...group.children].map(button => (button as HTMLInputElement).value)).toEqual(['Cancel', 'Ok'])
})
