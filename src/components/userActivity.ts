/**
 * Observes whether the user is busy in a part of the page: typing, pressing a button, or using a window that covers the
 * part. Code that wants to replace such a part, or to open a window over it, waits until the user has finished.
 * Otherwise, the click or the next letters would be lost.
 */
import { listen, raise } from '../core/events.ts'

declare module '../core/events.ts' {
  interface Events {
    /** Raised on the document when the user has finished something: a press, typing, the use of a window, or a save. */
    workEnded: null
  }
}

/** Whether the user is busy in this part of the page. */
export const isInUse = (part: Element) =>
  isPressed(part) || (isTyping() && part.contains(document.activeElement)) || isCovered(part)

export const isPressed = (part: Node) => pressedNode !== undefined && part.contains(pressedNode)

/**
 * Whether the element is in a hidden part of the page, or in a part that is inert because a window covers it. The user
 * is then busy in the window. While a window is loading, inert parts don't count, because the user can't do anything in
 * that window yet.
 */
export function isCovered({ parentElement }: Element): boolean {
  const isWindowLoading = document.querySelector('.window[aria-busy="true"]') !== null
  const coveredParts = isWindowLoading ? '[hidden]' : '[hidden], [inert]'
  return parentElement?.closest(coveredParts) != null
}

/**
 * Runs the action once, as soon as `isAllowed` returns true. `isAllowed` is called immediately and after each
 * `workEnded` event, until `signal` is aborted.
 */
export function runWhen(isAllowed: () => boolean, action: () => void, signal?: AbortSignal): void {
  const runIfAllowed = () => {
    if (signal?.aborted || !isAllowed()) return
    document.removeEventListener('workEnded', runIfAllowed)
    action()
  }
  document.addEventListener('workEnded', runIfAllowed, signal && { signal })
  runIfAllowed()
}

export const raiseWorkEnded = () => raise(document, 'workEnded')

/** Raises `workEnded` in the next task, when the focus has moved, and the listeners of a click have run. */
const raiseWorkEndedSoon = () => setTimeout(raiseWorkEnded)

/**
 * The node on which the user has pressed the pointer or the space bar. It is kept until the `click` event, and must not
 * be replaced before that event: otherwise, the browser wouldn't raise it.
 */
let pressedNode: Node | undefined
/** Whether the last press was made with a finger or a pen. */
let isTouch = false
let pressTimer: ReturnType<typeof setTimeout> | undefined

/**
 * The longest time between `pointerup` and `click`, in milliseconds. On a touch screen, `click` comes later than with a
 * mouse, or not at all.
 */
const clickTimeout = 350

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
  clearTimeout(pressTimer)
  pressedNode = target as Node
}

/** Ends the press with its `click` event, or after a timeout if that event doesn't come. */
function endPressAfterClick(): void {
  clearTimeout(pressTimer)
  pressTimer = setTimeout(endPress, clickTimeout)
}

function endPress(): void {
  if (!pressedNode) return
  clearTimeout(pressTimer)
  pressedNode = undefined
  raiseWorkEndedSoon()
}

const beforeOtherListeners = { capture: true, passive: true }
addEventListener('pointerdown', onPointerDown, beforeOtherListeners)
addEventListener('pointerup', onPointerUp, beforeOtherListeners)
addEventListener('keydown', onKeyDown, beforeOtherListeners)
addEventListener('keyup', onKeyUp, beforeOtherListeners)
for (const type of ['click', 'pointercancel', 'contextmenu']) addEventListener(type, endPress, beforeOtherListeners)
// When another browser window gets the focus during a press, that window may receive the events that end the press.
addEventListener('blur', endPress)

addEventListener('focusout', raiseWorkEndedSoon)
listen(document, 'closed', raiseWorkEndedSoon)

/**
 * A field that isn't one of the framework's components, and still has the focus although the user has tapped elsewhere.
 * The user no longer types there.
 */
let idleField: Element | null = null

/**
 * Some phones leave the focus in a text field when the user taps something else. If the field is one of the framework's
 * components (with `data-role`), this function removes the focus, so that the field saves its text. Fields that
 * organisations' scripts have created keep the focus, because the scripts may rely on it, for example to let users
 * enter one line after the other. All fields keep the focus if a listener has called `preventDefault`.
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
 * Whether the focus is in a field that accepts text. Read-only fields don't count: some fields are read-only while
 * their text is being saved.
 */
export function isTyping(): boolean {
  const focused = document.activeElement
  return focused !== idleField && focused?.matches(writableFields) === true
}

/** Removes the focus from the field in which the user types, so that the field saves its text. */
export function endTyping(): void {
  if (isTyping()) (document.activeElement as HTMLElement).blur()
}

/**
 * Runs the action as soon as the user neither types nor presses anything. Use this for popups that open by themselves,
 * such as error messages: they take the focus, and the user's next letters or a click that has begun would be lost.
 */
export const runAfterTyping = (action: () => void) => runWhen(() => !isTyping() && !isPressed(document), action)
