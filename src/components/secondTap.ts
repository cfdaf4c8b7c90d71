/**
 * A tap is meant for what one sees. Where something has changed under the finger, the second tap of a double tap would hit
 * what nobody has seen yet: it does nothing. Every page with components has this rule, and nobody has to call it.
 */

import { isShown } from '../core/siblings.ts'

/** Within this time a press at the same place still belongs to the tap before, in milliseconds. */
export const doubleTapTime = 500
/** How far beside it that is, in pixels: half of what a thumb needs. */
const reach = 22

/** What stood at a place, and beside it: by that one knows a row again, however often it is drawn anew. */
interface Place {
  text: string
  beside: string[]
  siblings: number
}

interface Press {
  control: Element
  /** The component around it. */
  holder: Element | null | undefined
  /** The page or the window that it is on: what another one shows is never the same, however alike. */
  layer: Element | null
  /** It and what is around it, from the inside out. */
  places: Place[]
  clientX: number
  clientY: number
  timeStamp: number
}

interface Tap extends Press {
  /** Its control was still there after the click: what takes it away from then on may be a server's answer. */
  hasStayed?: boolean
}

let newest: Press | undefined
/** The last press that has ended as a tap, and counted. */
let lastTap: Tap | undefined
let isHeldBack = false

/** What takes taps there, or else the component. */
const controlOf = (element: Element) =>
  element.closest('button, input, a, [tabindex="0"]') ?? element.closest('[data-role]') ?? element

const isOfComponent = ({ control, holder }: Press) =>
  [control, holder].some(it => it?.matches('[data-role]:not([data-role="page"], [data-role="pageContent"])'))

/** The first words will do: a page can hold thousands of rows. */
function beginningOf(element: Element): string {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  let text = ''
  while (text.length < 100 && texts.nextNode()) text += texts.currentNode.nodeValue
  return text
}

function placesOf(control: Element): Place[] {
  const places: Place[] = []
  for (let it = control; it.parentElement; it = it.parentElement) {
    const beside = [it.previousElementSibling, it.nextElementSibling].filter(
      other => other && isShown(other),
    ) as Element[]
    places.push({
      text: beginningOf(it),
      beside: beside.map(beginningOf),
      siblings: it.parentElement.childElementCount,
    })
  }
  return places
}

const withoutNumbers = (text: string) => text.replace(/\d+/g, '')

/** Whether what stood beside it lies there now, as the next row after a "Remove". */
function hasMovedUp(tap: Tap, press: Press): boolean {
  const saysTheSame = tap.places[0]!.text === press.places[0]!.text
  return tap.places.some(({ text, beside, siblings }, level) => {
    const now = press.places[level]
    if (!now) return false
    if (now.siblings < siblings) return beside.some(other => withoutNumbers(other) === withoutNumbers(now.text))
    // Where weeks to choose from move along, the former one is beside it now.
    return now.text !== text && beside.includes(now.text) && (saysTheSame || !now.beside.includes(text))
  })
}

/** A component that takes taps itself. Any other around a tap holds what an organisation has made. */
const isOurs = (control: Element) => control.matches('[data-role]:is(input, [tabindex="0"])')

/**
 * Whether what was tapped is drawn anew with each tap, as ".." in a list, the weeks to choose from, or what organisations
 * draw within one of ours, often with the row around it.
 */
function isDrawnAnew(tap: Tap, press: Press): boolean {
  const [control, next] = [tap.control, press.control]
  if (isShown(control) || tap.layer !== press.layer) return false
  const isSameHolder = tap.holder === press.holder
  if (isOurs(control) || isOurs(next)) {
    if (!control.isEqualNode(next) || (!isSameHolder && tap.hasStayed)) return false
  } else if (!isSameHolder && control.textContent !== next.textContent) return false
  return !hasMovedUp(tap, press)
}

/** Whether the press is the second one of a double tap, and hits what has come since the first. */
function isUnseen(press: Press, tap: Tap): boolean {
  const { control, holder, clientX, clientY } = tap
  const distance = Math.hypot(press.clientX - clientX, press.clientY - clientY)
  if (press.timeStamp - tap.timeStamp > doubleTapTime || distance > reach || press.control === control) return false
  const there = document.elementFromPoint(clientX, clientY)
  const isThere = there && controlOf(there) === control
  // "-" lies beside "+", but a message's close button is not that of the message beneath.
  if (isThere && (press.holder === holder || control.contains(press.control))) return false
  // What organisations have put on a page, and changed there, is their own business.
  return (isOfComponent(tap) || isOfComponent(press)) && !isDrawnAnew(tap, press)
}

function follow(event: MouseEvent): void {
  const { type, clientX, clientY, timeStamp } = event
  const isOfMouse = /^mouse|click/.test(type)
  // Keys, scripts and screen readers click without a press.
  if (!event.isTrusted || (isOfMouse && event.detail === 0)) return
  if (type === 'pointerdown') isHeldBack = false
  // On a touch screen the mouse's events come when the finger is lifted, and hit what lies there by then.
  if (type === 'pointerdown' || type === 'mousedown') {
    const control = controlOf(event.target as Element)
    const holder = control.parentElement?.closest('[data-role]')
    const layer = control.closest('[data-role="page"], [data-role="popup"], [data-role="modal"]')
    newest = { control, holder, layer, places: placesOf(control), clientX, clientY, timeStamp }
    isHeldBack ||= lastTap !== undefined && isUnseen(newest, lastTap)
  }
  if (isHeldBack) {
    event.stopImmediatePropagation()
    // Neither does it move the focus. A finger scrolls as ever.
    if (isOfMouse) event.preventDefault()
  } else if (type === 'click' && newest) {
    const tap: Tap = { ...newest, timeStamp }
    setTimeout(() => (tap.hasStayed = isShown(tap.control)))
    lastTap = tap
  }
}

// Not the end of a press: some wait for it, whatever was pressed.
for (const type of ['pointerdown', 'touchstart', 'mousedown', 'mouseup', 'click', 'dblclick'])
  addEventListener(type, follow as (event: Event) => void, { capture: true })

// Whoever types looks at what they do.
addEventListener('keydown', () => (lastTap = undefined), { capture: true, passive: true })
