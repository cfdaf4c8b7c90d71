/**
 * Ignores the second tap of a double tap if the first one has changed what is under the finger. For example, the user
 * double-taps "Open", and the second tap would hit "Delete" in the dialog that has opened, before the user has seen it.
 *
 * The second tap counts if it hits what the user expects:
 * - the same control, or one beside it in the same component, such as "-" beside "+"
 * - a new version of the same control, if its surroundings are redrawn with each tap: "+" in a row, ".." in a list of
 *   folders, or the next week in a week picker
 * - a control outside the framework's components: an organisation's script has created it and may expect quick taps
 *
 * After a tap on "Remove" in a row, the "Remove" of the next row is under the finger: there, the second tap is ignored.
 *
 * Importing this file is enough: it adds listeners to the window.
 */
import { isShown } from '../core/siblings.ts'

/** The longest time between the two taps of a double tap, in milliseconds. */
export const doubleTapTime = 500
/** The longest distance between the two taps of a double tap, in pixels: half the size of a touch target. */
const doubleTapDistance = 22

/** The texts in and beside an element at the time of a press. They identify a row even after it was redrawn. */
interface TextSnapshot {
  text: string
  neighbourTexts: string[]
  siblingCount: number
}

interface Press {
  /** The button, link or other element that receives the tap. */
  control: Element
  /** The nearest component around the control. */
  component: Element | null | undefined
  pageOrWindow: Element | null
  /** Snapshots of the control, its parent, and so on up to the root element. */
  textSnapshots: TextSnapshot[]
  clientX: number
  clientY: number
  timeStamp: number
}

interface Tap extends Press {
  /**
   * Whether the control was still shown after the listeners of its click had run. If so, and if the control is missing
   * at the second tap, something later has replaced it, such as a server's response.
   */
  remainedAfterClick?: boolean
}

/** The latest press. It becomes a tap when its `click` event is raised. */
let currentPress: Press | undefined
let isPressIgnored = false
/** The last tap that wasn't ignored. */
let previousTap: Tap | undefined

/** Returns the button, link or field that receives a tap on this element, or else the component around it. */
const controlOf = (element: Element) =>
  element.closest('button, input, a, [tabindex="0"]') ?? element.closest('[data-role]') ?? element

function newPress({ target, clientX, clientY, timeStamp }: MouseEvent): Press {
  const control = controlOf(target as Element)
  return {
    control,
    component: control.parentElement?.closest('[data-role]'),
    pageOrWindow: control.closest('[data-role="page"], [data-role="popup"], [data-role="modal"]'),
    textSnapshots: takeTextSnapshotsAround(control),
    clientX,
    clientY,
    timeStamp,
  }
}

function takeTextSnapshotsAround(control: Element): TextSnapshot[] {
  const snapshots: TextSnapshot[] = []
  for (let element = control; element.parentElement; element = element.parentElement) {
    const neighbours = [element.previousElementSibling, element.nextElementSibling]
    const shownNeighbours = neighbours.filter(neighbour => neighbour !== null && isShown(neighbour)) as Element[]
    snapshots.push({
      text: firstWordsOf(element),
      neighbourTexts: shownNeighbours.map(firstWordsOf),
      siblingCount: element.parentElement.childElementCount,
    })
  }
  return snapshots
}

/** Returns the beginning of the element's text. Reading all of it would be slow: a page can have thousands of rows. */
function firstWordsOf(element: Element): string {
  const textNodes = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  let text = ''
  while (text.length < 100 && textNodes.nextNode()) text += textNodes.currentNode.nodeValue
  return text
}

/** Whether the press is the second one of a double tap and hits something that the user hasn't seen yet. */
function isAccidentalSecondTap(press: Press, tap: Tap): boolean {
  if (!isSecondPress(press, tap) || press.control === tap.control) return false
  const isBesideTappedControl = press.component === tap.component || tap.control.contains(press.control)
  if (isBesideTappedControl && isStillInPlace(tap)) return false
  const isInFrameworkComponent = isInComponent(tap) || isInComponent(press)
  return isInFrameworkComponent && !hitsRedrawnControl(press, tap)
}

function isSecondPress(press: Press, tap: Tap): boolean {
  const distance = Math.hypot(press.clientX - tap.clientX, press.clientY - tap.clientY)
  return press.timeStamp - tap.timeStamp <= doubleTapTime && distance <= doubleTapDistance
}

function isStillInPlace({ control, clientX, clientY }: Tap): boolean {
  const elementInPlace = document.elementFromPoint(clientX, clientY)
  return elementInPlace !== null && controlOf(elementInPlace) === control
}

/**
 * Whether the control is one of the framework's components, or inside one. Pages don't count, because organisations'
 * scripts also fill them.
 */
function isInComponent({ control, component }: Press): boolean {
  const componentSelector = '[data-role]:not([data-role="page"], [data-role="pageContent"])'
  return control.matches(componentSelector) || component?.matches(componentSelector) === true
}

/**
 * Whether the press hits the same control as the tap, although the control was replaced after the tap. For example,
 * some lists are redrawn with each tap.
 */
function hitsRedrawnControl(press: Press, tap: Tap): boolean {
  if (isShown(tap.control) || press.pageOrWindow !== tap.pageOrWindow) return false
  const isComponent = isComponentControl(tap.control) || isComponentControl(press.control)
  const isSameControl = isComponent ? isSameComponentControl(press, tap) : isSameCustomControl(press, tap)
  return isSameControl && !hasNeighbourMovedIn(press, tap)
}

/**
 * Whether the control itself is a component. A control that is only inside one may come from an organisation's script.
 */
const isComponentControl = (control: Element) => control.matches('[data-role]:is(input, [tabindex="0"])')

function isSameComponentControl(press: Press, tap: Tap): boolean {
  // A response can bring another component whose button only looks the same, such as the next step of a flow.
  const cameWithResponse = press.component !== tap.component && tap.remainedAfterClick === true
  return !cameWithResponse && press.control.isEqualNode(tap.control)
}

/**
 * Whether the press and the tap have hit the same control. An organisation's script has created this control, and may
 * have redrawn it with other attributes, so only its text is compared. Within the same component, even the text may
 * have changed.
 */
function isSameCustomControl(press: Press, tap: Tap): boolean {
  return press.component === tap.component || press.control.textContent === tap.control.textContent
}

/**
 * Whether another element has moved into the place of the tapped control, or of an element around it. For example, if
 * the tap has removed a row, the next row is now under the finger.
 */
function hasNeighbourMovedIn(press: Press, tap: Tap): boolean {
  const hasLabelChanged = press.textSnapshots[0]?.text !== tap.textSnapshots[0]?.text
  return tap.textSnapshots.some((before, depth) => {
    const after = press.textSnapshots[depth]
    return after !== undefined && wasReplacedByNeighbour(before, after, hasLabelChanged)
  })
}

/** Whether an element's place now shows the text of a former neighbour. Both snapshots are of the same place. */
function wasReplacedByNeighbour(before: TextSnapshot, after: TextSnapshot, hasLabelChanged: boolean): boolean {
  const wasSiblingRemoved = after.siblingCount < before.siblingCount
  if (wasSiblingRemoved) return showsNeighbourAfterRemoval(before, after)
  const showsNeighbour = after.text !== before.text && before.neighbourTexts.includes(after.text)
  // In a week picker, a tap on the next week moves all weeks by one place. The user expects this, and can tap again.
  const hasListScrolled = hasLabelChanged && after.neighbourTexts.includes(before.text)
  return showsNeighbour && !hasListScrolled
}

/** Numbers in the rows may have changed with the removal, such as a position or a total, so they aren't compared. */
function showsNeighbourAfterRemoval(before: TextSnapshot, after: TextSnapshot): boolean {
  const neighbourTexts = before.neighbourTexts.map(withoutNumbers)
  return neighbourTexts.includes(withoutNumbers(after.text))
}

const withoutNumbers = (text: string) => text.replace(/\d+/g, '')

/** Decides at the beginning of each press whether it is ignored. If so, cancels all events of that press. */
function onPressEvent(event: MouseEvent): void {
  if (!isCausedByPress(event)) return
  const isNewPress = event.type === 'pointerdown'
  // On a touch screen, `mousedown` comes when the finger is lifted. By then, another control may be under the finger.
  const mayControlHaveChanged = event.type === 'mousedown' && !isPressIgnored
  if (isNewPress || mayControlHaveChanged) {
    currentPress = newPress(event)
    isPressIgnored = previousTap !== undefined && isAccidentalSecondTap(currentPress, previousTap)
  }

  if (isPressIgnored) cancelEvent(event)
  else if (event.type === 'click' && currentPress) saveTap({ ...currentPress, timeStamp: event.timeStamp })
}

const isMouseEvent = ({ type }: Event) => ['mousedown', 'mouseup', 'click', 'dblclick'].includes(type)

/** Keys, scripts and screen readers raise a `click` without a press: its `detail` is 0, or it isn't trusted. */
const isCausedByPress = (event: MouseEvent) => event.isTrusted && (!isMouseEvent(event) || event.detail > 0)

/** Hides the event from all other listeners. The focus stays where it is, and a finger can still scroll the page. */
function cancelEvent(event: MouseEvent): void {
  event.stopImmediatePropagation()
  if (isMouseEvent(event)) event.preventDefault()
}

function saveTap(tap: Tap): void {
  previousTap = tap
  setTimeout(() => {
    tap.remainedAfterClick = isShown(tap.control)
  })
}

// `pointerup` and `touchend` aren't in this list, so they are never cancelled: other code waits for the end of every
// press.
for (const type of ['pointerdown', 'touchstart', 'mousedown', 'mouseup', 'click', 'dblclick']) {
  addEventListener(type, onPressEvent as (event: Event) => void, { capture: true })
}

/**
 * Makes the next tap count as a first tap, which is never ignored. Second taps are ignored if the user hasn't seen yet
 * what they hit. But a user who has pressed a key since the first tap knows what is on the screen.
 */
const onKeyDown = () => {
  previousTap = undefined
}
addEventListener('keydown', onKeyDown, { capture: true, passive: true })
