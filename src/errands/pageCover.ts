/**
 * Covers the page while values are being saved. The tap that ends an edit may be on a button: the cover waits until that
 * tap has reached it. Nor does it come over somebody who types: a text is also saved when the pointer leaves it, just
 * before the tap on the next field, which would be lost with all that is typed then.
 */
import { pageSignalLoading } from '../components/frame/activatePage.ts'
import { isTypedInto } from '../components/typing.ts'

let saves = 0
let isCovered = false
let isPressed = false

// On a touch screen, too, these are what moves the focus and comes before the click.
document.addEventListener('mousedown', () => (isPressed = true), true)
for (const end of ['mouseup', 'dragend']) document.addEventListener(end, () => setTimeout(release), true)
document.addEventListener('focusout', () => setTimeout(cover), true)

function release(): void {
  isPressed = false
  cover()
}

function cover(): void {
  const mayCome = !isPressed && !isTypedInto(document.activeElement)
  const isNeeded = saves > 0 && (isCovered || mayCome)
  if (isNeeded !== isCovered) pageSignalLoading(isNeeded)
  isCovered = isNeeded
}

/** Answers what ends it. The cover stays as long as any save needs it. */
export function coverPage(): () => void {
  saves++
  // A key that leads to the next field moves the focus just after the edit has ended.
  setTimeout(cover)
  return () => {
    saves--
    cover()
  }
}
