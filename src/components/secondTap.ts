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
  /** How many stand beside it, itself included. */
  siblings: number
  clientX: number
  clientY: number
  timeStamp: number
}

let newest: Press | undefined
/** The last press that has ended as a tap, and counted. */
let lastTap: Press | undefined
let isHeldBack = false

/** What takes taps there, or else the component. */
const controlOf = (element: Element) =>
  element.closest('button, input, [tabindex="0"]') ?? element.closest('[data-role]') ?? element

const isOfComponent = ({ control, holder }: Press) =>
  [control, holder].some(it => it?.matches('[data-role]:not([data-role="page"], [data-role="pageContent"])'))

/**
 * Whether a component has drawn its parts anew, as the weeks to choose from, or an organisation its own within one of ours.
 * Where fewer stand there than before, the next one has only moved up.
 */
const isPartDrawnAnew = (tap: Press, press: Press) =>
  tap.holder === press.holder &&
  tap.siblings <= press.siblings &&
  tap.control.getClientRects().length === 0 &&
  ![tap.control, press.control].some(it => it.hasAttribute('data-role'))

/** Whether the press is the second one of a double tap, and hits what has come since the first. */
function isUnseen(press: Press, tap: Press): boolean {
  const { control, holder, clientX, clientY } = tap
  const distance = Math.hypot(press.clientX - clientX, press.clientY - clientY)
  if (press.timeStamp - tap.timeStamp > doubleTapTime || distance > reach || press.control === control) return false
  const there = document.elementFromPoint(clientX, clientY)
  // Some are built anew with each tap, as ".." in a list.
  const isThere = control.isConnected ? there && controlOf(there) === control : control.isEqualNode(press.control)
  // "-" lies beside "+", but a message's close button is not that of the message beneath.
  if (isThere && (press.holder === holder || control.contains(press.control))) return false
  // What organisations have put on a page, and changed there, is their own business.
  return (isOfComponent(tap) || isOfComponent(press)) && !isPartDrawnAnew(tap, press)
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
    newest = { control, holder, siblings: parent?.childElementCount ?? 0, clientX, clientY, timeStamp }
    isHeldBack ||= lastTap !== undefined && isUnseen(newest, lastTap)
  }
  if (isHeldBack) {
    event.stopImmediatePropagation()
    // Neither does it move the focus. A finger scrolls as ever.
    if (isOfMouse) event.preventDefault()
  } else if (type === 'click' && newest) lastTap = { ...newest, timeStamp }
}

// Not the end of a press: some wait for it, whatever was pressed.
for (const type of ['pointerdown', 'touchstart', 'mousedown', 'mouseup', 'click', 'dblclick'])
  addEventListener(type, follow as (event: Event) => void, { capture: true })

// Whoever types looks at what they do.
addEventListener('keydown', () => (lastTap = undefined), { capture: true, passive: true })
