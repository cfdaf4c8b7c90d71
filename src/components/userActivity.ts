/**
 * Whether somebody is at work on a part of the page: they hold the pointer down in it, they type in it, or a window or a
 * dialog that may have been opened from it covers it. Whoever would exchange that part, or come over it, waits: a click
 * would be lost, or letters.
 */
import { listen, raise } from '../core/events.ts'

declare module '../core/events.ts' {
  interface Events {
    /** On the document: something that others may have waited for has ended, such as a press, typing, a window or a save. */
    workEnded: null
  }
}

export const isInUse = (part: Element) =>
  isPressed(part) || (isTyping() && part.contains(document.activeElement)) || isCovered(part)

export const isPressed = (part: Node) => pressed !== undefined && part.contains(pressed)

/** What hides or rests by itself is not covered, and a window that is loading covers nobody's work, in it or beneath. */
export function isCovered({ parentElement }: Element): boolean {
  const isLoading = document.querySelector('.window[aria-busy="true"]') !== null
  return parentElement?.closest(isLoading ? '[hidden]' : '[hidden], [inert]') != null
}

/** Acts as soon as it may: now, or when something has ended. Never after the life has ended. */
export function runWhen(mayAct: () => boolean, act: () => void, life?: AbortSignal): void {
  const attempt = () => {
    if (!life?.aborted && !mayAct()) return
    document.removeEventListener('workEnded', attempt)
    if (!life?.aborted) act()
  }
  document.addEventListener('workEnded', attempt)
  attempt()
}

export const raiseWorkEnded = () => raise(document, 'workEnded')

/** Where the focus goes, and which window is left, is known a turn later. So is what a click has done. */
const tellSoon = () => setTimeout(raiseWorkEnded)

/** What the pointer or the space bar went down on, until its click has come: a click needs that element to the end. */
let pressed: Node | undefined
let isTouch = false
let lastRelease: ReturnType<typeof setTimeout> | undefined

/** On a touch screen the click comes after the end of the press, or never. */
const longestWaitForClick = 350

const early = { capture: true, passive: true }
const onPress = ({ target, isPrimary, pointerType }: PointerEvent) => {
  if (!isPrimary) return
  beginPress(target)
  isTouch = pointerType !== 'mouse'
}
const onRelease = ({ isPrimary }: PointerEvent) => {
  if (isPrimary) awaitClick()
}
const onKey = ({ type, key, target }: KeyboardEvent) => {
  if (key !== ' ') return
  if (type === 'keyup') awaitClick()
  else if (!isTyping()) beginPress(target)
}
function beginPress(target: EventTarget | null): void {
  clearTimeout(lastRelease)
  pressed = target as Node
}
function awaitClick(): void {
  clearTimeout(lastRelease)
  lastRelease = setTimeout(endPress, longestWaitForClick)
}
function endPress(): void {
  if (!pressed) return
  clearTimeout(lastRelease)
  pressed = undefined
  tellSoon()
}
addEventListener('pointerdown', onPress, early)
addEventListener('pointerup', onRelease, early)
for (const type of ['keydown', 'keyup'] as const) addEventListener(type, onKey, early)
for (const end of ['click', 'pointercancel', 'contextmenu']) addEventListener(end, endPress, early)
// That of the window: another one may get the end of the press.
addEventListener('blur', endPress)

addEventListener('focusout', tellSoon)
listen(document, 'closed', tellSoon)

/** An organisation's own field that has the focus, but no letters since the last tap beside it. */
let restingField: Element | null = null

// Some phones leave the focus in a text field when a button is tapped. Who holds a press back keeps it on purpose, and an
// organisation may count on it for a field of its own, where people write one line after the other.
addEventListener('mousedown', ({ target, defaultPrevented }) => {
  const focused = document.activeElement
  restingField = null
  if (!isTouch || defaultPrevented || !focused || focused.contains(target as Node)) return
  if (focused.matches('[data-role]')) endTyping()
  else restingField = focused
})
for (const type of ['keydown', 'input']) addEventListener(type, () => (restingField = null), early)

const notTyped = ['button', 'checkbox', 'file', 'image', 'radio', 'range', 'reset', 'submit']
  .map(type => `[type="${type}"]`)
  .join()

/** Whether letters go into a field. While its text is being stored it may take none. */
export function isTyping(): boolean {
  const fields = `input:not(${notTyped}, [readonly]), textarea:not([readonly]), [contenteditable]`
  const focused = document.activeElement
  return focused !== restingField && focused?.matches(fields) === true
}

/** What was typed counts: a field commits it when it loses the focus. */
export function endTyping(): void {
  if (isTyping()) (document.activeElement as HTMLElement).blur()
}

/** For what comes over the page: it would take the letters that follow, or the click that has begun. */
export const runAfterTyping = (act: () => void) => runWhen(() => !isTyping() && !isPressed(document), act)
