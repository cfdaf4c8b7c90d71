import { afterEach, expect, test, vi } from 'vitest'
import '../theme.css'
import { runOn } from '../../../test/runOn.ts'
import { type ButtonOptions, button, newButton, newButtonPrepend } from './button.ts'
import { newButtonGroup } from './buttonGroup.ts'

afterEach(() => void vi.restoreAllMocks())

const shownBy = (options: ButtonOptions) => (newButton(document.body, options) as HTMLInputElement).value

test.each<[ButtonOptions, string]>([
  [{ label: 'Save', icon: 'save' }, '✔\ufe0e\u00a0\u00a0Save'],
  [{ label: 'Save', icon: 'save', iconPosition: 'right' }, 'Save\u00a0\u00a0✔\ufe0e'],
  [{ icon: 'constructor' }, '❚\u00a0\u00a0'],
  [{ label: '<b>', iconUrl: 'a.svg' }, '<b>'],
])('%j shows %j', (options, shown) => {
  expect(shownBy(options)).toBe(shown)
})

test('a picture shows since framework 1.32, and gives way to a sign', () => {
  const classOf = (options: ButtonOptions) => newButton(document.body, options).className
  expect(classOf({ iconUrl: 'a"b.svg' })).toBe('customIcon')
  expect(classOf({ iconUrl: 'a.svg', icon: 'add' })).toBe('')
  runOn('1.31')
  expect(classOf({ iconUrl: 'a.svg' })).toBe('')
})

test('a disabled button hears no tap, and a second set-up makes it run its action no second time', () => {
  const onClick = vi.fn()
  const element = newButton(document.body, { label: 'Send', disabled: true, onClick })
  element.click()
  button(element, 'disabled', false)
  expect([button(element, 'disabled'), onClick.mock.calls.length]).toEqual([false, 0])
  button(element, { onClick, styleClass: 'delete' })
  button(element, 'disabled', null as never)
  element.click()
  expect(onClick).toHaveBeenCalledTimes(1)
  expect((element as HTMLInputElement).value).toBe('Send')
  expect(() => button(element, 'value' as never)).toThrow('component button has no method value')
})

test('a group aligns its buttons, and takes one in front of the others', () => {
  const group = newButtonGroup(document.body, { buttonsAlignment: 'right', noPadding: true, styleClass: 'a  b' })
  expect([...group.classList]).toEqual(['right', 'noPaddingBottom', 'noPaddingTop', 'a', 'b'])
  newButton(group, { label: 'Ok' })
  newButtonPrepend(group, { label: 'Cancel' })
  expect([...group.children].map(child => (child as HTMLInputElement).value)).toEqual(['Cancel', 'Ok'])
})

test('a long label goes on in a further line, and leaves the other buttons their words', () => {
  document.body.innerHTML = '<div style="width: 200px; display: flex"></div>'
  const [short, long] = ['Save', 'Send the lamp to its supplier'].map(label =>
    newButton(document.body.firstChild as Element, { label }),
  )
  const { height, right } = long!.getBoundingClientRect()
  expect([height > 44, right <= document.body.firstElementChild!.getBoundingClientRect().right]).toEqual([true, true])
  expect(short!.offsetHeight).toBe(long!.offsetHeight)
  expect(short!.offsetWidth).toBeGreaterThan(60)
})
