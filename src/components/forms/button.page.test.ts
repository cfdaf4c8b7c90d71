import { expect, test, vi } from 'vitest'
import '../theme.css'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { type ButtonOptions, button, newButton, newButtonPrepend } from './button.ts'

const textOf = (element: HTMLElement) => (element as HTMLInputElement).value

test.each<[ButtonOptions, string]>([
  [{ label: 'Save', icon: 'save' }, '✔\ufe0e\u00a0\u00a0Save'],
  [{ label: 'Save', icon: 'save', iconPosition: 'right' }, 'Save\u00a0\u00a0✔\ufe0e'],
  [{ icon: 'constructor' }, '❚\u00a0\u00a0'],
  [{ label: '<b>', iconUrl: 'a.svg' }, '<b>'],
])('a button with %j has the text %j', (options, text) => {
  expect(textOf(newButton(document.body, options))).toBe(text)
})

test('shows a picture as its icon since framework 1.32, unless it has an icon character', () => {
  const classNameWith = (options: ButtonOptions) => newButton(document.body, options).className
  expect(classNameWith({ iconUrl: 'a"b.svg' })).toBe('customIcon')
  expect(classNameWith({ iconUrl: 'a.svg', icon: 'add' })).toBe('')
  setFrameworkVersion('1.31')
  expect(classNameWith({ iconUrl: 'a.svg' })).toBe('')
})

test('ignores clicks while disabled, and calls its listener once after a second set-up', () => {
  const onClick = vi.fn()
  const element = newButton(document.body, { label: 'Send', disabled: true, onClick })
  element.click()
  button(element, 'disabled', false)
  expect([button(element, 'disabled'), onClick.mock.calls.length]).toEqual([false, 0])
  button(element, { onClick, styleClass: 'delete' })
  button(element, 'disabled', null as never)
  element.click()
  expect(onClick).toHaveBeenCalledTimes(1)
  expect(textOf(element)).toBe('Send')
  expect(() => button(element, 'value' as never)).toThrow('component button has no method value')
})

test('wraps a long label, so that the other buttons in the row stay readable', () => {
  document.body.innerHTML = '<div style="width: 200px; display: flex"></div>'
  const row = document.body.firstElementChild!
  const shortButton = newButton(row, { label: 'Save' })
  const longButton = newButton(row, { label: 'Send the lamp to its supplier' })
  const { height, right } = longButton.getBoundingClientRect()
  expect([height > 44, right <= row.getBoundingClientRect().right]).toEqual([true, true])
  expect(shortButton.offsetHeight).toBe(longButton.offsetHeight)
  expect(shortButton.offsetWidth).toBeGreaterThan(60)
})

test('is also created in a list that contains a document fragment', () => {
  const fragment = new DocumentFragment()
  const list = [fragment] as unknown as Element[]
  newButton(list, { label: 'Ok' })
  newButtonPrepend(list, { label: 'Cancel' })
  expect([...fragment.children].map(child => textOf(child as HTMLElement))).toEqual(['Cancel', 'Ok'])
})
