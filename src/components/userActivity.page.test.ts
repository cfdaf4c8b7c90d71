import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { isInUse, isTyping, runAfterTyping, runWhen } from './userActivity.ts'

let field: HTMLInputElement
let button: HTMLElement

beforeEach(() => {
  document.body.innerHTML = '<form><input></form><div><button type="button">Add</button></div>'
  field = document.querySelector('input')!
  field.setAttribute('data-role', 'inputText')
  button = document.querySelector('button')!
})
afterEach(() => {
  vi.useRealTimers()
})

/** Raises one of the events of a press with a finger. */
const firePointerEvent = (type: string, options: PointerEventInit = {}) =>
  button.dispatchEvent(
    new PointerEvent(type, { bubbles: true, cancelable: true, isPrimary: true, pointerType: 'touch', ...options }),
  )

test.each([
  ['with its click, which comes later', () => firePointerEvent('click'), 0],
  ['when the page starts to scroll', () => firePointerEvent('pointercancel'), 0],
  ['when another window gets the focus, and the end of the press', () => window.dispatchEvent(new Event('blur')), 0],
  ['after a while without a click', () => {}, 350],
])('a press ends %s', (_description, endPress, remainingTime) => {
  vi.useFakeTimers()
  const [onButtonFree, onFormFree] = [vi.fn(), vi.fn()]
  firePointerEvent('pointerdown')
  runWhen(() => !isInUse(button.parentElement!), onButtonFree)
  runWhen(() => !isInUse(field.form!), onFormFree)
  firePointerEvent('pointerup')
  vi.advanceTimersByTime(100)
  expect([onButtonFree.mock.calls.length, onFormFree.mock.calls.length]).toEqual([0, 1])
  endPress()
  // Listeners of the click run first.
  expect(onButtonFree).not.toHaveBeenCalled()
  vi.advanceTimersByTime(remainingTime)
  expect(onButtonFree).toHaveBeenCalledTimes(1)
})

test('`runAfterTyping` waits for the click of a press with the mouse or the space bar', () => {
  vi.useFakeTimers()
  const fireSpaceKey = (type: string) => button.dispatchEvent(new KeyboardEvent(type, { key: ' ', bubbles: true }))
  for (const [beginPress, endPress] of [
    [
      () => firePointerEvent('pointerdown', { pointerType: 'mouse' }),
      () => firePointerEvent('pointerup', { pointerType: 'mouse' }),
    ],
    [() => fireSpaceKey('keydown'), () => fireSpaceKey('keyup')],
  ] as const) {
    const action = vi.fn()
    beginPress()
    runAfterTyping(action)
    endPress()
    vi.advanceTimersByTime(100)
    expect(action).not.toHaveBeenCalled()
    firePointerEvent('click')
    vi.advanceTimersByTime(0)
    expect(action).toHaveBeenCalledTimes(1)
  }
})

test('a press also ends if the space bar goes down on a button and comes up in a text field', () => {
  vi.useFakeTimers()
  const action = vi.fn()
  const fireSpaceKey = (type: string, target: Element) =>
    target.dispatchEvent(new KeyboardEvent(type, { key: ' ', bubbles: true }))
  fireSpaceKey('keydown', button)
  field.focus()
  fireSpaceKey('keyup', field)
  field.blur()
  runAfterTyping(action)
  vi.advanceTimersByTime(400)
  expect(action).toHaveBeenCalledTimes(1)
})

test.each([
  ['by touch takes the focus out of the field, even on phones that would leave it there', 'touch', false, false],
  ['by touch leaves the focus if a listener prevents its default', 'touch', true, true],
  ['with the mouse leaves the focus to the browser: it may be on a scroll bar', 'mouse', false, true],
])('a press beside a text field %s', (_outcome, pointerType, isPrevented, isStillTyping) => {
  button.addEventListener('mousedown', event => isPrevented && event.preventDefault())
  field.focus()
  firePointerEvent('pointerdown', { pointerType })
  firePointerEvent('mousedown')
  expect(isTyping()).toBe(isStillTyping)
  firePointerEvent('pointercancel')
})

test('an organisation’s field keeps the focus after a tap beside it, but counts as idle until the next letter', () => {
  field.removeAttribute('data-role')
  field.focus()
  const tap = (target: Element) => {
    for (const type of ['pointerdown', 'mousedown', 'click']) {
      target.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, pointerType: 'touch' }))
    }
  }
  const typingStates = [isTyping()]
  for (const doNextStep of [
    () => tap(button),
    () => field.dispatchEvent(new Event('input')),
    () => tap(button),
    () => tap(field),
  ]) {
    doNextStep()
    typingStates.push(isTyping())
  }
  expect([typingStates, document.activeElement]).toEqual([[true, false, true, false, true], field])
})

test('an action that waits for a part of the page doesn’t run after its signal is aborted', () => {
  const [lifetime, action] = [new AbortController(), vi.fn()]
  button.parentElement!.hidden = true
  runWhen(() => !isInUse(button), action, lifetime.signal)
  lifetime.abort()
  button.parentElement!.hidden = false
  document.dispatchEvent(new CustomEvent('workEnded'))
  expect(action).not.toHaveBeenCalled()
})
