/**
 * Whether the user is busy in a part of the page: typing, pressing a button, or using a window that was opened over it.
 * Code that wants to replace that part, or to open a window over it, waits until the user has finished. Otherwise their
 * next letters or their click would be lost.
 */
import { listen, raise } from '../core/events.ts'

declare module '../core/events.ts' {
  interface Events {
    /** Raised on the document when the user has finished something: a press, typing, the use of a window, or a save. */
    workEnded: null
  }
}

export const isInUse = (part: Element) =>
  isPressed(part) || (isTyping() && part.contains(document.activeElement)) || isCovered(part)

export const isPressed = (part: Node) => pressedNode !== undefined && part.contains(pressedNode)

/**
 * Whether the element is in a hidden part of the page, or in one that is inert because a window covers it. While a
 * window is loading, inert parts don't count, because the user can't be busy in that window.
 */
export function isCovered({ parentElement }: Element): boolean {
  const isWindowLoading = document.querySelector('.window[aria-busy="true"]') !== null
  const coveredParts = isWindowLoading ? '[hidden]' : '[hidden], [inert]'
  return parentElement?.closest(coveredParts) != null
}

/**
 * Runs the action once, as soon as `isAllowed` returns true. Checks now and at each `workEnded`, until `signal` is aborted.
 */
export function runWhen(isAllowed: () => boolean, action: () => void, signal?: AbortSignal): void {
  const runIfAllowed = () => {
    const hasLifetimeEnded = signal?.aborted === true
    if (!hasLifetimeEnded && !isAllowed()) return
    document.removeEventListener('workEnded', runIfAllowed)
    if (!hasLifetimeEnded) action()
  }
  document.addEventListener('workEnded', runIfAllowed)
  runIfAllowed()
}

export const raiseWorkEnded = () => raise(document, 'workEnded')

/** Waits for the next task: only then are the new focus, the remaining windows and the effects of a click known. */
const raiseWorkEndedSoon = () => setTimeout(raiseWorkEnded)

/**
 * Where the pointer or the space bar went down. The press lasts until the `click` event, because the browser raises
 * none if the element is replaced before.
 */
let pressedNode: Node | undefined
let isTouch = false
let clickTimeout: ReturnType<typeof setTimeout> | undefined

/** On a touch screen, `click` follows some time after `pointerup`, or not at all. In milliseconds. */
const longestWaitForClick = 350

function onPointerDown({ target, isPrimary, pointerType }: PointerEvent): void {
  if (!isPrimary) return
  beginPress(target)
  isTouch = pointerType !== 'mouse'
}

function onPointerUp({ isPrimary }: PointerEvent): void {
  if (isPrimary) endPressAfterClick()
}

function onKeyDown({ key, target }: KeyboardEvent): void {
  if (key === ' ' && !isTyping()) beginPress(target)
}

function onKeyUp({ key }: KeyboardEvent): void {
  if (key === ' ') endPressAfterClick()
}

function beginPress(target: EventTarget | null): void {
  clearTimeout(clickTimeout)
  pressedNode = target as Node
}

function endPressAfterClick(): void {
  clearTimeout(clickTimeout)
  clickTimeout = setTimeout(endPress, longestWaitForClick)
}

function endPress(): void {
  if (!pressedNode) return
  clearTimeout(clickTimeout)
  pressedNode = undefined
  raiseWorkEndedSoon()
}

const beforeOtherListeners = { capture: true, passive: true }
addEventListener('pointerdown', onPointerDown, beforeOtherListeners)
addEventListener('pointerup', onPointerUp, beforeOtherListeners)
addEventListener('keydown', onKeyDown, beforeOtherListeners)
addEventListener('keyup', onKeyUp, beforeOtherListeners)
for (const type of ['click', 'pointercancel', 'contextmenu']) addEventListener(type, endPress, beforeOtherListeners)
// When the browser's window loses the focus, another window may receive the end of the press.
addEventListener('blur', endPress)

addEventListener('focusout', raiseWorkEndedSoon)
listen(document, 'closed', raiseWorkEndedSoon)

/** An organisation's field that has the focus, but isn't used: the user has tapped elsewhere since the last letter. */
let idleField: Element | null = null

/**
 * Some phones leave the focus in a text field when the user taps something else. Our own fields lose the focus then,
 * and so save their text. An organisation's field keeps it, because its scripts may rely on that, for example to let
 * people enter one line after the other. If a listener has prevented the event's default, all fields keep the focus.
 */
function onMouseDown({ target, defaultPrevented }: MouseEvent): void {
  const focused = document.activeElement
  idleField = null
  if (!isTouch || defaultPrevented || !focused || focused.contains(target as Node)) return
  if (focused.matches('[data-role]')) endTyping()
  else idleField = focused
}

const resetIdleField = () => {
  idleField = null
}

addEventListener('mousedown', onMouseDown)
for (const type of ['keydown', 'input']) addEventListener(type, resetIdleField, beforeOtherListeners)

const inputsWithoutText = ['button', 'checkbox', 'file', 'image', 'radio', 'range', 'reset', 'submit']
  .map(type => `[type="${type}"]`)
  .join()
const writableFields = `input:not(${inputsWithoutText}, [readonly]), textarea:not([readonly]), [contenteditable]`

/**
 * Whether the focus is in a field that takes letters. Read-only fields don't count: some fields are read-only while
 * their text is being saved.
 */
export function isTyping(): boolean {
  const focused = document.activeElement
  return focused !== idleField && focused?.matches(writableFields) === true
}

/** Takes the focus out of the field that the user types in: that makes the field save its text. */
export function endTyping(): void {
  if (isTyping()) (document.activeElement as HTMLElement).blur()
}

/**
 * Runs the action as soon as the user neither types nor presses anything. Popups open this way, because they take the
 * focus: the user's next letters, or a click that has begun, would be lost.
 */
export const runAfterTyping = (action: () => void) => runWhen(() => !isTyping() && !isPressed(document), action)
