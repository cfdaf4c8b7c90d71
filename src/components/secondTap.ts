/**
 * Ignores the second tap of a double tap if the first one has changed what is under the finger. For example, the user
 * double-taps "Open", and the second tap would hit "Delete" in the dialog that has opened, before the user has seen it.
 *
 * The second tap counts if the user expects what it hits:
 * - the same control, or one beside it in the same component, such as "-" beside "+"
 * - a new version of the same control, if its surroundings are redrawn with each tap: "+" in a row, ".." in a list of
 *   folders, or the next week in a week picker
 * - a control outside our components, because organisations' scripts have created it and may expect quick taps
 *
 * But after "Remove" in a row, the "Remove" of the next row is under the finger, and the second tap is ignored.
 *
 * This works with listeners on the window. Components don't have to call anything.
 */
import { isShown } from '../core/siblings.ts'

/** The second press of a double tap follows the first tap within this time, in milliseconds. */
export const doubleTapTime = 500
/** The second press is at most this far from the first one, in pixels: half the size of a control for thumbs. */
const doubleTapDistance = 22

/** The texts in and beside an element at the time of a press. By them, a row is recognised after it was redrawn. */
interface Snapshot {
  text: string
  neighbourTexts: string[]
  siblingCount: number
}

interface Press {
  /** The button, link or other element that takes the tap. */
  control: Element
  /** The component around the control. */
  component: Element | null | undefined
  pageOrWindow: Element | null
  /** Snapshots of the control and of its ancestors, from the inside out. */
  snapshots: Snapshot[]
  clientX: number
  clientY: number
  timeStamp: number
}

interface Tap extends Press {
  /** Whether the control was still shown after its click. If it was replaced later, a response may be the cause. */
  remainedAfterClick?: boolean
}

let latestPress: Press | undefined
/** The latest tap that wasn't ignored. */
let latestTap: Tap | undefined
let isPressIgnored = false

/** Returns the button, link or field that takes a tap on this element, or else the component around it. */
const controlOf = (element: Element) =>
  element.closest('button, input, a, [tabindex="0"]') ?? element.closest('[data-role]') ?? element

function newPress({ target, clientX, clientY, timeStamp }: MouseEvent): Press {
  const control = controlOf(target as Element)
  return {
    control,
    component: control.parentElement?.closest('[data-role]'),
    pageOrWindow: control.closest('[data-role="page"], [data-role="popup"], [data-role="modal"]'),
    snapshots: takeSnapshots(control),
    clientX,
    clientY,
    timeStamp,
  }
}

function takeSnapshots(control: Element): Snapshot[] {
  const snapshots: Snapshot[] = []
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
function hitsUnseenControl(press: Press, tap: Tap): boolean {
  if (!isSecondPress(press, tap) || press.control === tap.control) return false
  const isBesideTappedControl = press.component === tap.component || tap.control.contains(press.control)
  if (isBesideTappedControl && isStillInPlace(tap)) return false
  const isInOurComponents = isInComponent(tap) || isInComponent(press)
  return isInOurComponents && !isRedrawnControl(press, tap)
}

function isSecondPress(press: Press, tap: Tap): boolean {
  const distance = Math.hypot(press.clientX - tap.clientX, press.clientY - tap.clientY)
  return press.timeStamp - tap.timeStamp <= doubleTapTime && distance <= doubleTapDistance
}

function isStillInPlace({ control, clientX, clientY }: Tap): boolean {
  const elementInPlace = document.elementFromPoint(clientX, clientY)
  return elementInPlace !== null && controlOf(elementInPlace) === control
}

/** Pages don't count as components here, because organisations' scripts also fill them. */
function isInComponent({ control, component }: Press): boolean {
  const componentSelector = '[data-role]:not([data-role="page"], [data-role="pageContent"])'
  return control.matches(componentSelector) || component?.matches(componentSelector) === true
}

/** Whether the press hits a new version of the tapped control, because its surroundings are redrawn with each tap. */
function isRedrawnControl(press: Press, tap: Tap): boolean {
  if (isShown(tap.control) || press.pageOrWindow !== tap.pageOrWindow) return false
  const isInSameComponent = press.component === tap.component
  if (isComponentControl(tap.control) || isComponentControl(press.control)) {
    // A response can bring another component whose button only looks the same, such as the next step of a flow.
    const cameWithResponse = !isInSameComponent && tap.remainedAfterClick === true
    if (cameWithResponse || !press.control.isEqualNode(tap.control)) return false
  } else {
    // Organisations' scripts may give the new version other attributes, and in the same component also another text.
    const hasSameText = press.control.textContent === tap.control.textContent
    if (!isInSameComponent && !hasSameText) return false
  }
  return !hasNeighbourMovedIn(press, tap)
}

/** Whether the control itself is a component, and not something that an organisation has put into one. */
const isComponentControl = (control: Element) => control.matches('[data-role]:is(input, [tabindex="0"])')

/** Whether a former neighbour has taken the place of the tapped control, or of the row around it. */
function hasNeighbourMovedIn(press: Press, tap: Tap): boolean {
  const hasSameLabel = press.snapshots[0]?.text === tap.snapshots[0]?.text
  return tap.snapshots.some((before, level) => {
    const after = press.snapshots[level]
    return after !== undefined && showsFormerNeighbour(before, after, hasSameLabel)
  })
}

function showsFormerNeighbour(before: Snapshot, after: Snapshot, hasSameLabel: boolean): boolean {
  const hasFewerSiblings = after.siblingCount < before.siblingCount
  if (hasFewerSiblings) {
    // Numbers in the rows may have changed with the removal, such as a position or a total.
    return before.neighbourTexts.some(text => withoutNumbers(text) === withoutNumbers(after.text))
  }
  const hasNeighboursText = after.text !== before.text && before.neighbourTexts.includes(after.text)
  // In a week picker, all weeks move along with each tap: the tapped one is now beside the next one.
  const isStepToNextValue = !hasSameLabel && after.neighbourTexts.includes(before.text)
  return hasNeighboursText && !isStepToNextValue
}

const withoutNumbers = (text: string) => text.replace(/\d+/g, '')

/** Checks each press, and cancels all its events if it is ignored. */
function onPressEvent(event: MouseEvent): void {
  const { type } = event
  const isMouseEvent = ['mousedown', 'mouseup', 'click', 'dblclick'].includes(type)
  // Keys, scripts and screen readers click without a press.
  const isWithoutPress = isMouseEvent && event.detail === 0
  if (!event.isTrusted || isWithoutPress) return

  if (type === 'pointerdown') isPressIgnored = false
  // On a touch screen, `mousedown` comes when the finger is lifted. By then, something else may be under it.
  if (type === 'pointerdown' || type === 'mousedown') {
    latestPress = newPress(event)
    isPressIgnored ||= latestTap !== undefined && hitsUnseenControl(latestPress, latestTap)
  }

  if (isPressIgnored) {
    event.stopImmediatePropagation()
    // Also keeps the focus where it is. Touch events keep their default, which is scrolling.
    if (isMouseEvent) event.preventDefault()
  } else if (type === 'click' && latestPress) {
    saveTap({ ...latestPress, timeStamp: event.timeStamp })
  }
}

function saveTap(tap: Tap): void {
  latestTap = tap
  setTimeout(() => {
    tap.remainedAfterClick = isShown(tap.control)
  })
}

// The end of a press, such as `pointerup`, is never cancelled: other code waits for it, whatever was pressed.
for (const type of ['pointerdown', 'touchstart', 'mousedown', 'mouseup', 'click', 'dblclick']) {
  addEventListener(type, onPressEvent as (event: Event) => void, { capture: true })
}

/** A key ends the double tap: while the user types, they look at the screen. */
const onKeyDown = () => {
  latestTap = undefined
}
addEventListener('keydown', onKeyDown, { capture: true, passive: true })
