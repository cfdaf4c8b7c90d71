/**
 * A tap is meant for what one sees. Where something has changed under the finger, the second tap of a double tap would hit
 * what nobody has seen yet: it does nothing. Every page with components has this rule, and nobody has to call it.
 */

/** Within this time a press at the same place still belongs to the tap before, in milliseconds. */
export const doubleTapTime = 500
/** How far beside it that is, in pixels: half of what a thumb needs. */
const reach = 22

interface Press {
  control: Element
  /** The component around it. */
  holder: Element | null | undefined
  /** The page or the window that it is on: what another one shows is never the same, however alike. */
  layer: Element | null
  /** How many stand beside it, itself included. */
  siblings: number
  clientX: number
  clientY: number
  timeStamp: number
}

interface Tap extends Press {
  /** How many buttons said the same before it did anything. */
  twins: number
  /** Its control has gone with it, and not later with a server's answer. */
  isGoneAtOnce?: boolean
}

let newest: Press | undefined
/** The last press that has ended as a tap, and counted. */
let lastTap: Tap | undefined
let isHeldBack = false

/** What takes taps there, or else the component. */
const controlOf = (element: Element) =>
  element.closest('button, input, [tabindex="0"]') ?? element.closest('[data-role]') ?? element

const isOfComponent = ({ control, holder }: Press) =>
  [control, holder].some(it => it?.matches('[data-role]:not([data-role="page"], [data-role="pageContent"])'))

const textOf = (control: Element) => control.textContent || (control as HTMLInputElement).value

/** Without our own rows: there can be thousands, and each says something else. */
const buttons = 'button, input, [tabindex="0"]:not([data-role])'

/** How many buttons say the same, as the "Remove" of each row. */
function countTwins(control: Element): number {
  if (!control.matches(buttons)) return 0
  const text = textOf(control)
  const isTwin = (it: Element) => textOf(it) === text && it.getClientRects().length > 0
  return [...document.querySelectorAll(buttons)].filter(isTwin).length
}

const roleOf = ({ holder }: Press) => holder?.getAttribute('data-role')

/** The holder may have been drawn anew with it, as the row around a "+". */
const isSameHolder = (tap: Tap, press: Press) =>
  tap.holder === press.holder || (tap.isGoneAtOnce && tap.layer === press.layer && roleOf(tap) === roleOf(press))

/**
 * Whether what was tapped is drawn anew with each tap, as ".." in a list, the weeks to choose from, or what organisations
 * draw within one of ours. Where fewer stand there than before, the next one has only moved up.
 */
function isDrawnAnew(tap: Tap, press: Press): boolean {
  const [control, next] = [tap.control, press.control]
  if (control.getClientRects().length > 0 || !isSameHolder(tap, press)) return false
  if (textOf(control) === textOf(next) && countTwins(control) < tap.twins) return false
  if (!control.isConnected && control.isEqualNode(next)) return true
  return tap.siblings <= press.siblings && ![control, next].some(it => it.hasAttribute('data-role'))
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
    const parent = control.parentElement
    const holder = parent?.closest('[data-role]')
    const layer = control.closest('[data-role="page"], [data-role="popup"], [data-role="modal"]')
    newest = { control, holder, layer, siblings: parent?.childElementCount ?? 0, clientX, clientY, timeStamp }
    isHeldBack ||= lastTap !== undefined && isUnseen(newest, lastTap)
  }
  if (isHeldBack) {
    event.stopImmediatePropagation()
    // Neither does it move the focus. A finger scrolls as ever.
    if (isOfMouse) event.preventDefault()
  } else if (type === 'click' && newest) {
    const tap: Tap = { ...newest, timeStamp, twins: countTwins(newest.control) }
    setTimeout(() => (tap.isGoneAtOnce = !tap.control.isConnected))
    lastTap = tap
  }
}

// Not the end of a press: some wait for it, whatever was pressed.
for (const type of ['pointerdown', 'touchstart', 'mousedown', 'mouseup', 'click', 'dblclick'])
  addEventListener(type, follow as (event: Event) => void, { capture: true })

// Whoever types looks at what they do.
addEventListener('keydown', () => (lastTap = undefined), { capture: true, passive: true })
