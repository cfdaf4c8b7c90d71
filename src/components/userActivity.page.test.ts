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

/** As a thumb makes them, one by one. */
const press = (type: string, options: PointerEventInit = {}) =>
  button.dispatchEvent(
    new PointerEvent(type, { bubbles: true, cancelable: true, isPrimary: true, pointerType: 'touch', ...options }),
  )

test.each([
  ['its click, which comes later', () => press('click'), 0],
  ['the start of scrolling', () => press('pointercancel'), 0],
  ['another window, which gets its end', () => window.dispatchEvent(new Event('blur')), 0],
  ['a while without a click', () => {}, 350],
])('a press ends with %s', (_end, end, time) => {
  vi.useFakeTimers()
  const [onButton, onForm] = [vi.fn(), vi.fn()]
  press('pointerdown')
  runWhen(() => !isInUse(button.parentElement!), onButton)
  runWhen(() => !isInUse(field.form!), onForm)
  press('pointerup')
  vi.advanceTimersByTime(100)
  expect([onButton.mock.calls.length, onForm.mock.calls.length]).toEqual([0, 1])
  end()
  // Whoever hears the click comes first.
  expect(onButton).not.toHaveBeenCalled()
  vi.advanceTimersByTime(time)
  expect(onButton).toHaveBeenCalledTimes(1)
})

test('what comes over the page leaves who presses a key or the pointer their click', () => {
  vi.useFakeTimers()
  const key = (type: string) => button.dispatchEvent(new KeyboardEvent(type, { key: ' ', bubbles: true }))
  for (const [begin, end] of [
    [() => press('pointerdown', { pointerType: 'mouse' }), () => press('pointerup', { pointerType: 'mouse' })],
    [() => key('keydown'), () => key('keyup')],
  ] as const) {
    const act = vi.fn()
    begin()
    runAfterTyping(act)
    end()
    vi.advanceTimersByTime(100)
    expect(act).not.toHaveBeenCalled()
    press('click')
    vi.advanceTimersByTime(0)
    expect(act).toHaveBeenCalledTimes(1)
  }
})

test('the space bar may go down on a button and come up in a text field', () => {
  vi.useFakeTimers()
  const act = vi.fn()
  const key = (type: string, target: Element) =>
    target.dispatchEvent(new KeyboardEvent(type, { key: ' ', bubbles: true }))
  key('keydown', button)
  field.focus()
  key('keyup', field)
  field.blur()
  runAfterTyping(act)
  vi.advanceTimersByTime(400)
  expect(act).toHaveBeenCalledTimes(1)
})

test.each([
  ['ends the typing on a phone that would leave the focus there', 'touch', false, false],
  ['leaves who holds it back the focus', 'touch', true, true],
  ['is the browser’s business with a mouse, which may be on a scroll bar', 'mouse', false, true],
])('a tap beside a text field %s', (_outcome, pointerType, isHeldBack, stillTypes) => {
  button.addEventListener('mousedown', event => isHeldBack && event.preventDefault())
  field.focus()
  press('pointerdown', { pointerType })
  press('mousedown')
  expect(isTyping()).toBe(stillTypes)
  press('pointercancel')
})

test('an organisation’s own field keeps the focus after a tap beside it, and rests until the next letter', () => {
  field.removeAttribute('data-role')
  field.focus()
  const tap = (target: Element) => {
    for (const type of ['pointerdown', 'mousedown', 'click']) {
      target.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, pointerType: 'touch' }))
    }
  }
  const states = [isTyping()]
  for (const act of [
    () => tap(button),
    () => field.dispatchEvent(new Event('input')),
    () => tap(button),
    () => tap(field),
  ]) {
    act()
    states.push(isTyping())
  }
  expect([states, document.activeElement]).toEqual([[true, false, true, false, true], field])
})

test('what waits for a part of the page doesn’t come any more when the life has ended that it was for', () => {
  const [life, act] = [new AbortController(), vi.fn()]
  button.parentElement!.hidden = true
  runWhen(() => !isInUse(button), act, life.signal)
  life.abort()
  button.parentElement!.hidden = false
  document.dispatchEvent(new CustomEvent('workEnded'))
  expect(act).not.toHaveBeenCalled()
})
